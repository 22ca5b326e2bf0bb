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

/** Stores a comment that Facebook has sent, or the client's import of the pages' history. */
function storeComment(found: FbHistoryComment, photo = '') {
  if (knownComments.by('commentId', found.commentId).length) return
  knownComments.add({ ...found, photo, replyed: false, thumbUp: false })
  const answered = found.commentToId && knownComments.by('commentId', found.commentToId)[0]
  if (answered) knownComments.save({ id: answered.id, replyed: true })
  const { fromUserId: fbUserId, fromUsername: fbContactName, pageId: fromPage, pageName: fromPageName } = found
  if (!found.selfComment && !fbContacts.by('fbUserId', fbUserId).length)
    fbContacts.add({ fbUserId, fbContactName, fromPage, fromPageName, ownerUserId: 0 })
}

/** Facebook sends a new comment. */
export function receiveComment(comment: Comment) {
  const post = byKey(posts, comment.postKey)!
  const page = byKey(fbPages, post.pageKey)!
  const selfComment = comment.fromKey === page.key
  const author = selfComment ? page : byKey(people, comment.fromKey)
  if (!page.subscribed || !author) return
  const answered = byKey(comments, comment.parentKey)
  storeComment(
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

/** Facebook sends a message to a page: the users who manage the page get a push. */
export function pushMessage({ personKey, key }: ChatMessage) {
  const page = byKey(fbPages, byKey(people, personKey)!.pageKey)!
  for (const { userid, token } of keptTokens.rows) {
    const member = tokens.by('text', token)[0]?.memberKey
    if (page.managers.includes(member))
      push(userid, { kind: 'facebookMessage', data: { userid: personKey, messageId: key } })
  }
}

/**
 * Until when each user's Facebook login is awaited. The login's answer only names the user, which anybody could forge.
 */
const awaited = new Map<number, number>()

/** Whether the user has just started a Facebook login; true for one answer only. */
export function isAwaited(userid: number) {
  const until = awaited.get(userid) ?? 0
  awaited.delete(userid)
  return until > Date.now()
}

export function storeToken(userid: number, token: string) {
  keptTokens.remove(keptTokens.by('userid', userid).map(({ id }) => id))
  if (token) keptTokens.add({ userid, token })
}

const newestFirst = (rows: readonly KnownComment[]) =>
  [...rows].sort((one, other) => other.creatTime.localeCompare(one.creatTime) || other.id - one.id)
const local = (time: string) => dayjs(time).format('YYYY-MM-DD HH:mm:ss')

function contactRow(contact: Contact): FbContactRow {
  const written = newestFirst(knownComments.by('fromUserId', contact.fbUserId))
  return {
    ...contact,
    newMessage: written[0]?.content ?? '',
    messageCount: written.filter(({ replyed, isReply }) => !replyed && !isReply).length,
    updateTime: written[0] ? local(written[0].creatTime) : '',
    domianName: userName(contact.ownerUserId),
  }
}

const commentRow = (comment: KnownComment): FbCommentItem => ({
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

/** `actions` for salespeople and their managers only. */
const salesActions = (entries: Actions) =>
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

salesActions({
  'facebook/getPreservedToken': ({ user }) => data(keptTokens.by('userid', user.id)[0]?.token),

  /** The client gives up the former connection before it asks for a new one. */
  'facebook/revokeToken'({ user }) {
    storeToken(user.id, '')
    awaited.set(user.id, Date.now() + 600_000)
    return done()
  },

  'facebook/getPresentContactList'({ args }) {
    const rows = fbContacts.rows.map(contactRow).filter(({ updateTime }) => updateTime)
    rows.sort((one, other) => other.updateTime.localeCompare(one.updateTime))
    return data({ list: onPage(rows, args.page), count: rows.length })
  },

  'facebook/getConversationMessage'({ args: { fbUserId, page } }) {
    const conversation = knownComments.filter((comment) =>
      [comment.fromUserId, comment.commentToUserId].includes(String(fbUserId)),
    )
    return data(onPage(newestFirst(conversation).map(commentRow), page))
  },

  'facebook/getUserInfo'({ args: { fbUser: facebookUserId } }) {
    const profile = profiles.by('facebookUserId', String(facebookUserId))[0]
    const name = fbContacts.by('fbUserId', String(facebookUserId))[0]?.fbContactName
    return data(profile ?? { facebookUserId, facebookUserName: name, needSync: true })
  },

  'facebook/getCommentById'({ args }) {
    const found = knownComments.by('commentId', String(args.commentId))[0]
    return data(found && commentRow(found))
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
    storeComment({ ...found, link: found.link.replace(origin, fileOrigin) })
    return done()
  },

  // The pages' details aren't stored: no screen shows them.
  'facebook/updatePage': () => done(),

  'facebook/getPageStaticInfo': ({ args }) => data(pageStatistics.by('facebookPageId', String(args.facebookId)).at(-1)),

  'facebook/saveFacebookPageStatic'({ args, origin }) {
    const { facebookPageId, mostCommentsPost } = args
    const previous = pageStatistics.by('facebookPageId', facebookPageId)[0]
    pageStatistics.save({ ...args, id: previous?.id, mostCommentsPost: mostCommentsPost.replace(origin, fileOrigin) })
    return done()
  },
})
