import type { Known } from '@/devletters'
import type { WaContact, WaCustomerContact, WaUnfamiliarContact } from '../whatsapp.types'

/** The person whose chat is shown. */
export interface ChatPartner {
  /** The list (1 friends, 2 customers, 3 leads) and the id there. */
  key: string
  name: string
  /** The number by which the chat is found, as it was typed. */
  number: string
  /**
   * The stored partner, to whom the messages belong. A customer's contact or a lead has none before the first message.
   */
  waContact?: WaContact
  /** The values of variables in texts to this person. */
  variables?: Known
}

/** A name without letters isn't used: WhatsApp gives the number where there is no name. */
const variablesOf = (name?: string, company?: string): Known => ({
  ...(name && /\p{L}/u.test(name) && { 客户名: name }),
  ...(company && { 公司名: company }),
})

/** `record`: the customer's contact or lead with the same number. */
export const friend = (contact: WaContact, record?: ChatPartner): ChatPartner => ({
  key: `1-${contact.id}`,
  name: contact.name || contact.number,
  number: contact.number,
  waContact: contact,
  variables: { ...variablesOf(contact.name), ...record?.variables },
})

type Customer = Pick<WaCustomerContact, 'id' | 'name' | 'whatsapp'> & { companyName?: string }
export const customerContact = ({ id, name, whatsapp, companyName }: Customer, waContact?: WaContact): ChatPartner => ({
  key: `2-${id}`,
  name: name || whatsapp,
  number: waContact?.number ?? whatsapp,
  waContact,
  variables: variablesOf(name, companyName),
})

export const lead = (
  { id, company_name, contact_person, whatsapp }: WaUnfamiliarContact,
  waContact?: WaContact,
): ChatPartner => ({
  key: `3-${id}`,
  name: contact_person || company_name || whatsapp,
  number: waContact?.number ?? whatsapp,
  waContact,
  variables: variablesOf(contact_person, company_name),
})
