import { actions, data, done, refuse } from '../actions'
import { among } from '../lists'
import { idList, pageOf } from '../records'
import { finishTasks, tasks } from './queue'

actions({
  'CustomerDevelop/getAutoTaskList'({ user, args }) {
    finishTasks()
    const ownTasks = tasks.by('user_id', user.id).filter(({ type }) => among(args.type, type))
    return data(pageOf(ownTasks.toReversed(), args))
  },

  'CustomerDevelop/delAutoTaskList'({ user, args }) {
    const ids = idList(args.idlist)
    if (ids.some((id) => tasks.get(id)?.user_id !== user.id)) refuse('任务不存在或已被删除')
    tasks.remove(ids)
    return done()
  },
})
