import { $http, queryText } from '@/foundation'
import type { Numeric } from '@/foundation/util'
import type { Letterhead, OrgCost, PaymentTerm } from '@/settings'
import type { Offer, OfferDetail, OfferNote, OfferRow } from '../sales.types'
import type { EditorCost, EditorLine } from './newLine'

type TypedNumbers = 'exchange_rate' | 'effective_day' | 'delivery' | 'payday' | 'commission'
/**
 * The fields of an offer in the editor, without its lines. A stored offer comes back with its figures and its
 * `approve_state`, which only the service may change.
 */
export type OfferForm = Partial<Omit<OfferRow, TypedNumbers>> & Partial<Record<TypedNumbers, Numeric>>

/** The options of the editor's select lists. */
export interface OfferStart {
  /** `balance` is added to the exchange rate of quotations and PIs. */
  currencylist: { ename: string; exchangeRate: number; balance: number }[]
  paymentList: PaymentTerm[]
  head: { list: Letterhead[]; lastHeadid: number }
  approveUser: { approveUserList: { id: number; cname: string }[]; approveUserid: number }
  feiyonglist: OrgCost[]
}
/** The options for writing a quotation, PI or order, with today's exchange rates. */
export const getOfferStart = () => $http.get<OfferStart>('offer/beforeAddInit')

/** A quotation, PI or order for the editor: each line has the units and pictures of its product. */
export const getStoredOffer = (id: number) =>
  $http.get<OfferDetail>('offer/getOfferDetailbyid' + queryText({ withunit: 1, withimglist: 1, id }))

/** Reads a stored offer for a new one that copies it. */
export const copyOffer = (id: number) =>
  $http.ask<{ offer: Partial<Offer>; productlist: EditorLine[]; costlist: EditorCost[] }>('offer/importOffer', {
    id,
  })

export interface OfferSave {
  offer: OfferForm
  productlist: EditorLine[]
  costlist: EditorCost[]
  approveUserid?: number
  approvedesc: string
  isDraft: boolean
  /** Only for a new offer. */
  commentlist?: OfferNote[]
}
/** The answer to a new offer. For a changed one, the `code` alone is the answer. */
interface StoredOffer {
  id: number
  /**
   * What happened to the offer; this isn't a state of `offerStates`. "0" stored as a draft, "1" waits until the
   * merchandiser has confirmed the costs, "2" waits until the user has confirmed them, "4" approved by the company's
   * rules, "5" or "7" by the user's own right, "6" waits for the approver, "8" changed without a new approval.
   */
  code: string
}
/** Stores a quotation, PI or order. */
export const saveOffer = (content: OfferSave) => $http.post<string | StoredOffer>('offer/save', content)

export interface OfferContact {
  id: number
  name: string
  phone: string
  email: string
}
export const getContacts = (company_id: number) =>
  $http.getList<OfferContact>('company/getContact' + queryText({ company_id }))

/** The ports of loading or destination in earlier offers. */
export const getPorts = (type: 'start' | 'end') => $http.getList<string>('offer/offerPortHistroy' + queryText({ type }))

export interface PriceRange {
  price_low: number
  price_high: number
}
interface PriceQuery {
  offerExchangeRate: Numeric
  /** `offerTypes` */
  offerType: number
  offerCurrencyEname?: string
  market?: string
}
type Quantity = Pick<EditorLine, 'amount' | 'beishu'>
export const getRecommendedPrice = (query: PriceQuery & Quantity & { productid: number }) =>
  $http.ask<PriceRange>('offer/getRecommendPrice', query)
/** Each price range has the `index` of the line that it is for. */
export const getRecommendedPrices = (
  query: PriceQuery & { productlist: (Quantity & { product_id?: number; index: number })[] },
) => $http.askList<PriceRange & { index: number }>('offer/getAllRecommendPrice2', query)

/** No data if the customer hasn't ordered the product yet. */
export const getLastDeal = (company_id: number, product_id: number) =>
  $http.ask<{
    price: number
    gmt_create: string
    currencyEname: string
    exchange_rate: number
    beishu: number
  } | null>('offer/getLastDealInfo', { company_id, product_id })

/** A line with the same product in an earlier offer. */
export interface EarlierSale {
  offer_number: string
  /** `offerTypes` */
  type: number
  companyName: string
  amount: number
  unitCname: string
  unitEname: string
  currency: string
  price: number
  rebaterate: number | null
  vatrate: number | null
  gmt_create: string
}
export const getSalesHistory = (product_id: number) =>
  $http.getList<EarlierSale>('offer/getProductHistroyPirce' + queryText({ product_id }))

/** Uploads a picture or PDF. Returns lines for the products that the service recognises. */
export async function readPicture(file: File, onProgress: (percent: number) => void, signal: AbortSignal) {
  const form = new FormData()
  form.append('file', file)
  const { ok, data } = await $http.ask<{ productList?: EditorLine[] }>('offer/importByImage', form, {
    signal,
    onUploadProgress: ({ loaded, total }) => total && onProgress((100 * loaded) / total),
  })
  if (!ok) throw new Error('the picture was refused')
  return data?.productList ?? []
}
