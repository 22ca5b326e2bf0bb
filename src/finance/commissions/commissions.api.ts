import { $http, roleCodes } from '@/foundation'

/** The shipments (1 to 3) or orders (4 to 6) from which a month's commission is computed. */
export type CommissionType = 1 | 2 | 3 | 4 | 5 | 6

/** Entered by the user; a new month begins with the person's last settings. */
export interface SalarySettings {
  baseSalary: number | null
  /**
   * What the commission is a share of: 1 profit, 2 receipts, 3 amount of shipments; 4 profit, 5 receipts, 6 amount of
   * orders.
   */
  type: CommissionType | null
  otherMoney: number | null
  otherMoneyDetail: string
  /** Percent of the part of the amount up to `level1Money`. */
  level1Rate: number | null
  /** Percent of the next part, up to `level2Money`. */
  level2Rate: number | null
  /** Percent of the rest. */
  level3Rate: number | null
  /** Where the second tier begins. */
  level1Money: number | null
  /** Where the third tier begins. */
  level2Money: number | null
}

/** A salesperson's wage for a month. */
export interface Salary extends SalarySettings {
  id?: number
  userid: number | null
  userName?: string
  year?: number
  month?: number
  /** The amount of which the commission is a share, in the base currency. */
  allMoney?: number
  /** The documents behind `allMoney`: a list, or its JSON. */
  allMoneyDetail?: string | object[]
  /** The commission. */
  commissionMoney?: number
  /** The commission, `baseSalary` and `otherMoney` together. */
  allSalary?: number
  createTime?: string
  createUser?: string
  updateTime?: string
  updateUser?: string
}

export const getSalaries = (year: number, month: number) =>
  $http.getList<Salary>(`Salary/gets?year=${year}&month=${month}`)
export const getLastSalary = (salary: Partial<Salary>) => $http.ask<Salary>('salary/getLastRecord', salary)
/** Stores the settings; the answer has the amounts. */
export const saveSalary = (salary: Salary) => $http.post<Salary>('Salary/add', salary)
/** The salespeople whose wages the user keeps. */
export const getPaidUsers = () =>
  $http.askList<{ id: number; name: string }>('user/getUserList', { isSub: 1, includeRoles: `${roleCodes.sales}` })
