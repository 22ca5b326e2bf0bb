import { randomInt } from 'node:crypto'
import type { FbHistoryComment, FbPageStatistics, FbServerUser } from '../../../src/messaging/facebook/facebook.types'
import { fileOrigin } from '../../files'
import { collection, type Row } from '../../records'

/** Facebook's own records. They refer to each other by `key`, because Facebook's ids are texts. */
interface Node extends Row {
  key: string
}

/** A Facebook user who can authorise the client to manage his pages. */
export interface Member extends Node {
  name: string
}

export interface Page extends Node {
  name: string
  category: string
  about: string
  followers: number
  /** Keys of members. */
  managers: string[]
  /** The service is told of new comments on the page. */
  subscribed: boolean
}

/** A person who writes on a page; on another page the same person has another key. */
export interface Person extends Node {
  name: string
  pageKey: string
}

export interface Post extends Node {
  pageKey: string
  message: string
  time: string
}

export interface Comment extends Node {
  postKey: string
  /** The comment that this one answers; empty for a comment on the post. */
  parentKey: string
  /** A person or the page; empty if the author is hidden. */
  fromKey: string
  message: string
  time: string
  photo: string
}

export interface ChatMessage extends Node {
  personKey: string
  /** Written by the page. */
  own: boolean
  message: string
  time: string
}

export interface Token extends Row {
  text: string
  memberKey: string
}

export const members = collection<Member>('fbMembers')
export const fbPages = collection<Page>('fbPages')
export const people = collection<Person>('fbPeople')
export const posts = collection<Post>('fbPosts')
export const comments = collection<Comment>('fbComments')
export const chatMessages = collection<ChatMessage>('fbMessages')
export const tokens = collection<Token>('fbTokens')

export const byKey = <T extends Node>(rows: { by(field: 'key', key: string): readonly T[] }, key: string) =>
  rows.by('key', key)[0] as T | undefined

/** A time in Facebook's format. */
export const graphTime = (date: string | Date = new Date()) => new Date(date).toISOString().replace(/\.\d+Z$/, '+0000')
export const newKey = () => String(randomInt(1e14, 2e14))
export const linkOf = (postKey: string) => `${fileOrigin}/outside/facebook/posts/${postKey}`

/** A comment that the service has been told of. */
export interface KnownComment extends FbHistoryComment, Row {
  photo: string
  replyed: boolean
  thumbUp: boolean
}

export interface Contact extends Row {
  fbUserId: string
  fbContactName: string
  fromPage: string
  fromPageName: string
  /** The user in charge; 0: none yet. */
  ownerUserId: number
}

export interface KeptToken extends Row {
  userid: number
  token: string
}

export const knownComments = collection<KnownComment>('fbKnownComments')
export const fbContacts = collection<Contact>('fbContacts')
export const profiles = collection<FbServerUser & Row>('fbProfiles')
export const keptTokens = collection<KeptToken>('fbKeptTokens')
export const pageStatistics = collection<FbPageStatistics & Row>('fbPageStatistics')
