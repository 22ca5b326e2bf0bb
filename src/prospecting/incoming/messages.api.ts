import { $http, roleCodes } from '@/foundation'

/** What a visitor has left in a form of the organisation's website. */
export interface WebsiteMessage {
  id: number
  /** JSON of an object: name of the field → value. */
  content: string
  createTime: string
  ip: string
  /** Where that address is. */
  ipAddress: string
  /** 1: spam. */
  state: 0 | 1
  /** The salesperson who looks after it. */
  reveiveUserid?: number | ''
  reveiveUserName?: string
  /** Chosen, but not yet allotted. */
  willReceiveUserid?: number | ''
  /** Who has allotted it. */
  allotUserid?: number
}

export interface MessageQuery {
  state: '0' | '1'
  /** 1 allotted, 0 not yet. */
  distributionState: '' | '0' | '1'
}

export const getMessages = (query: MessageQuery) => $http.askList<WebsiteMessage>('Unfamiliar/getWebsiteMsgList', query)
export const markMessage = (message: WebsiteMessage) => $http.post('Unfamiliar/setWebsiteMsgTrash', message)
export const allotMessage = (message: WebsiteMessage) =>
  $http.post<WebsiteMessage>('Unfamiliar/allotWebsiteMsg', message)
/** Whom messages can be allotted to. */
export const getReceivers = () =>
  $http.askList<{ id: number; name: string }>('user/getUserList', { isSub: 0, includeRoles: `${roleCodes.sales}` })
