import type { StoredMessage, WaContact, WaUser } from '../../src/messaging/whatsapp/whatsapp.types'
import { numberTest } from '../customers/companyMatch'
import { contacts } from '../customers/records'
import { collection, type Row } from '../records'

export type Account = Omit<WaUser, 'userName'> & Row
export type Partner = WaContact & Row
export type Message = Omit<StoredMessage, 'quotedMsg'> & Row

export const accounts = collection<Account>('waUsers')
export const partners = collection<Partner>('waContacts')
export const waMessages = collection<Message>('waMessages')

/** The messages with a partner, newest first. */
export const messagesOf = (partnerId: number) =>
  [...waMessages.by('contactid', partnerId)].sort((one, other) => other.timestamp - one.timestamp || other.id - one.id)

/** The chats with a customer's contacts, found by their WhatsApp numbers. */
const chatsOf = (companyId: number) =>
  contacts.by('company_id', companyId).flatMap(({ whatsapp, name = '' }) => {
    const isSame = numberTest(whatsapp)
    return partners.filter(({ number }) => isSame(number)).map((partner) => ({ partner, name }))
  })

/** The newest chat with a customer's contacts. */
export const lastChat = (companyId: number) =>
  chatsOf(companyId).reduce<Partner | undefined>(
    (last, { partner }) => (partner.laststamp > (last?.laststamp ?? 0) ? partner : last),
    undefined,
  )

/** A customer's chats with `staff`. */
const chatsWith = (companyId: number, staff: Set<number>) =>
  chatsOf(companyId).filter(({ partner }) => staff.has(accounts.get(partner.waid)!.userid))

/** The newest message with a text in a customer's chats with `staff`. */
export const lastChatMessage = (companyId: number, staff: Set<number>) =>
  chatsWith(companyId, staff)
    .flatMap(({ partner }) => messagesOf(partner.id).find(({ body }) => body) ?? [])
    .sort((one, other) => other.timestamp - one.timestamp)
    .at(0)

export interface Conversation {
  /** The last message of the day with a text, if there is one. */
  message: Message
  name: string
}

/** A customer's conversations with `staff`, one for each day. */
export function conversationsOf(companyId: number, staff: Set<number>): Conversation[] {
  const days = new Map<string, Conversation>()
  for (const { partner, name } of chatsWith(companyId, staff)) {
    for (const message of messagesOf(partner.id)) {
      const day = `${partner.id} ${new Date(message.timestamp * 1000).toDateString()}`
      if (!days.get(day)?.message.body) days.set(day, { message, name })
    }
  }
  return [...days.values()]
}
