import dayjs from 'dayjs'
import type { FbCommentItem, FbContactRow, FbHistoryComment } from '../../../src/messaging/facebook/facebook.types'
import { actions, data, done, refuse, type Actions } from '../../actions'
import { fileOrigin } from '../../files'
import { userName } from '../../people'
import { push } from '../../push'
import {
  byKey,
  comments,
  fbContacts,
  fbPages,
  keptTokens,
  knownComments,
  linkOf,
  pageStatistics,
  people,
  posts,
  profiles,
  tokens,
  type ChatMessage,
  type Comment,
  type Contact,
  type KnownComment,
} from './records'

/** A comment that the service learns of, from Facebook or from the client's walk through the history. */
export function keepComment(found: FbHistoryComment, photo = '') {
  if (knownComments.by('commentId', found.commentId).length) return
  knownComments.add({ ...found, photo, replyed: false, thumbUp: false })
  const answered = found.commentToId && knownComments.by('commentId', found.commentToId)[0]
  if (answered) knownComments.save({ id: answered.id, replyed: true })
  const { fromUserId: fbUserId, fromUsername: fbContactName, pageId: fromPage, pageName: fromPageName } = found
  if (!found.selfComment && !fbContacts.by('fbUserId', fbUserId).length)
    fbContacts.add({ fbUserId, fbContactName, fromPage, fromPageName, ownerUserId: 0 })
}

/** Facebook tells of a new comment. */
export function hear(comment: Comment) {
  const post = byKey(posts, comment.postKey)!
  const page = byKey(fbPages, post.pageKey)!
  const selfComment = comment.fromKey === page.key
  const author = selfComment ? page : byKey(people, comment.fromKey)
  if (!page.subscribed || !author) return
  const answered = byKey(comments, comment.parentKey)
  keepComment(
    {
      pageId: page.key,
      pageName: page.name,
      postId: post.key,
      commentId: comment.key,
      content: comment.message,
      creatTime: comment.time,
      isReply: !!answered,
      refId: comment.parentKey,
      link: linkOf(post.key),
      fromUserId: author.key,
      fromUsername: author.name,
      selfComment,
      ...(selfComment && { commentToId: comment.parentKey, commentToUserId: answered?.fromKey }),
    },
    comment.photo,
  )
}

/** Facebook tells of a message that somebody has written to a page: whoever works on it hears at once. */
export function announce({ personKey, key }: ChatMessage) {
  const page = byKey(fbPages, byKey(people, personKey)!.pageKey)!
  for (const { userid, token } of keptTokens.rows) {
    const member = tokens.by('text', token)[0]?.memberKey
    if (page.managers.includes(member))
      push(userid, { kind: 'facebookMessage', data: { userid: personKey, messageId: key } })
  }
}

/** Until when a user's login to Facebook is awaited: its answer names him, which anybody could. */
const awaited = new Map<number, number>()

/** Whether he has asked for it a moment ago; good for one answer. */
export function isAwaited(userid: number) {
  const until = awaited.get(userid) ?? 0
  awaited.delete(userid)
  return until > Date.now()
}

export function keepToken(userid: number, token: string) {
  keptTokens.remove(keptTokens.by('userid', userid).map(({ id }) => id))
  if (token) keptTokens.add({ userid, token })
}

const newestFirst = (rows: readonly KnownComment[]) =>
  [...rows].sort((one, other) => other.creatTime.localeCompare(one.creatTime) || other.id - one.id)
const local = (time: string) => dayjs(time).format('YYYY-MM-DD HH:mm:ss')

function shownContact(contact: Contact): FbContactRow {
  const written = newestFirst(knownComments.by('fromUserId', contact.fbUserId))
  return {
    ...contact,
    newMessage: written[0]?.content ?? '',
    messageCount: written.filter(({ replyed, isReply }) => !replyed && !isReply).length,
    updateTime: written[0] ? local(written[0].creatTime) : '',
    domianName: userName(contact.ownerUserId),
  }
}

