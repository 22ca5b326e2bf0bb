import type { AutoTask, TaskKind } from '../../src/prospecting/records/tasks.api'
import { Refusal } from '../actions'
import { collection, type Row } from '../records'
import { users, type User } from '../seed/organisation'
import { readIn } from '../wording'

export interface StoredTask extends AutoTask, Row {
  user_id: number
}

/** Jobs in the background, which take about ten seconds. */
export const tasks = collection<StoredTask>('autoTasks')

/** A task's data: its subject, and what its work needs. */
type Info = Record<string, unknown>
/** Does a task. It may return a remark; a refusal makes the task fail. */
type Work = (info: Info, user: User) => string | void

const workByKind = new Map<TaskKind, Work>()
const duration = 8000

/**
 * A kind of task: `const mineSite = taskKind('…', (info, user) => …)`, then `mineSite(user, { domain })` orders one.
 */
export function taskKind(type: TaskKind, work: Work) {
  workByKind.set(type, work)
  return (user: User, info: Info) => {
    const createTime = Math.floor(Date.now() / 1000)
    tasks.add({ user_id: user.id, type, createTime, status: 0, info: JSON.stringify(info), remark: '' })
    setTimeout(() => readIn('zh', finishTasks), duration).unref()
  }
}

/** Carries out all tasks whose time has come, also those from before a restart. */
export function finishTasks() {
  const due = Math.ceil((Date.now() - duration) / 1000)
  for (const { id, user_id, type, info, createTime } of tasks.filter(({ status }) => !status)) {
    if (createTime > due) continue
    try {
      tasks.save({ id, status: 1, remark: workByKind.get(type)!(JSON.parse(info), users.get(user_id)!) ?? '' })
    } catch (failure) {
      if (!(failure instanceof Refusal)) throw failure
      tasks.save({ id, status: 2, remark: failure.message })
    }
  }
}
