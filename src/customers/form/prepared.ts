import type { CompanyWithContacts, NewCustomer } from '../customers.types'

/** Other areas use these functions for the `start` of `NewCustomerDialog`. */

let lastSender: NewCustomer | undefined

/** The sender of a mail. The same address gives the same object again, so that the dialog keeps the typed text. */
export function fromSender({ email, name }: { email: string; name?: string }): NewCustomer {
  if (lastSender?.contacts?.[0].email !== email) lastSender = { contacts: [{ email, name }] }
  return lastSender
}

/** The sender of a mail as a further contact of a stored customer. */
export const withSender = (
  stored: CompanyWithContacts,
  { email, name }: { email: string; name?: string },
): NewCustomer => ({ stored, company: stored.company, contacts: [...stored.customerList, { email, name }] })

/** A chat partner, named by the number if he has no name. */
export const fromChatPartner = ({ number, name }: { number: string; name?: string }): NewCustomer => ({
  contacts: [{ whatsapp: number, name: name || number }],
})
