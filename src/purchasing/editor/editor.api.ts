import { $http, queryText, type Orgset } from '@/foundation'
import type { Numeric } from '@/foundation/util'
import type { OrgCost, OrgShipper, PaymentTerm } from '@/settings'
import { getPurchase } from '../purchasing.api'
import type { LastPurchase, PurchaseNote, PurchaseRow, WaitingLine } from '../purchasing.types'
import type { DraftCost, sentLines } from './draftLine'

type TypedNumbers = 'exchangeRate' | 'payday' | 'propay' | 'preQualitytestDateRemind'
/** A purchase order in the editor, without its lines. A stored one also has its figures. */
export type PurchaseForm = Partial<Omit<PurchaseRow, TypedNumbers>> &
  Partial<Record<TypedNumbers, Numeric>> & { productPrice?: number }

/** The lists from which the user chooses in the editor. */
export interface PurchaseStart {
  approveUser: { approveUserList: { id: number; cname: string; approveName: string }[]; approveUserid: number }
  fahuolist: OrgShipper[]
  paymentList: PaymentTerm[]
  currencylist: { ename: string; exchangeRate: number }[]
  feiyonglist: OrgCost[]
  orgset: Orgset
}
/** The options for writing a purchase order, with today's exchange rates. */
export const getPurchaseStart = () => $http.get<PurchaseStart>('purchase/beforeAddInit')

export const getStoredPurchase = (id: number) => getPurchase({ id, withunit: 1 })

export interface PurchaseSave {
  purchase: PurchaseForm
  list: ReturnType<typeof sentLines>
  costlist: DraftCost[]
  approveUserid: number
  /** False: the order is also submitted for approval. */
  isDraft: boolean
  /** Only for new orders. */
  commentlist?: PurchaseNote[]
}
/** Stores a purchase order. */
export const savePurchase = (content: PurchaseSave) => $http.post<{ id: number }>('purchase/save', content)

/** Conditions for lines of sales orders whose goods still have to be bought. */
export interface WaitingQuery {
  offer_number?: string
  companyName?: string
  offerUsername?: string
  productKeyword?: string
  supplierid?: number | ''
  /** Joined by ",". */
  offerProductids?: string
}
export const getWaiting = (query: WaitingQuery) => $http.askList<WaitingLine>('purchase/getWaitPurchaseProduct', query)

export const getLastPurchases = (productIds: number[]) =>
  $http.askList<LastPurchase & { productId: number }>('purchase/getLastPurchaseInfo', { productIds })

/** The newest order to a supplier. */
export const getLastOrder = (supplierid: number) =>
  $http.askList<PurchaseRow>('purchase/getList', { size: 1, supplierid })

/** An earlier purchase of the product. */
export interface BoughtBefore {
  purchaseCode: string
  supplierCompanyName: string
  count: number
  unitCname: string
  unitEname?: string
  /** Standard units in one unit of the purchase. */
  beishu?: number
  currency: string
  price: number
  /** The product's standard price, for a standard unit. */
  purchase: number | null
  purchaseCurrency: string
  vatrate: number | null
  createTime: number
}
export const getPurchaseHistory = (productid: number) =>
  $http.getList<BoughtBefore>('purchase/getHistroyPurchasePrice' + queryText({ productid }))
