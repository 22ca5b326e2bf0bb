/*
 * Keeps projects and their progress reports, and tells the people involved about invitations and
 * news. Rows store only user ids; names are looked up when a row is read. Creating, editing and
 * reporting all end in `notifyOthers`, which leaves out the caller.
 */
import dayjs from 'dayjs'
import type { MessageKind } from '../../src/foundation/util/messageKinds'
import type { Progress, ProjectForm } from '../../src/sales/projects/projects.api'
import { actions, data, refuse, type Call } from '../actions'
import { among, holds, paged, sorted, within } from '../lists'
import { parseForm } from '../flow/forms'
import { notify } from '../messages'
import { userName } from '../people'
import { collection, idList, type Row } from '../records'
import { now } from '../time'

type Created = { userid: number; createTime: string }
export const projects = collection<Omit<ProjectForm, 'id' | 'state'> & Created & { code: string; state: number } & Row>(
  'projects',
)
/**
 * `userName` isn't stored; `withUserName` adds it on reading.
 */
export const projectProgress = collection<Omit<Progress, 'userName'> & Created>('projectProgress')

const withUserName = <T extends Created>(row: T) => ({ ...row, userName: userName(row.userid) })
/**
 * Newest first, so that element 0 is the latest report, which the project list relies on. `map`
 * has made a new array, so `reverse` doesn't touch the stored order.
 */
const progressOf = (id: number) => projectProgress.by('projectid', id).map(withUserName).reverse()
const projectOf = (id: unknown) => projects.get(id) ?? refuse('项目不存在')

function notifyOthers(
  call: Call,
  receivers: number[],
  text: string,
  kind: MessageKind,
  { id, name }: Row & { name: string },
) {
  // These fill the two placeholders of `text` in this order: first the caller, then the project.
  const values = [call.user.cname, name]
  // The set gives one message to someone who is named twice, such as a creator who is also a
  // member.
  for (const receiver of new Set(receivers)) {
    if (receiver !== call.user.id) notify(kind, receiver, { text, values, keyword: name, sourceid: id })
  }
}
const invite = (call: Call, invited: number[], project: Row & { name: string }) =>
  notifyOthers(call, invited, '{}邀请您参与项目：{}', 'projectInvitation', project)

actions({
  /** All users see all projects, newest first. */
  'project/list'({ args, user }) {
    // Both flags are read as numbers, so a missing or zero one must be tested with care:
    // `undefined` becomes NaN, which also switches the filter off.
    const found = projects.rows
      .filter(
        ({ code, name, desc, state, type, createTime, userid, pitchuselist }) =>
          holds(args.keyword, code, name, desc) &&
          among(args.state, state) &&
          among(args.type, type) &&
          within(args.startDate, args.endDate, createTime) &&
          (!Number(args.isCreater) || userid === user.id) &&
          (!Number(args.isPitchin) || pitchuselist.includes(user.id)),
      )
      .reverse()
      .map((project) => ({ ...withUserName(project), lastProgress: progressOf(project.id)[0] }))
    return paged(sorted(found, args.prop, args.order), args)
  },
  'project/detail'({ id }) {
    const project = projectOf(id)
    const people = project.pitchuselist.map((user) => ({ id: user, name: userName(user), headimg: '' }))
    return data({ detail: { ...withUserName(project), pitchuseHeadimgList: people }, progresslist: progressOf(id) })
  },
  /** Creates a project, or changes the one with the `id`. */
  'project/add'(call) {
    const { args, id } = call
    const form = {
      ...parseForm({ name: '', type: '', state: 0, preFinishDate: '', desc: '', filelist: [] }, args),
      pitchuselist: idList(args.pitchuselist),
    }
    // 0 is the form's default, so a missing state is refused too.
    if (!form.state) refuse('请选择项目状态')
    if (id) {
      const { id: projectId, userid, pitchuselist } = projectOf(id)
      // Compared with the stored members before they are overwritten. With creator 3 and members 4
      // and 5, a new list of 3, 4 and 6 invites only 6.
      const newMembers = form.pitchuselist.filter((member) => member !== userid && !pitchuselist.includes(member))
      invite(call, newMembers, { name: form.name, id: projectId })
      return data(projects.save({ ...form, id: projectId }))
    }
    // The number is read before the project is added. It is padded to three digits, so 7 becomes
    // 007, while 1234 stays as it is.
    const code = `XM${dayjs().format('YYMMDD')}${String(projects.next).padStart(3, '0')}`
    const project = projects.add({ ...form, code, userid: call.user.id, createTime: now() })
    invite(call, form.pitchuselist, project)
    return data(project)
  },
  'project/addProgress'(call) {
    const { projectid, content, filelist = [] } = call.args
    const project = projectOf(projectid)
    if (!content) refuse('请输入描述')
    const created = { userid: call.user.id, createTime: now() }
    const progress = projectProgress.add({ projectid: project.id, content: String(content), filelist, ...created })
    notifyOthers(call, [project.userid, ...project.pitchuselist], '{}更新了项目进度：{}', 'projectProgress', project)
    return data(progress)
  },
})
