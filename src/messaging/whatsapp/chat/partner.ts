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
}

export const friend = (contact: WaContact): ChatPartner => ({
  key: `1-${contact.id}`,
  name: contact.name || contact.number,
  number: contact.number,
  waContact: contact,
})

type Customer = Pick<WaCustomerContact, 'id' | 'name' | 'whatsapp'>
export const customerContact = ({ id, name, whatsapp }: Customer, waContact?: WaContact): ChatPartner => ({
  key: `2-${id}`,
  name: name || whatsapp,
  number: waContact?.number ?? whatsapp,
  waContact,
})

export const lead = (
  { id, company_name, contact_person, whatsapp }: WaUnfamiliarContact,
  waContact?: WaContact,
): ChatPartner => ({
  key: `3-${id}`,
  name: contact_person || company_name || whatsapp,
  number: waContact?.number ?? whatsapp,
  waContact,
})
