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
  /** The name and the country's code, without any encoding: "q=Smith & Co&gl=DE". */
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
  /** The country's code. */
  country: string
  /** The industry's code. */
  sic_code: string
  /** "1" active, "6" unknown. */
  status: string
  /** In thousands of US dollars: "1" up to 1000, "2" to 5000, "3" to 10000, "4" to 50000, "5" more, "6" others. */
  revenue: string
  /** "1" up to 5 people, "2" to 10, "3" to 50, "4" to 100, "5" to 500, "6" to 1000, "7" more, "8" others. */
  employee: string
  /** The page of results. */
  current: number
}
