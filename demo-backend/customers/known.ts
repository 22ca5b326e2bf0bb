import type { KnownCustomer } from '../../src/customers/customers.types'
import type { Call } from '../actions'
import { staffOf } from '../people'
import { companies, contacts, leads, type Lead, type StoredCompany } from './records'
import { siteOf } from './save'

/** What is known of a found company; some searches call the two otherwise. */
export interface Known {
  company: KnownCustomer | null
  unfamiliar: Lead | null
}

/** Names are the same whatever their letter case, accents and punctuation, and whatever a search has marked in them. */
export const plainName = (name: unknown) =>
  String(name ?? '')
    .replace(/<[^>]*>/g, '')
    .toLowerCase()
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .replaceAll('ı', 'i')
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()

/** No name has a point or an "@", so all three stand in one index. */
const keysOf = (name?: string, sites?: string | null, address?: string) =>
  [plainName(name), ...(sites ?? '').split(';').map(siteOf), address?.trim().toLowerCase()].filter(Boolean) as string[]

const summary = ({ id, name, isOpen, user_id }: StoredCompany): KnownCustomer => ({
  id,
  name,
  is_open: isOpen,
  user_id,
})

/**
 * Knows a company by its name, its site or a mail address: as a customer of the organisation, as a lead of the caller's
 * staff, or as both. Made once for each list that is read, so that it knows what was saved a moment ago:
 * `const known = knownCompany(call)`, then `known({ name })` for each row.
 */
export function knownCompany({ user }: Pick<Call, 'user'>) {
  const customers = new Map<string, StoredCompany>()
  for (const company of companies.rows) for (const key of keysOf(company.name, company.url)) customers.set(key, company)
  for (const { email, company_id } of contacts.rows) {
    const company = companies.get(company_id)
    if (company) for (const key of keysOf('', '', email)) customers.set(key, company)
  }
  const staff = staffOf(user)
  const newest = new Map<string, Lead>()
  for (const lead of leads.rows) {
    if (staff.has(lead.user_id))
      for (const key of keysOf(lead.company_name, lead.web, lead.email)) newest.set(key, lead)
  }

  return ({ name, site, address }: { name?: string; site?: string; address?: string }): Known => {
    const keys = keysOf(name, site, address)
    const company = keys.map((key) => customers.get(key)).find(Boolean)
    return {
      company: company ? summary(company) : null,
      unfamiliar: keys.map((key) => newest.get(key)).find(Boolean) ?? null,
    }
  }
}
