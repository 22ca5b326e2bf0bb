import { $http, roleCodes } from '@/foundation'

/** A message from a form on the company's website. */
export interface WebsiteMessage {
  id: number
  /** JSON of an object: name of the field → value. */
  content: string
  createTime: string
  ip: string
  /** The country and city of the IP address. */
  ipAddress: string
  /** 1: spam. */
  state: 0 | 1
  /** The salesperson to whom the message is allotted. */
  reveiveUserid?: number | ''
  reveiveUserName?: string
  /** The salesperson who is chosen in the list, but not yet stored. */
  willReceiveUserid?: number | ''
  /** The user who has allotted the message. */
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
/** The salespeople to whom messages can be allotted. */
export const getReceivers = () =>
  $http.askList<{ id: number; name: string }>('user/getUserList', { isSub: 0, includeRoles: `${roleCodes.sales}` })
