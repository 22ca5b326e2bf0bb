import type { StoredMessage, WaContact, WaUser } from '../../src/messaging/whatsapp/whatsapp.types'
import { normalizeWaNumber } from '../../src/messaging/whatsapp/numbers'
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
    const number = normalizeWaNumber(whatsapp)
    return number ? partners.by('number', number).map((partner) => ({ partner, name })) : []
  })

/** The newest chat with a customer's contacts. */
export const lastChat = (companyId: number) =>
  chatsOf(companyId).reduce<Partner | undefined>(
    (last, { partner }) => (partner.laststamp > (last?.laststamp ?? 0) ? partner : last),
    undefined,
  )

/** The last text in a customer's newest chat; empty if the chat's account doesn't belong to one of `staff`. */
export function lastChatText(companyId: number, staff: Set<number>) {
  const chat = lastChat(companyId)
  if (!chat || !staff.has(accounts.get(chat.waid)!.userid)) return ''
  return messagesOf(chat.id).find(({ body }) => body)?.body ?? ''
}

export interface Conversation {
  /** The last message of the day with a text, if there is one. */
  message: Message
  name: string
}

/** A customer's conversations with `staff`, one for each day. */
export function conversationsOf(companyId: number, staff: Set<number>): Conversation[] {
  const days = new Map<string, Conversation>()
  for (const { partner, name } of chatsOf(companyId)) {
    if (!staff.has(accounts.get(partner.waid)!.userid)) continue
    for (const message of messagesOf(partner.id)) {
      const day = `${partner.id} ${new Date(message.timestamp * 1000).toDateString()}`
      if (!days.get(day)?.message.body) days.set(day, { message, name })
    }
  }
  return [...days.values()]
}
