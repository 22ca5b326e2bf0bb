import type { AutoTask, TaskKind } from '../../src/prospecting/records/tasks.api'
import { Refusal } from '../actions'
import { collection, type Row } from '../records'
import { users, type User } from '../seed/organisation'

export interface StoredTask extends AutoTask, Row {
  user_id: number
}

/** Jobs that run in the background, for ten seconds or so. */
export const tasks = collection<StoredTask>('autoTasks')

/** What a task is about, and what its work needs to know. */
type Info = Record<string, unknown>
/** Gives a remark; refuses what can't be done. */
type Work = (info: Info, user: User) => string | void

const works = new Map<TaskKind, Work>()
const duration = 8000

/** A kind of task: `const mineSite = taskKind('…', (info, user) => …)`, then `mineSite(user, { domain })` orders one. */
export function taskKind(type: TaskKind, work: Work) {
  works.set(type, work)
  return (user: User, info: Info) => {
    const createTime = Math.floor(Date.now() / 1000)
    tasks.add({ user_id: user.id, type, createTime, status: 0, info: JSON.stringify(info), remark: '' })
    setTimeout(finishTasks, duration).unref()
  }
}

/** Ends what has run long enough, also after the service was stopped meanwhile. */
export function finishTasks() {
  const due = Math.ceil((Date.now() - duration) / 1000)
  for (const { id, user_id, type, info, createTime } of tasks.filter(({ status }) => !status)) {
    if (createTime > due) continue
    try {
      tasks.save({ id, status: 1, remark: works.get(type)!(JSON.parse(info), users.get(user_id)!) ?? '' })
    } catch (failure) {
      if (!(failure instanceof Refusal)) throw failure
      tasks.save({ id, status: 2, remark: failure.message })
    }
  }
}
