import { $http } from '@/foundation'

/** A reminder of a date: once, every month or every year. */
export interface RemindPlan {
  id?: number
  name: string
  title: string
  /** "yyyy-MM-dd". */
  remindDate: string
  /** Empty for a plan that reminds only once. */
  remindCycle?: '一次' | '每月' | '每年'
  /** How many days before the date the user is reminded. */
  advanceDay?: number | null
  /** Unix seconds. */
  createTime?: number
}

export const getPlans = () => $http.getList<RemindPlan>('messageCenter/getPlans')
export const savePlan = (plan: RemindPlan) => $http.post<RemindPlan>('messageCenter/addPlan', plan)
export const deletePlan = (id: number) => $http.post('messageCenter/delPlan', { id })
