/*
 * Keeps the notices that users publish, with their files, and tells colleagues about them. Adding
 * and editing share one action: an id in the request selects `update`, otherwise `publish` stores
 * the notice and sends the messages. Edits and deletions pass through `editableNotice` first, so a
 * refusal comes before anything is changed. Messages refer to their notice by `sourceid`, which
 * lets a new title or a deletion reach them.
 */
import { messageCodes } from '../../src/foundation/util/messageKinds'
import type { Notice, NoticeFile } from '../../src/workbench/notices/notices.api'
import { actions, data, done, refuse, type Call } from '../actions'
import { holds, ofId } from '../lists'
import { dismissMessages, messages, notify } from '../messages'
import { isActiveUser, isAdmin, userName } from '../people'
import { collection, pageOf, type Row } from '../records'
import { users, type User } from '../seed/organisation'
import { trimmed } from '../texts'
import { now } from '../time'

export const notices = collection<Pick<Notice, 'title' | 'content'> & { userId: number; gmt_create: string } & Row>(
  'notices',
)
export const noticeFiles = collection<NoticeFile & { noticeId: number } & Row>('noticeFiles')

/** Only the author may change a notice; once he has left, an administrator may. */
const mayEdit = ({ userId }: { userId: number }, user: User) =>
  userId === user.id || (isAdmin(user) && !isActiveUser(userId))

/**
 * `type` tells the client what this user may do: 2 if he may edit the notice, 1 if he may only
 * read it.
 */
const listed = (notice: (typeof notices.rows)[number], user: User): Notice => ({
  ...notice,
  user_name: userName(notice.userId),
  type: mayEdit(notice, user) ? 2 : 1,
  filelist: [...noticeFiles.by('noticeId', notice.id)],
})

function editableNotice(id: unknown, { user }: Call) {
  const notice = notices.get(id) ?? refuse('公告不存在')
  return mayEdit(notice, user) ? notice : refuse('只有发布人可以修改公告')
}

/**
 * Copies the name, address and size of each file and nothing else from the request. The author and
 * users who are no longer active get no message.
 */
function publish({ title, content }: Notice, files: NoticeFile[], { user }: Call) {
  const notice = notices.add({ title, content, userId: user.id, gmt_create: now() })
  for (const { name, url, size } of files) noticeFiles.add({ name, url, size, noticeId: notice.id })
  const announcement = { text: '{}发布了公告：{}', values: [user.cname, title], keyword: title }
  for (const { id } of users.rows)
    if (id !== user.id && isActiveUser(id)) notify('notice', id, { ...announcement, sourceid: notice.id })
  return notice
}

/** Changes a notice, and its title in the messages about it. */
function update(id: number, { title, content }: Notice) {
  // Messages of other kinds can carry the same `sourceid`, since ids are counted per collection,
  // so the kind is checked too.
  const announcements = messages.by('sourceid', id).filter((message) => message.sourceType === messageCodes.notice)
  // The title is the last of the two values, after the author's name. Replacing it changes the
  // text without a new message, and `isSeen` stays as it was.
  for (const { id, values } of announcements) messages.save({ id, keyword: title, values: values.with(-1, title) })
  return notices.save({ id, title, content })
}

actions({
  'notice/getlist'({ args, user }) {
    const found = notices.filter(
      ({ title, content, gmt_create, userId }) =>
        holds(args.keyword, title, content) &&
        (!args.date || gmt_create.startsWith(args.date)) &&
        ofId(args.userid, userId),
    )
    // Notices are stored in the order they were added, so reversing before paging puts the newest
    // on the first page.
    const { list, total } = pageOf(found.reverse(), args)
    return data({ list: list.map((notice) => listed(notice, user)), total })
  },

  'notice/addNotice'(call) {
    const { notice, filelist = [] } = call.args
    const content = String(notice.content ?? '')
    // A title of nothing but spaces is refused as well, before a notice is stored or changed.
    const title = trimmed(notice.title) || refuse('请输入主题')
    const written = { ...notice, title, content }
    const stored = notice.id ? update(editableNotice(notice.id, call).id, written) : publish(written, filelist, call)
    return data(listed(stored, call.user))
  },

  'notice/delNotice'(call) {
    const { id } = editableNotice(call.id, call)
    // The files and messages go with the notice, as they refer to it by its id.
    noticeFiles.remove(noticeFiles.by('noticeId', id).map((file) => file.id))
    notices.remove(id)
    dismissMessages('notice', id)
    return done()
  },

  'notice/delNoticeFile'(call) {
    // A file has no author of its own: the right to delete it comes from its notice.
    editableNotice(noticeFiles.get(call.id)?.noticeId, call)
    noticeFiles.remove(call.id)
    return done()
  },
})
