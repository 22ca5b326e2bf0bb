import type { KnownCustomer } from '../../src/customers/customers.types'
import type { Call } from '../actions'
import { normalized, unaccented } from '../lists'
import { staffOf } from '../people'
import { companies, contacts, leads, type Lead, type StoredCompany } from './records'

/** The customer and the lead that match a found company. Some searches answer with other names for these fields. */
export interface CompanyMatch {
  company: KnownCustomer | null
  unfamiliar: Lead | null
}

/** A name for comparisons, without capitals, accents, punctuation and the tags with which searches mark words. */
export const plainName = (name: unknown) =>
  unaccented(String(name ?? '').replace(/<[^>]*>/g, ''))
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .trim()

/** A plain name whose single letters are joined: "S.A. de C.V." is "sa de cv". */
export const withJoinedLetters = (name: unknown) => plainName(name).replace(/(?<=(?:^| )\p{L}) (?=\p{L}(?: |$))/gu, '')

const digits = (phone: unknown) =>
  String(phone ?? '')
    .replace(/\(0\)|\D/g, '')
    .replace(/^0+/, '')

/**
 * Whether one of these phone numbers (joined by ";") is wanted. Only digits count, and a country code may be missing.
 */
export function samePhone(phones: unknown, wanted: unknown) {
  const number = /\p{L}/u.test(String(wanted)) ? '' : digits(wanted)
  if (number.length < 6) return false
  return String(phones ?? '')
    .split(';')
    .map(digits)
    .some((phone) => phone.includes(number) || (phone.length >= 6 && number.endsWith(phone)))
}

/**
 * Gives a test for full numbers of digits only, as WhatsApp has them: whether `written` is the same number. Its country code
 * may be missing.
 */
export function numberTest(written: unknown) {
  const number = digits(written)
  return (full: string) => number.length >= 6 && full.endsWith(number)
}

/** Whether texts match a search: they contain all its words, in any order, or its phone number. */
export function matchesSearch(wanted: unknown, ...texts: unknown[]) {
  const words = normalized(wanted).split(' ').map(withJoinedLetters)
  const plainTexts = texts.map(withJoinedLetters)
  return (
    words.every((word) => plainTexts.some((text) => text.includes(word))) ||
    texts.some((text) => samePhone(text, wanted))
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

/** Hosts on which many companies have a page. */
const pageHosts = new Set(
  'facebook.com instagram.com linkedin.com x.com twitter.com youtube.com tiktok.com etsy.com linktr.ee'.split(' '),
)
/** The part of a web address that belongs to one company: its host, or its page on a shared host. */
export function siteOf(url: string) {
  const host = domainOf(url)
  const page = () => url.trim().toLowerCase().split(host)[1].split(/[?#]/)[0].replace(/\/+$/, '')
  return pageHosts.has(host) ? host + page() : host
}

/** The keys of a company in an index. Plain names have no "." or "@", so they never equal a site or an address. */
const keysOf = (name?: string, sites?: string | null, address?: string) =>
  [withJoinedLetters(name), ...(sites ?? '').split(';').map(siteOf), address?.trim().toLowerCase()].filter(
    Boolean,
  ) as string[]

const summary = ({ id, name, isOpen, user_id }: StoredCompany): KnownCustomer => ({
  id,
  name,
  is_open: isOpen,
  user_id,
})

/**
 * Finds out whether a company is a customer of the organisation, a lead of the caller's staff, or both, by its name,
 * site or mail address. Create a matcher for each answer, so that it has the latest records: `const matchOf =
 * companyMatcher(call)`, then `matchOf({ name })` for each row.
 */
export function companyMatcher({ user }: Pick<Call, 'user'>) {
  const customers = new Map<string, StoredCompany>()
  for (const company of companies.rows) for (const key of keysOf(company.name, company.url)) customers.set(key, company)
  for (const { email, company_id } of contacts.rows) {
    const company = companies.get(company_id)
    if (company) for (const key of keysOf('', '', email)) customers.set(key, company)
  }
  const staff = staffOf(user)
  const newestLeads = new Map<string, Lead>()
  for (const lead of leads.rows) {
    if (staff.has(lead.user_id))
      for (const key of keysOf(lead.company_name, lead.web, lead.email)) newestLeads.set(key, lead)
  }

  return ({ name, site, address }: { name?: string; site?: string; address?: string }): CompanyMatch => {
    const keys = keysOf(name, site, address)
    const company = keys.map((key) => customers.get(key)).find(Boolean)
    return {
      company: company ? summary(company) : null,
      unfamiliar: keys.map((key) => newestLeads.get(key)).find(Boolean) ?? null,
    }
  }
}
