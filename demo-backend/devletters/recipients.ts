import { recipientOf } from '../../src/devletters/variables'
import { countries } from '../countries'
import { companies, contacts, leads, type Lead, type StoredCompany, type StoredContact } from '../customers/records'
import { maySeeCompany } from '../customers/access'
import { emailOf } from '../mail/records'
import { staffOf } from '../people'
import type { User } from '../seed/organisation'
import type { Recipient } from './writing'

type Known = { contact: StoredContact; company: StoredCompany } | { lead: Lead }

/**
 * Finds the contact or lead that a letter goes to, if the user may write to it. By `address` it is also found after its
 * record was replaced, as when a lead has become a customer.
 */
export function recipients(user: User): (extendinfo: string, address?: string) => Known | undefined {
  const staff = staffOf(user)
  const asLead = (lead?: Lead) => (lead && staff.has(lead.user_id) ? { lead } : undefined)
  function asContact(contact?: StoredContact) {
    const company = companies.get(contact?.company_id)
    return contact && company && maySeeCompany(user, company, staff) ? { contact, company } : undefined
  }
  return (extendinfo, address) => {
    const { id, type } = recipientOf(extendinfo)
    const recipient = type === '陌生客户' ? asLead(leads.get(id)) : asContact(contacts.get(id))
    if (recipient || !address) return recipient
    const here = ({ email }: { email?: string }) => !!email && emailOf(email) === emailOf(address)
    return contacts.filter(here).map(asContact).find(Boolean) ?? leads.filter(here).map(asLead).find(Boolean)
  }
}

/** The recipient's present address: the record may have changed since it was chosen. */
export const addressOf = (recipient: Known) => ('lead' in recipient ? recipient.lead : recipient.contact).email ?? ''

/** The English name of a country, as letters say it. */
const region = (test: (country: (typeof countries)[number]) => boolean) => countries.find(test)?.countryEname ?? ''

/** Imported sheets have other names than the Chinese ones, too, such as "USA" or "Türkiye": these stay. */
const regionNamed = (name: string) =>
  region(({ countryCname }) => countryCname === name) || (/\p{Script=Han}/u.test(name) ? '' : name)

/** Without a name, the company is greeted: no letter says "Dear ,". */
const called = (name: string | undefined, company: string) => name || company || 'Sir or Madam'

export function detailsOf(recipient: Known): Recipient {
  if ('lead' in recipient) {
    const { company_name = '', contact_person = '', engine = '', country, product = '' } = recipient.lead
    return {
      公司名: company_name,
      客户名: called(contact_person, company_name),
      来源详情: engine,
      地区: regionNamed(country ?? ''),
      产品: product,
    }
  }
  const { contact, company } = recipient
  return {
    公司名: company.name,
    客户名: called(contact.name, company.name),
    来源详情: company.source_detail ?? '',
    地区: region(({ id }) => id === company.country_id),
    产品: company.product ?? '',
  }
}
