import { $http } from '@/foundation'
import type { Bank, DocTemplate, Letterhead } from '@/settings'
import type { OfferLineRow, OfferRow } from '../sales.types'
import type { DocumentType } from './documentTypes'

/** An offer for printing. For types 2 and 4, the service has added the costs to the unit prices. */
export interface OfferDocument {
  offer: OfferRow & {
    company_address?: string
    company_phone?: string
    companyCode?: string
    currency_ename?: string
    currency_cname?: string
  }
  productlist: OfferLineRow[]
  offercost: { cname: string; ename: string; salemoney: number }[]
  headlist: Letterhead[]
  banklist: Bank[]
}

/**
 * `type`: 1 and 2 in Chinese, 3 and 4 in English; 1 and 3 list the costs apart, 2 and 4 have them in the unit prices.
 */
export const getDocument = (offerId: number, type: DocumentType) =>
  $http.get<OfferDocument>(`offer/getbaojiadan?offer_id=${offerId}&type=${type}`)

interface TemplateContent {
  offer_id: number
  offer: object
  productlist: object[]
  /** Empty without a chosen account. */
  bank: Partial<Bank>
  head: Partial<Letterhead>
  templist: DocTemplate[]
}
/** The service adds a file for each template to the offer's notes. */
export const makeFromTemplates = (content: TemplateContent) => $http.ask('offer/exportOfferbyTemplate', content)
