import { $http } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'

/** A buyer who was met at a trade fair. */
export interface FairBuyer {
  id?: number
  company: string
  /** The country's Chinese name. */
  country: string
  contactName: string
  contactEmail: string
  telephone: string
  /** His fax number. */
  fox: string
  address: string
  website: string
  collectYear: string | number
  industry: string
  product: string
  /** The fair. */
  source: string
  existCompany?: unknown
  existUnfamiliar?: unknown
}

export type BuyerQuery = PageQuery & { country: string; industry: string; product: string; year?: string }

export const getIndustries = () => $http.getList<string>('Exhibition/getIndustryList')
export const getBuyers = (query: BuyerQuery) => $http.ask<Page<FairBuyer>>('Exhibition/getPageList', query)
