import { $http } from '@/foundation'
import type { NoticeRecord } from '@/foundation/app/area'
import type { Page, PageQuery } from '@/foundation/kit'

declare module '@/foundation/app/bus' {
  interface BusEvents {
    /** Messages were deleted or marked on the screen with all messages. */
    messagesChanged: void
  }
}

export interface Message extends NoticeRecord {
  id: number
  isSeen: 0 | 1
  /** When the message was sent. */
  remindTime: string
}

export interface MessageQuery extends PageQuery {
  keyword: string
  startdate: string | null
  enddate: string | null
  /** `messageCodes` */
  type: number | null
}

/** The user's messages of the last 14 days, and older ones that he hasn't read. */
export const getRecentMessages = () => $http.getList<Message>('messagecenter/getListbyDay')
/** A page of the user's messages. */
export const getMessages = (query: MessageQuery) => $http.ask<Page<Message>>('messagecenter/getlist', query)

const idsOf = (messages: Message[]) => ({ ids: messages.map(({ id }) => id).join(',') })
export const markSeen = (id: number) => $http.do(`messagecenter/setSeen?id=${id}`)
export const markAllSeen = (messages: Message[]) => $http.post('messagecenter/setSeens', idsOf(messages))
export const markAllUnseen = (messages: Message[]) => $http.post('messagecenter/setUnseens', idsOf(messages))
export const deleteMessage = (id: number) => $http.do(`messagecenter/delMsg?id=${id}`)
export const deleteMessages = (messages: Message[]) => $http.post('messagecenter/delMsgs', idsOf(messages))
