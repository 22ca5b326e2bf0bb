/*
 * Reads and changes the settings of messages, menu and payment types. Each change is a request of
 * its own, and the lists read before are not updated here.
 */
import { $http, queryText } from '@/foundation'
import { cloneWithNulls } from '@/foundation/util'
import type { MessageType, PayType } from '../settings.types'

export const getMessageTypes = () => $http.getList<MessageType>('setting/getMsgSetList')
export const saveMessageType = (type: MessageType) =>
  $http.post<MessageType>('setting/updateMsgSet', cloneWithNulls(type))

/** A group of the organisation's menu, or an entry, which can be hidden. */
export interface MenuNode {
  id: number
  code: number | string
  name: string
  /**
   * Entries nest through this field, so code that walks the menu has to recurse.
   */
  child?: MenuNode[]
  show?: boolean
}
export const getWholeMenu = () => $http.getList<MenuNode>('setting/getAllOrgMenu')
/** `state`: "show" or "hide". */
export const showMenuEntry = (code: MenuNode['code'], show: boolean) =>
  $http.do('setting/updateMenuShow' + queryText({ state: show ? 'show' : 'hide', code }))

export const getPayTypeSettings = () => $http.getList<PayType>('setting/getPayTypeList')
/**
 * Accepts a part of a type, so a new one can be sent without an id.
 */
export const savePayType = (type: Partial<PayType>) => $http.post<PayType>('setting/addPayType', type)
export const deletePayType = (id: number) => $http.do(`setting/delPayType?id=${id}`)
