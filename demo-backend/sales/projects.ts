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

type Made = { userid: number; createTime: string }
export const projects = collection<Omit<ProjectForm, 'id' | 'state'> & Made & { code: string; state: number } & Row>(
  'projects',
)
export const projectProgress = collection<Omit<Progress, 'userName'> & Made>('projectProgress')

const named = <T extends Made>(row: T) => ({ ...row, userName: userName(row.userid) })
const progressOf = (id: number) => projectProgress.by('projectid', id).map(named).reverse()
const projectOf = (id: unknown) => projects.get(id) ?? refuse('项目不存在')

function tell(call: Call, receivers: number[], text: string, kind: MessageKind, { id, name }: Row & { name: string }) {
  const values = [call.user.cname, name]
  for (const receiver of new Set(receivers)) {
    if (receiver !== call.user.id) notify(kind, receiver, { text, values, keyword: name, sourceid: id })
  }
}
const invite = (call: Call, invited: number[], project: Row & { name: string }) =>
  tell(call, invited, '{}邀请您参与项目：{}', 'projectInvitation', project)

actions({
  /** Everybody sees them all; newest first. */
  'project/list'({ args, user }) {
    const found = projects.rows
      .filter(
        (one) =>
          holds(args.keyword, one.code, one.name, one.desc) &&
          among(args.state, one.state) &&
          among(args.type, one.type) &&
          within(args.startDate, args.endDate, one.createTime) &&
          (!Number(args.isCreater) || one.userid === user.id) &&
          (!Number(args.isPitchin) || one.pitchuselist.includes(user.id)),
      )
      .reverse()
      .map((one) => ({ ...named(one), lastProgress: progressOf(one.id)[0] }))
    return paged(sorted(found, args.prop, args.order), args)
  },
  'project/detail'({ id }) {
    const project = projectOf(id)
    const people = project.pitchuselist.map((user) => ({ id: user, name: userName(user), headimg: '' }))
    return data({ detail: { ...named(project), pitchuseHeadimgList: people }, progresslist: progressOf(id) })
  },
  /** A project that carries its id is changed. */
  'project/add'(call) {
    const { args, id } = call
    const form = {
      ...parseForm({ name: '', type: '', state: 0, preFinishDate: '', desc: '', filelist: [] }, args),
      pitchuselist: idList(args.pitchuselist),
    }
    if (!form.state) refuse('请选择项目状态')
    if (id) {
      const { id: known, userid, pitchuselist } = projectOf(id)
      const joined = form.pitchuselist.filter((one) => one !== userid && !pitchuselist.includes(one))
      invite(call, joined, { name: form.name, id: known })
      return data(projects.save({ ...form, id: known }))
    }
    const code = `XM${dayjs().format('YYMMDD')}${String(projects.next).padStart(3, '0')}`
    const project = projects.add({ ...form, code, userid: call.user.id, createTime: now() })
    invite(call, form.pitchuselist, project)
    return data(project)
  },
  'project/addProgress'(call) {
    const { projectid, content, filelist = [] } = call.args
    const project = projectOf(projectid)
    if (!content) refuse('请输入描述')
    const made = { userid: call.user.id, createTime: now() }
    const progress = projectProgress.add({ projectid: project.id, content: String(content), filelist, ...made })
    tell(call, [project.userid, ...project.pitchuselist], '{}更新了项目进度：{}', 'projectProgress', project)
    return data(progress)
  },
})
