import type { GraphPageDetail } from './graph/graph.types'

/** Somebody who has commented on a page: one line for each person and page. */
export interface FbContactRow {
  id: number
  fbUserId: string
  fbContactName: string
  /** His latest comment. */
  newMessage: string
  /** Comments without an answer. */
  messageCount: number
  updateTime: string
  fromPage: string
  fromPageName: string
  /** Who takes care of him; nothing or 0: nobody yet. */
  ownerUserId: number | null
  domianName: string
}

export interface FbCommentItem {
  commentId: string
  commentFormUserName: string
  commentTime: string
  content: string
  photo: string | null
  video: string | null
  isReply: boolean
  /** The comment that it answers. */
  refid: string
  /** Answered, and liked, by the page. */
  replyed: boolean
  thumbUp: boolean
  canComment: boolean
  /** Of the post. */
  link: string
}

/** What the service knows of a person. */
export interface FbServerUser {
  facebookUserId: string
  facebookUserName: string
  email: string
  location: string
  education: string
  website?: string
  updateTime?: string
  /** Nothing but the name has come yet. */
  needSync: boolean
}

/** A comment as the walk through the pages' history tells it to the service. */
export interface FbHistoryComment {
  pageId: string
  pageName: string
  postId: string
  commentId: string
  content: string
  creatTime: string
  isReply: boolean
  /** The comment that it answers; empty for one on the post. */
  refId: string
  link: string
  fromUserId: string
  fromUsername: string
  /** By the page itself, and then to whom. */
  selfComment: boolean
  commentToId?: string
  commentToUserId?: string
}

/** A page as the service keeps it. */
export interface FbPageRecord extends Pick<GraphPageDetail, 'link' | 'location' | 'phone'> {
  fbUserId: string
  pageId: string
  pageName: string
  pageCotegory?: string
  contactAddress?: string
  connectedIns?: string
  insBusiness?: string
  cover?: string
  description?: string
  desLink?: string
  email?: string
  followerCount?: number
  hasAddApp: false
  whatsApp: '1'
  products: '1'
  unReadMessageCount: 0
  unReadNotify: 0
  isVerified: false
}

export interface FbPageStatistics {
  facebookPageId: string
  pageName: string
  postCount: number
  lastWeekPost: number
  thisWeekPost: number
  postFromYesterday: number
  postsToday: number
  lastWeekComments: number
  thisWeekComments: number
  commentsFromYesterday: number
  commentsToday: number
  mostCommentsCount: number
  /** Its address; empty where no post has comments. */
  mostCommentsPost: string
  updateDate: string
}
