import { $http } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'

export type TaskKind =
  | '陌生客户挖掘'
  | '联系人挖掘邮箱验证'
  | '联系客户挖掘'
  | '联系客户邮箱验证'
  | '陌生客户邮箱验证'
  | '批量域名挖掘客户'
  | '行业搜挖掘客户'

/** A job that the service does in the background. */
export interface AutoTask {
  id: number
  type: TaskKind
  /** Unix seconds. */
  createTime: number
  /** Running, done, failed. */
  status: 0 | 1 | 2
  /** The task's subject, as JSON. */
  info: string
  remark: string
}

export const getTasks = (query: PageQuery & { type: TaskKind | '' }) =>
  $http.ask<Page<AutoTask>>('CustomerDevelop/getAutoTaskList', query)
export const deleteTasks = (idlist: number[]) => $http.post('CustomerDevelop/delAutoTaskList', { idlist })
