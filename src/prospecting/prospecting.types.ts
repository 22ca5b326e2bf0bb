import type { Effect, KnownCustomer, UnfamiliarContact } from '@/customers'

/** A page of the web that a search has found. */
export interface FoundSite {
  domain: string
  url: string
  title: string
  /** `<em>` may mark the searched words. */
  description: string
}

/** A website that may be the company's. */
export interface Candidate extends FoundSite {
  /** "可能的官网", "黄页", or another kind from the service. */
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

/** A person who was found on a website. */
export interface MinedContact {
  email: string
  name: string
  position: string
  phone?: string
  effect?: Effect | '未验证'
  /** Stars from "1" to "5", in halves. */
  level: string
  /** The page on which the person was found. */
  sourcePage: string
}

/** The company's data, as found on its website. */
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

/** The customer and the lead that match a company by its name, and by its website (`…2`). */
export interface CompanyMatches {
  company?: KnownCustomer | null
  company2?: KnownCustomer | null
  unfamiliar?: UnfamiliarContact | null
  unfamiliar2?: UnfamiliarContact | null
}

/** The conditions of a search in the global company database; an empty one doesn't filter. */
export interface DatabaseQuery {
  keyword: string
  /** Codes of a country and of an industry. */
  country: string
  sic_code: string
  status: string
  revenue: string
  employee: string
  /** The page of results. */
  current: number
}
