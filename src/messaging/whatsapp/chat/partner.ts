import type { Known } from '@/devletters'
import type { WaContact, WaCustomerContact, WaUnfamiliarContact } from '../whatsapp.types'

/** Whose chat is shown. */
export interface ChatPartner {
  /** Kind and id. */
  key: string
  name: string
  /** By which his chat is found; as somebody has written it. */
  number: string
  /** Whose messages are shown. A customer's contact or a lead has one from the first message on. */
  waContact?: WaContact
  /** What variables in a text to him say. */
  known?: Known
}

/** Of people who haven't saved a name, WhatsApp gives the number. */
const called = (name?: string, company?: string): Known => ({
  ...(name && /\p{L}/u.test(name) && { 客户名: name }),
  ...(company && { 公司名: company }),
})

/** `record`: whose number it is among customers and leads. */
export const friend = (contact: WaContact, record?: ChatPartner): ChatPartner => ({
  key: `1-${contact.id}`,
  name: contact.name || contact.number,
  number: contact.number,
  waContact: contact,
  known: { ...called(contact.name), ...record?.known },
})

type Customer = Pick<WaCustomerContact, 'id' | 'name' | 'whatsapp'> & { companyName?: string }
export const customerContact = ({ id, name, whatsapp, companyName }: Customer, waContact?: WaContact): ChatPartner => ({
  key: `2-${id}`,
  name: name || whatsapp,
  number: waContact?.number ?? whatsapp,
  waContact,
  known: called(name, companyName),
})

export const lead = (
  { id, company_name, contact_person, whatsapp }: WaUnfamiliarContact,
  waContact?: WaContact,
): ChatPartner => ({
  key: `3-${id}`,
  name: contact_person || company_name || whatsapp,
  number: waContact?.number ?? whatsapp,
  waContact,
  known: called(contact_person, company_name),
})
