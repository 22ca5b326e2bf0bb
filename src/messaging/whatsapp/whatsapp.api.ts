import { $http } from '@/foundation'
import { cloneWithNulls } from '@/foundation/util'
import type {
  MessageQuery,
  NewMessage,
  StoredMessage,
  WAMessage,
  WaContact,
  WaCustomerContact,
  WaUnfamiliarContact,
  WaUser,
} from './whatsapp.types'

export interface WhatsappStart {
  userset: { wasync?: 0 | 1 }
  wauserlist: WaUser[]
}

export interface ContactLists {
  cl1: WaContact[]
  cl2: WaCustomerContact[]
  cl3: WaUnfamiliarContact[]
}

export const getStart = () => $http.get<WhatsappStart>('wa/beforeInit')
export const getContactLists = (accountId: number) => $http.get<ContactLists>(`wa/getWaContactlist?id=${accountId}`)
export const addAccount = (account: Pick<WaUser, 'meid' | 'name'>) => $http.post<WaUser>('wa/addwauser', account)
export const updateAccountStatus = (account: WaUser) => $http.post('wa/updateAccountStatus', cloneWithNulls(account))

/** The partner with this number among the user's accounts, if there is one. */
export const findPartner = (number: string) =>
  $http.get<WaContact | null>(`wa/getWacontant?number=${encodeURIComponent(number)}`)

/** The service's partners of the account with this number. */
export const comparePartners = (wacontactlist: { number: string; name: string }[], number: string) =>
  $http.ask<WaContact[] | null>('wa/comparisonWaContact2', { wacontactlist, number })

export interface NewPartner extends Pick<WaContact, 'waid' | 'number' | 'name' | 'isDel' | 'laststamp'> {
  isMe: boolean
  isMyContact: boolean
  isUser: boolean
}
/** Answers the stored partner if the number is known, and null if the user doesn't synchronise it. */
export const addPartner = (partner: NewPartner) => $http.post<WaContact | null>('wa/addWaContact', partner)

/** Newest first. */
export const getMessages = (query: MessageQuery) => $http.ask<StoredMessage[] | null>('wa/getmsglist', query)
/** Answers the stored record if the message is known already. */
export const addMessage = (message: NewMessage & { contactid: number }) =>
  $http.post<StoredMessage>('wa/addwamessage', message)

function extraOf({ rawData, messageid }: StoredMessage): WAMessage['rawData'] {
  try {
    return rawData ? JSON.parse(rawData) : undefined
  } catch (failure) {
    console.warn('message', messageid, failure)
  }
}

export const messageOf = (stored: StoredMessage): WAMessage => ({
  ...stored,
  rawData: extraOf(stored),
  quotedMsg: stored.quotedMsg ? messageOf(stored.quotedMsg) : undefined,
})
