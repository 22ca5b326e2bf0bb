import { currentUser, may } from '@/foundation'
import { getCountries, getOptions } from '@/foundation/kit'
import { getLeads } from '../customers.api'
import type { CompanyWithContacts, NewCustomer, StoredLead } from '../customers.types'
import { fromLeads } from './companyRecord'

/** Other areas use these functions for the `start` of `NewCustomerDialog`. */

/** The sender of a mail. `last` is the dialog's last `start`: the same sender gets it again, so that the dialog keeps the typed text. */
export function fromSender({ email, name }: { email: string; name?: string }, last?: NewCustomer): NewCustomer {
  const isSame = !last?.stored && last?.contacts?.[0]?.email === email
  const sender = isSame ? last : { contacts: [{ email, name }] }
  // The lead may have been changed since the last time.
  sender.withLead = knownAsLead(email, name).catch(() => undefined)
  return sender
}

/** A sender who is the user's own lead. He is the first contact, and keeps the name from his mail if the lead has none. */
async function knownAsLead(email: string, name?: string): Promise<NewCustomer | undefined> {
  const isHis = (record: { email?: string }) => record.email?.toLowerCase() === email.toLowerCase()
  // Managers also find the leads of their staff. Some services don't tell the owner: then, managers get none.
  const { id } = currentUser()
  const isOwn = ({ user_id }: StoredLead) => (user_id ? user_id === id : !may('manageSales', 'administer'))
  // The search also finds parts of addresses.
  const { data } = await getLeads({ keyword: email })
  const lead = data?.list.find((found) => isHis(found) && isOwn(found))
  const customer = lead && (await fromLead(lead))
  if (!customer) return
  const { contacts = [] } = customer
  // Two leads may have his address. He becomes one contact with the values of both: the service would refuse a second one.
  const known = contacts.filter(isHis).reverse().flatMap(Object.entries)
  const sender = { name, ...Object.fromEntries(known.filter(([, value]) => value)), email }
  return { ...customer, contacts: [sender, ...contacts.filter((contact) => !isHis(contact))] }
}

/** A lead, with all others of his company that have the same owner. */
export async function fromLead(lead: StoredLead): Promise<NewCustomer | undefined> {
  const merged = lead.company_name ? await leadsOfCompany(lead, lead.company_name) : [lead]
  return merged?.length ? fromLeads(merged, await getOptions(getCountries)) : undefined
}

/** All leads with this company name and the same owner, even if they fill several pages. */
async function leadsOfCompany({ user_id }: StoredLead, companyName: string) {
  let { data: page } = await getLeads({ companyName })
  if (page && page.list.length < page.total) page = (await getLeads({ companyName, index: 1, size: page.total })).data
  return page?.list.filter((lead) => lead.user_id === user_id)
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
