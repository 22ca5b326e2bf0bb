import { $http } from '@/foundation'
import { cloneWithNulls, type Numeric } from '@/foundation/util'

export type Department = {
  id: number
  name: string
  child: Department[]
}

type Month = `m${1 | 2 | 3 | 4 | 5 | 6 | 7 | 8 | 9 | 10 | 11 | 12}`

/** The sales targets of a salesperson or a department for the months of a year. */
export interface SalesTarget extends Record<Month, Numeric> {
  /** Missing until the target is stored. */
  id?: number
  /** The salesperson or the department. Names aren't unique. */
  user_id?: number
  department_id?: number
  name: string
  year_target: Numeric
  /** The year. */
  age: number
}

export const months = Array.from({ length: 12 }, (_, index) => `m${index + 1}` as Month)

export const getDepartments = () => $http.getList<Department>('setting/getDepartmentTree')
/** Answers the target of the department first, then those of its people and the departments below it. */
export const getTargets = (department: number, year: number) =>
  $http.getList<SalesTarget>(`manager/getsalestarget?department_id=${department}&age=${year}`)
export const saveTarget = (target: SalesTarget) =>
  $http.post<{ id: number }>('manager/postsalestarget', cloneWithNulls(target))
