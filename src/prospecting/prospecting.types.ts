import type { Effect, KnownCustomer, UnfamiliarContact } from '@/customers'

/** A page of the web that a search has found. */
export interface FoundSite {
  domain: string
  url: string
  title: string
  /** May carry the markup of the search's hits. */
  description: string
}

/** A website that may be the company's. */
export interface Candidate extends FoundSite {
  /** "可能的官网", "黄页", or what else the service calls it. */
  type?: string
}

/** A stored search for a company's website. */
export interface CompanyNameSearch {
  id: number
  /** "q=…&gl=…": see `readParams`. */
  keyword: string
  /** JSON of `companyName` and the candidates (`items`). */
  filterdata: string
  /** JSON of the confirmed candidate. */
  digest?: string
}

/** Somebody whom a website names. */
export interface MinedContact {
  email: string
  name: string
  position: string
  phone?: string
  effect?: Effect | '未验证'
  /** Stars from "1" to "5", in halves. */
  level: string
  /** Where he was found. */
  sourcePage: string
}

/** What a website tells of its company. */
export interface MinedCompany {
  companyName: string
  title: string
  description: string
  countryCode: string
  address: string
  phones?: string[]
  /** Network → address. */
  socialLinks?: Record<string, string>
  emails: MinedContact[]
  domain: string
}

/** What a company is already, by its name and by its site (`…2`). */
export interface KnownTwice {
  company?: KnownCustomer | null
  company2?: KnownCustomer | null
  unfamiliar?: UnfamiliarContact | null
  unfamiliar2?: UnfamiliarContact | null
}

/** What the global company database is searched for; an empty field doesn't count. */
export interface DatabaseQuery {
  keyword: string
  /** Codes of a country and of an industry. */
  country: string
  sic_code: string
  status: string
  revenue: string
  employee: string
  /** The page of its answer. */
  current: number
}
