import { $http, ensureLists, queryText } from '@/foundation'
import type { Numeric } from '@/foundation/util'
import type { Head, OrgCost, PaymentTerm } from '@/settings'
import type { Offer, OfferDetail, OfferNote, OfferRow } from '../sales.types'
import type { EditorCost, EditorLine } from './newLine'

type TypedNumbers = 'exchange_rate' | 'effective_day' | 'delivery' | 'payday' | 'commission'
/**
 * The head of an offer that is being written. A stored one comes back with its figures and its `approve_state`, which only the
 * service may change.
 */
export type OfferForm = Partial<Omit<OfferRow, TypedNumbers>> & Partial<Record<TypedNumbers, Numeric>>

/** What the editor offers for choice. */
export interface OfferStart {
  /** `balance` is what quotations and PIs add to the rate. */
  currencylist: { ename: string; exchangeRate: number; balance: number }[]
  paymentList: PaymentTerm[]
  head: { list: Head[]; lastHeadid: number }
  approveUser: { approveUserList: { id: number; cname: string }[]; approveUserid: number }
  feiyonglist: OrgCost[]
}
export const getOfferStart = () => $http.get<OfferStart>('offer/beforeAddInit')

export const getStoredOffer = (id: number) =>
  ensureLists(
    $http.get<OfferDetail>('offer/getOfferDetailbyid' + queryText({ withunit: 1, withimglist: 1, id })),
    'productlist',
    'costlist',
  )

/** The content of a stored offer for a new one. */
export const copyOffer = (id: number) =>
  ensureLists(
    $http.ask<{ offer: Partial<Offer>; productlist: EditorLine[]; costlist: EditorCost[] }>('offer/importOffer', {
      id,
    }),
    'productlist',
    'costlist',
  )

export interface OfferSave {
  offer: OfferForm
  productlist: EditorLine[]
  costlist: EditorCost[]
  approveUserid?: number
  approvedesc: string
  isDraft: boolean
  /** Of a new offer only. */
  commentlist?: OfferNote[]
}
/**
 * Answers a new offer with `{code id}`, others with the code alone. It says what happened, unlike `offerStates`: "0" stored as a
 * draft, "1" waits for the merchandiser's costs, "2" the user confirms the costs himself, "4" approved by the company's rules,
 * "5" or "7" by the user's own right, "6" waits for the approver, "8" changed without a new approval.
 */
export const saveOffer = (content: OfferSave) =>
  $http.post<string | { code: string; id: number }>('offer/save', content)

export interface OfferContact {
  id: number
  name: string
  phone: string
  email: string
}
export const getContacts = (company_id: number) =>
  $http.getList<OfferContact>('company/getContact' + queryText({ company_id }))

/** Places that earlier offers name. */
export const getPorts = (type: 'start' | 'end') => $http.getList<string>('offer/offerPortHistroy' + queryText({ type }))

interface PriceRange {
  price_low: number
  price_high: number
}
interface Asked {
  offerExchangeRate: Numeric
  /** `offerTypes` */
  offerType: number
  offerCurrencyEname?: string
  market?: string
}
type Counted = Pick<EditorLine, 'amount' | 'beishu'>
export const getRecommendedPrice = (asked: Asked & Counted & { productid: number }) =>
  $http.ask<PriceRange>('offer/getRecommendPrice', asked)
/** Each answer has the `index` that its line was sent with. */
export const getRecommendedPrices = (
  asked: Asked & { productlist: (Counted & { product_id?: number; index: number })[] },
) => $http.askList<PriceRange & { index: number }>('offer/getAllRecommendPrice2', asked)

export const getLastDeal = (company_id: number, product_id: number) =>
  $http.ask<{
    price: number
    gmt_create: string
    currencyEname: string
    exchange_rate: number
    beishu: number
  } | null>('offer/getLastDealInfo', { company_id, product_id })

/** An earlier line with the same product. */
export interface SoldBefore {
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
  $http.getList<SoldBefore>('offer/getProductHistroyPirce' + queryText({ product_id }))

/** The lines that the service recognises in a picture or PDF. */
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
