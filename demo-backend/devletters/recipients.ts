import { recipientOf } from '../../src/devletters/variables'
import { countries } from '../countries'
import { companies, contacts, leads, type Lead, type StoredCompany, type StoredContact } from '../customers/records'
import { maySee } from '../customers/access'
import { emailOf } from '../mail/records'
import { staffOf } from '../people'
import type { User } from '../seed/organisation'
import type { Recipient } from './writing'

type Known = { contact: StoredContact; company: StoredCompany } | { lead: Lead }

/**
 * Who a letter goes to, as far as the user may write to him. With its address it also finds him after his record was
 * replaced, as when a lead has become a customer.
 */
export function recipients(user: User): (extendinfo: string, address?: string) => Known | undefined {
  const staff = staffOf(user)
  const asLead = (lead?: Lead) => (lead && staff.has(lead.user_id) ? { lead } : undefined)
  function asContact(contact?: StoredContact) {
    const company = companies.get(contact?.company_id)
    return contact && company && maySee(user, company, staff) ? { contact, company } : undefined
  }
  return (extendinfo, address) => {
    const { id, type } = recipientOf(extendinfo)
    const known = type === '陌生客户' ? asLead(leads.get(id)) : asContact(contacts.get(id))
    if (known || !address) return known
    const here = ({ email }: { email?: string }) => !!email && emailOf(email) === emailOf(address)
    return contacts.filter(here).map(asContact).find(Boolean) ?? leads.filter(here).map(asLead).find(Boolean)
  }
}

/** Where he is reached now: his record may have changed since he was chosen, and it is his name that the letter says. */
export const addressOf = (known: Known) => ('lead' in known ? known.lead : known.contact).email ?? ''

/** Letters name countries as their readers do. */
const region = (test: (country: (typeof countries)[number]) => boolean) => countries.find(test)?.countryEname ?? ''

/** "Dear ," is no letter: who has no name is addressed by his company's. */
const called = (name: string | undefined, company: string) => name || company || 'Sir or Madam'

export function detailsOf(known: Known): Recipient {
  if ('lead' in known) {
    const { company_name = '', contact_person = '', engine = '', country, product = '' } = known.lead
    return {
      公司名: company_name,
      客户名: called(contact_person, company_name),
      来源详情: engine,
      // "USA" and its like come with sheets.
      地区: region(({ countryCname }) => countryCname === country) || (/^[ -~]+$/.test(country ?? '') ? country! : ''),
      产品: product,
    }
  }
  const { contact, company } = known
  return {
    公司名: company.name,
    客户名: called(contact.name, company.name),
    来源详情: company.source_detail ?? '',
    地区: region(({ id }) => id === company.country_id),
    产品: company.product ?? '',
  }
}