const shownComment = (comment: KnownComment): FbCommentItem => ({
  commentId: comment.commentId,
  commentFormUserName: comment.fromUsername,
  commentTime: local(comment.creatTime),
  content: comment.content,
  photo: comment.photo || null,
  video: null,
  isReply: comment.isReply,
  refid: comment.refId,
  replyed: comment.replyed || comment.selfComment,
  thumbUp: comment.thumbUp,
  canComment: !comment.selfComment,
  link: comment.link,
})

const knownComment = (id: unknown) => knownComments.by('commentId', String(id))[0] ?? refuse('记录不存在或已被删除')
const onPage = <T>(rows: T[], page: unknown) => rows.slice((Math.max(Number(page) || 1, 1) - 1) * 10).slice(0, 10)

/** What the pages have heard and said is for those who sell. */
const inbox = (entries: Actions) =>
  actions(
    Object.fromEntries(
      Object.entries(entries).map(([name, run]) => [
        name,
        (call) => {
          call.need('sell', 'manageSales')
          return run(call)
        },
      ]),
    ),
  )

inbox({
  'facebook/getPreservedToken': ({ user }) => data(keptTokens.by('userid', user.id)[0]?.token),

  /** The client gives up the former connection before it asks for a new one. */
  'facebook/revokeToken'({ user }) {
    keepToken(user.id, '')
    awaited.set(user.id, Date.now() + 600_000)
    return done()
  },

  'facebook/getPresentContactList'({ args }) {
    const rows = fbContacts.rows.map(shownContact).filter(({ updateTime }) => updateTime)
    rows.sort((one, other) => other.updateTime.localeCompare(one.updateTime))
    return data({ list: onPage(rows, args.page), count: rows.length })
  },

  'facebook/getConversationMessage'({ args: { fbUserId, page } }) {
    const talk = knownComments.filter((one) => [one.fromUserId, one.commentToUserId].includes(String(fbUserId)))
    return data(onPage(newestFirst(talk).map(shownComment), page))
  },

  'facebook/getUserInfo'({ args: { fbUser: facebookUserId } }) {
    const known = profiles.by('facebookUserId', String(facebookUserId))[0]
    const name = fbContacts.by('fbUserId', String(facebookUserId))[0]?.fbContactName
    return data(known ?? { facebookUserId, facebookUserName: name, needSync: true })
  },

  'facebook/getCommentById'({ args }) {
    const found = knownComments.by('commentId', String(args.commentId))[0]
    return data(found && shownComment(found))
  },

  'facebook/collectComment'({ args, user }) {
    const { fromUserId } = knownComment(args.commentId)
    const contact = fbContacts.by('fbUserId', fromUserId)[0]
    if (contact) fbContacts.save({ id: contact.id, ownerUserId: user.id })
    return done()
  },

  'facebook/thumbUpComment'({ args }) {
    knownComments.save({ id: knownComment(args.commentId).id, thumbUp: true })
    return done()
  },

  'facebook/commentComment'({ args }) {
    knownComments.save({ id: knownComment(args.commentId).id, replyed: true })
    return done()
  },

  'facebook/deleteComment'({ args }) {
    const { id, commentId } = knownComment(args.commentId)
    knownComments.remove([id, ...knownComments.by('refId', commentId).map((answer) => answer.id)])
    return done()
  },

  'facebook/updateHistoryComment'({ args, origin }) {
    const found = args as FbHistoryComment
    keepComment({ ...found, link: found.link.replace(origin, fileOrigin) })
    return done()
  },

  // Nobody looks at more than Facebook's own records of a page.
  'facebook/updatePage': () => done(),

  'facebook/getPageStaticInfo': ({ args }) => data(pageStatistics.by('facebookPageId', String(args.facebookId)).at(-1)),

  'facebook/saveFacebookPageStatic'({ args, origin }) {
    const { facebookPageId, mostCommentsPost } = args
    const known = pageStatistics.by('facebookPageId', facebookPageId)[0]
    pageStatistics.save({ ...args, id: known?.id, mostCommentsPost: mostCommentsPost.replace(origin, fileOrigin) })
    return done()
  },
})
