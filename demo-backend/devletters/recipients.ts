import { recipientOf } from '../../src/devletters/variables'
import { countries } from '../countries'
import { companies, contacts, leads, type Lead, type StoredCompany, type StoredContact } from '../customers/records'
import { maySee } from '../customers/access'
import { staffOf } from '../people'
import type { User } from '../seed/organisation'
import type { Recipient } from './writing'

type Known = { contact: StoredContact; company: StoredCompany } | { lead: Lead }

/** Who a letter goes to, as far as the user may write to him. */
export function recipients(user: User): (extendinfo: string) => Known | undefined {
  const staff = staffOf(user)
  return (extendinfo) => {
    const { id, type } = recipientOf(extendinfo)
    if (type === '陌生客户') {
      const lead = leads.get(id)
      return lead && staff.has(lead.user_id) ? { lead } : undefined
    }
    const contact = contacts.get(id)
    const company = companies.get(contact?.company_id)
    return contact && company && (company.isOpen || maySee(user, company, staff)) ? { contact, company } : undefined
  }
}

/** Letters name countries as their readers do. */
const region = (test: (country: (typeof countries)[number]) => boolean) => countries.find(test)?.countryEname ?? ''

export function detailsOf(known: Known): Recipient {
  if ('lead' in known) {
    const { company_name = '', contact_person = '', engine = '', country, product = '' } = known.lead
    return {
      公司名: company_name,
      客户名: contact_person,
      来源详情: engine,
      地区: region(({ countryCname }) => countryCname === country),
      产品: product,
    }
  }
  const { contact, company } = known
  return {
    公司名: company.name,
    客户名: contact.name ?? '',
    来源详情: company.source_detail ?? '',
    地区: region(({ id }) => id === company.country_id),
    产品: company.product ?? '',
  }
}

const withAddress = <T extends { email?: string }>(rows: T[], address: string) =>
  rows.filter(({ email }) => email?.toLowerCase() === address.toLowerCase())

/** What has become of letters to an address shows wherever it is known. */
export function mark(address: string, fields: Pick<StoredContact & Lead, 'unsubscribe' | 'last_sendmail'>) {
  for (const { id } of withAddress(contacts.rows, address)) contacts.save({ id, ...fields })
  for (const { id } of withAddress(leads.rows, address)) leads.save({ id, ...fields })
}

export function markBounced(address: string) {
  for (const { id } of withAddress(contacts.rows, address)) contacts.save({ id, bounce: '是' })
  for (const { id } of withAddress(leads.rows, address)) leads.save({ id, back_email: '是' })
}

export const hasUnsubscribed = (address: string) =>
  [...withAddress(contacts.rows, address), ...withAddress(leads.rows, address)].some(
    ({ unsubscribe }) => unsubscribe === '是',
  )
