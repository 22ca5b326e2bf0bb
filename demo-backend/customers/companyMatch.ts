import type { KnownCustomer } from '../../src/customers/customers.types'
import type { Call } from '../actions'
import { normalized, unaccented } from '../lists'
import { staffOf } from '../people'
import { companies, contacts, leads, type Lead, type StoredCompany } from './records'

/** What is known of a found company; some searches call the two otherwise. */
export interface CompanyMatch {
  company: KnownCustomer | null
  unfamiliar: Lead | null
}

/** Names are the same whatever their letter case, accents and punctuation, and whatever a search has marked in them. */
export const plainName = (name: unknown) =>
  unaccented(String(name ?? '').replace(/<[^>]*>/g, ''))
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()

const digits = (phone: unknown) =>
  String(phone ?? '')
    .replace(/\(0\)|\D/g, '')
    .replace(/^0+/, '')

/** Whether one of these numbers (joined by ";") is meant, however it is written: a telephone shows the digits alone. */
export function samePhone(phones: unknown, wanted: unknown) {
  const word = /\p{L}/u.test(String(wanted)) ? '' : digits(wanted)
  if (word.length < 6) return false
  return String(phones ?? '')
    .split(';')
    .map(digits)
    .some((known) => known.includes(word) || (known.length >= 6 && word.endsWith(known)))
}

/** Whether these texts tell of whom people look for, by words in any order or by a telephone number. */
export function matchesSearch(wanted: unknown, ...texts: unknown[]) {
  const [words, known] = [normalized(wanted).split(' ').map(plainName), texts.map(plainName)]
  return (
    words.every((word) => known.some((text) => text.includes(word))) || texts.some((text) => samePhone(text, wanted))
  )
}

/** The host of a web address without "www.". */
export const domainOf = (url: string) =>
  url
    .trim()
    .toLowerCase()
    .replace(/^\w+:\/\//, '')
    .replace(/^www\./, '')
    .split(/[/?#:]/)[0]

/** Hosts on which anybody has pages. */
const pageHosts = new Set(
  'facebook.com instagram.com linkedin.com x.com twitter.com youtube.com tiktok.com etsy.com linktr.ee'.split(' '),
)
/** What only one company has: its host, or its page on one that others share. */
export function siteOf(url: string) {
  const host = domainOf(url)
  const page = () => url.trim().toLowerCase().split(host)[1].split(/[?#]/)[0].replace(/\/+$/, '')
  return pageHosts.has(host) ? host + page() : host
}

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
 * `const known = companyMatcher(call)`, then `known({ name })` for each row.
 */
export function companyMatcher({ user }: Pick<Call, 'user'>) {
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

  return ({ name, site, address }: { name?: string; site?: string; address?: string }): CompanyMatch => {
    const keys = keysOf(name, site, address)
    const company = keys.map((key) => customers.get(key)).find(Boolean)
    return {
      company: company ? summary(company) : null,
      unfamiliar: keys.map((key) => newest.get(key)).find(Boolean) ?? null,
    }
  }
}
