/*
 * Lists and deletes a user's background tasks; listing first carries out those that are due, so
 * the answer already has their results.
 */
import { actions, data, done } from '../actions'
import { among } from '../lists'
import { ownRecord } from '../people'
import { idList, pageOf } from '../records'
import { finishTasks, tasks } from './queue'

actions({
  'CustomerDevelop/getAutoTaskList'({ user, args }) {
    finishTasks()
    const ownTasks = tasks.by('user_id', user.id).filter(({ type }) => among(args.type, type))
    return data(pageOf(ownTasks.toReversed(), args))
  },

  'CustomerDevelop/delAutoTaskList'(call) {
    // All ids are looked up before `remove` runs, so a refusal for one deletes none.
    tasks.remove(idList(call.args.idlist).map((id) => ownRecord(call, tasks, id).id))
    return done()
  },
})
