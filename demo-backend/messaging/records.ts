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

export interface Conversation {
  /** The last message of the day that says something, if there is one. */
  message: Message
  name: string
}

/** A customer's conversations with `staff`, one a day, through whatever number his contacts have. */
export function conversationsOf(companyId: number, staff: Set<number>): Conversation[] {
  const days = new Map<string, Conversation>()
  for (const { whatsapp, name = '' } of contacts.by('company_id', companyId)) {
    const number = normalizeWaNumber(whatsapp)
    for (const partner of number ? partners.by('number', number) : []) {
      if (!staff.has(accounts.get(partner.waid)!.userid)) continue
      for (const message of messagesOf(partner.id)) {
        const day = `${partner.id} ${new Date(message.timestamp * 1000).toDateString()}`
        if (!days.get(day)?.message.body) days.set(day, { message, name })
      }
    }
  }
  return [...days.values()]
}
