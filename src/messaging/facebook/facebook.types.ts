import type { GraphPageDetail } from './graph/graph.types'

/** A person who has commented on a page; one row for each person and page. */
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
  /** The user in charge of the person; null or 0: none yet. */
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
  /** The comment that this one answers. */
  refid: string
  /** The page has answered it. */
  replyed: boolean
  /** The page likes it. */
  thumbUp: boolean
  canComment: boolean
  /** The post's address. */
  link: string
}

/** A person's profile, as the service has it. */
export interface FbServerUser {
  facebookUserId: string
  facebookUserName: string
  email: string
  location: string
  education: string
  website?: string
  updateTime?: string
  /** Only the name is known yet. */
  needSync: boolean
}

/** A comment as the import of the pages' history sends it to the service. */
export interface FbHistoryComment {
  pageId: string
  pageName: string
  postId: string
  commentId: string
  content: string
  creatTime: string
  isReply: boolean
  /** The comment that this one answers; empty for a comment on the post. */
  refId: string
  link: string
  fromUserId: string
  fromUsername: string
  /** Written by the page itself. */
  selfComment: boolean
  /** Only for comments of the page: the comment that it answers. */
  commentToId?: string
  /** The person who is answered. */
  commentToUserId?: string
}

/** A page as it is sent to the service. */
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
  /** The address of that post; empty if no post has comments. */
  mostCommentsPost: string
  updateDate: string
}
