import { download, pages, rawBody, type Call } from '../../actions'
import type { Row } from '../../records'
import {
  byKey,
  chatMessages,
  comments,
  fbPages,
  graphTime,
  linkOf,
  members,
  newKey,
  people,
  posts,
  tokens,
  type ChatMessage,
  type Comment,
  type Member,
  type Page,
} from './records'
import { receiveComment } from './service'

class GraphFailure extends Error {
  readonly code: number
  constructor(code: number, text: string) {
    super(text)
    this.code = code
  }
}
function fail(code: number, text: string): never {
  throw new GraphFailure(code, text)
}
const failUnknown = (id: string): never =>
  fail(
    100,
    `Unsupported request. Object with ID '${id}' does not exist, cannot be loaded due to missing permissions, or does not support this operation.`,
  )

/** A page's token is its manager's token with the page's key appended, so both expire together. */
const pageToken = (userToken: string, { key }: Page) => `${userToken}.${key}`

interface Holder {
  token: string
  member: Member
  /** The page that the token acts for. */
  page?: Page
}

function holderOf({ args }: Call): Holder {
  const token = String(args.access_token ?? '')
  if (!token) fail(2500, 'An active access token must be used to query information about the current user.')
  const [text, pageKey] = token.split('.')
  const member = byKey(members, tokens.by('text', text)[0]?.memberKey)
  const page = pageKey ? byKey(fbPages, pageKey) : undefined
  if (!member || (pageKey && !page?.managers.includes(member.key)))
    fail(190, 'Error validating access token: Session has expired or the user has logged out.')
  return { token, member, page }
}

/** The page whose token was sent. Everything on a page needs that page's own token. */
function pageOf(call: Call, key?: string): Page {
  const { page } = holderOf(call)
  if (!page || page.key !== key) fail(10, '(#10) This endpoint requires a token of the page itself.')
  return page
}

/** One page of a list, with the address of the next one. */
function listPage<T extends Row & { key: string }>(call: Call, edge: string, rows: T[], show: (row: T) => object) {
  const { path: _path, after, fields: _fields, ...query } = call.args
  const limit = Number(query.limit) || 25
  const start = rows.findIndex(({ key }) => key === after) + 1
  const shown = rows.slice(start, start + limit)
  const more = start + limit < rows.length
  const rest = new URLSearchParams({ ...query, limit: String(limit), after: shown.at(-1)?.key ?? '' })
  const next = `${call.origin}/outside/graph/v16.0/${edge}?${rest}`
  return { data: shown.map(show), paging: more ? { next } : {} }
}

const latest = <T extends { time: string; id: number }>(rows: readonly T[]) =>
  [...rows].sort((one, other) => other.time.localeCompare(one.time) || other.id - one.id)

const authorOf = (key: string, page: Page) => {
  const author = key === page.key ? page : byKey(people, key)
  return author && { id: author.key, name: author.name }
}

function messageRow({ key, time, message, own, personKey }: ChatMessage) {
  const person = byKey(people, personKey)!
  const page = byKey(fbPages, person.pageKey)!
  const [from, to] = own ? [page, person] : [person, page]
  const named = ({ key: id, name }: typeof from) => ({ id, name })
  return { id: key, created_time: time, message, from: named(from), to: { data: [named(to)] } }
}

/** Removes a comment with all answers below it. */
function removeComment({ id, key }: Comment) {
  comments.by('parentKey', key).forEach(removeComment)
  comments.remove(id)
}

export function addComment(fields: Pick<Comment, 'postKey' | 'parentKey' | 'fromKey' | 'message'>) {
  const comment = comments.add({
    ...fields,
    key: `${fields.postKey.split('_')[1]}_${newKey()}`,
    time: graphTime(),
    photo: '',
  })
  receiveComment(comment)
  return comment
}

function commentsOf(call: Call, id: string, page: Page) {
  const repliesBelow = (key: string): Comment[] =>
    comments.by('parentKey', key).flatMap((reply) => [reply, ...repliesBelow(reply.key)])
  const top = byKey(posts, id)
    ? comments.by('postKey', id).filter((comment) => !comment.parentKey)
    : comments.by('parentKey', id)
  const found =
    call.args.filter === 'stream' ? top.flatMap((comment) => [comment, ...repliesBelow(comment.key)]) : [...top]
  const show = ({ key, message, time, fromKey }: Comment) => ({
    id: key,
    message,
    created_time: time,
    from: authorOf(fromKey, page),
  })
  return { ...listPage(call, `${id}/comments`, found, show), summary: { total_count: found.length, can_comment: true } }
}

