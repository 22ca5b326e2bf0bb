import { $http } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'

/** A buyer's inquiry on a marketplace. */
export interface MarketInquiry {
  id: number
  /** The marketplace's Chinese name. */
  source: string
  /** Pending, spam, handled. */
  status: 0 | 1 | 2
  productDesc: string
  /** Address of a picture. */
  productImg: string
  message: string
  contactName: string
  contactEmail: string
  /** The customer to whom the buyer belongs. */
  contact?: { company_id: number; company_name: string } | null
  /** JSON of the buyer: `{"companyName": "…", "country": "…", "website": "…", "phone": "…"}`. */
  other: string
  /** The marketplace's page for replies. */
  replyUrl: string
  /** The mail with the inquiry; only for the owner of its mailbox. */
  titleid?: number
  createTime: string
  userName: string
}

export interface Buyer {
  companyName?: string
  country?: string
  website?: string
  phone?: string
}

export type InquiryQuery = PageQuery & { source: string; status: MarketInquiry['status'] }

export const getInquiries = (query: InquiryQuery) => $http.ask<Page<MarketInquiry>>('AliInquiry/getPageList', query)
export const updateStatus = (inquiry: MarketInquiry) => $http.post<MarketInquiry>('AliInquiry/updateStatus', inquiry)
