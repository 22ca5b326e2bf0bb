import { $http } from '@/foundation'
import { cloneWithNulls, type Numeric } from '@/foundation/util'

export type Department = {
  id: number
  name: string
  child: Department[]
}

type Month = `m${1 | 2 | 3 | 4 | 5 | 6 | 7 | 8 | 9 | 10 | 11 | 12}`

/** What a salesperson or a department is to sell in a year, month by month. */
export interface SalesTarget extends Record<Month, Numeric> {
  /** Once it has been stored. */
  id?: number
  /** Whose it is: people may share a name, also with a department. */
  user_id?: number
  department_id?: number
  name: string
  year_target: Numeric
  /** The year. */
  age: number
}

export const months = Array.from({ length: 12 }, (_, index) => `m${index + 1}` as Month)

export const getDepartments = () => $http.getList<Department>('setting/getDepartmentTree')
/** The department's own first, then those below it and its people. */
export const getTargets = (department: number, year: number) =>
  $http.getList<SalesTarget>(`manager/getsalestarget?department_id=${department}&age=${year}`)
export const saveTarget = (target: SalesTarget) =>
  $http.post<{ id: number }>('manager/postsalestarget', cloneWithNulls(target))