/** Answers a request about a post or a comment. */
function ofNode(call: Call, id: string, edge: string) {
  const comment = byKey(comments, id)
  const post = byKey(posts, comment?.postKey ?? id) ?? failUnknown(id)
  const page = pageOf(call, post.pageKey)
  const { method, args } = call
  const request = `${method} ${edge}`
  if (request === 'GET comments') return commentsOf(call, id, page)
  if (request === 'POST comments') {
    if (!args.message) fail(100, '(#100) Param message must be a non-empty string')
    return {
      id: addComment({ postKey: post.key, parentKey: comment?.key ?? '', fromKey: page.key, message: args.message })
        .key,
    }
  }
  if (request === 'POST likes') return { success: true }
  if (request === 'DELETE ') {
    if (comment) removeComment(comment)
    else posts.remove(post.id)
    return { success: true }
  }
  if (request !== 'GET ') failUnknown(id)
  return {
    id,
    created_time: (comment ?? post).time,
    message: (comment ?? post).message,
    from: authorOf(comment ? comment.fromKey : page.key, page),
    ...(args.fields === 'permalink_url' && { permalink_url: linkOf(post.key) }),
  }
}

function ofPage(call: Call, id: string, edge: string) {
  const page = pageOf(call, id)
  const { args } = call
  const request = `${call.method} ${edge}`
  if (request === 'POST subscribed_apps') {
    fbPages.save({ id: page.id, subscribed: true })
    return { success: true }
  }
  if (request === 'GET posts')
    return listPage(call, `${id}/posts`, latest(posts.by('pageKey', id)), ({ key, message, time }) => ({
      id: key,
      message,
      created_time: time,
    }))
  if (request === 'POST feed') {
    if (!args.message) fail(100, '(#100) Missing message or attachment')
    return { id: posts.add({ key: `${id}_${newKey()}`, pageKey: id, message: args.message, time: graphTime() }).key }
  }
  if (request === 'GET conversations') {
    const person = people.by('pageKey', id).find(({ key }) => key === args.user_id)
    return { data: person && chatMessages.by('personKey', person.key).length ? [{ id: 't_' + person.key }] : [] }
  }
  if (request === 'POST messages') {
    const person = people.by('pageKey', id).find(({ key }) => key === args.recipient?.id)
    if (!person) fail(100, '(#100) No matching user found')
    if (!args.message?.text) fail(100, '(#100) Invalid message data')
    const message = {
      key: 'm_' + newKey(),
      personKey: person.key,
      own: true,
      message: args.message.text,
      time: graphTime(),
    }
    return { recipient_id: person.key, message_id: chatMessages.add(message).key }
  }
  if (request !== 'GET ') failUnknown(id)
  const { name, category, about, followers: followers_count } = page
  return { id, name, category, about, followers_count, link: `https://www.facebook.com/${id}` }
}

function ofConversation(call: Call, id: string, edge: string) {
  const person = byKey(people, id.slice(2)) ?? failUnknown(id)
  pageOf(call, person.pageKey)
  const rows = latest(chatMessages.by('personKey', person.key))
  const messages = listPage(call, `${id}/messages`, rows, ({ key, time }) => ({ id: key, created_time: time }))
  return edge === 'messages' ? messages : { id, messages }
}

function ofMessage(call: Call, id: string) {
  const message = byKey(chatMessages, id) ?? failUnknown(id)
  pageOf(call, byKey(people, message.personKey)!.pageKey)
  return messageRow(message)
}

function answer(call: Call): object {
  const path = String(call.args.path).replace(/^v\d+\.\d+\//i, '')
  const [id, edge = ''] = path.split('/')
  if (id === 'me') {
    const { member, page } = holderOf(call)
    const { key, name } = page ?? member
    return { id: key, name }
  }
  if (id.startsWith('t_')) return ofConversation(call, id, edge)
  if (id.startsWith('m_')) return ofMessage(call, id)
  if (byKey(fbPages, id)) return ofPage(call, id, edge)
  if (edge !== 'accounts') return ofNode(call, id, edge)
  const { member, page, token } = holderOf(call)
  if (page || member.key !== id) failUnknown(id)
  const managed = fbPages.filter(({ managers }) => managers.includes(id))
  return listPage(call, path, managed, (fbPage) => ({
    id: fbPage.key,
    name: fbPage.name,
    category: fbPage.category,
    access_token: pageToken(token, fbPage),
  }))
}

const colours = ['#0f7b54', '#ad5207', '#006ebe', '#7a3e9d']
function picture(key: string) {
  const page = byKey(fbPages, key)
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 40"><rect width="40" height="40" fill="${colours[(page?.id ?? 0) % colours.length]}"/><path d="M20 8l11 9v15H9V17z" fill="#fff" fill-opacity=".85"/></svg>`
  return download('picture.svg', svg, 'image/svg+xml')
}

pages({
  'outside/graph/:path*'(call) {
    const [, pictured] = /(\w+)\/picture$/.exec(call.args.path) ?? []
    if (pictured) return picture(pictured)
    try {
      return rawBody(answer(call))
    } catch (failure) {
      if (!(failure instanceof GraphFailure)) throw failure
      const { message, code } = failure
      return rawBody({ error: { message, code, type: 'OAuthException' } }, 400)
    }
  },
})
