import { $http, queryText } from '@/foundation'

/**
 * A month's figures. Each also has last year's figure (name + "2") and the growth as a fraction ("r" + name): null before the month
 * is over, and without a figure last year.
 */
export type MonthRow = { month: number | string } & Record<string, number | string | null>

/**
 * The orders of each month: `offerCount`, their amount `offerMoney` and the receipts `offerReceiveMoney`, in the base
 * currency.
 */
export const getOrderMonths = (id: number, year: number) =>
  $http.getList<MonthRow>('company/getSaleDatabyYear' + queryText({ id, year }))
/**
 * The accounted shipments of each month: `waybillCount`, and in the base currency their amount `waybillMoney`, the
 * receipts `waybillReceiveMoney` and the profit `lirun`.
 */
export const getShipmentMonths = (id: number, year: number) =>
  $http.getList<MonthRow>('company/getLirunDatabyYear' + queryText({ id, year }))

/** Twelve amounts for each line of the chart. */
export type MonthlyAmounts = Record<string, number[]>
/** The amounts shipped in the twelve months of each year, by the year: `{"2026": [0, 1200, …]}`. */
export const getShipmentAmounts = (companyid: number) =>
  $http.get<MonthlyAmounts>('report/getWaybillMonthStat' + queryText({ companyid }))

export interface FollowedProduct {
  id: number
  productid: number
  cname: string
  productCode: string
  customerProductCode: string
  model_number: string
  standard: string
  /** The quantity in orders of the last 24 months. */
  productcount: number
  /** The number of orders in the last 24 months. */
  ordercount: number
  /** The amount of these orders, in the base currency. */
  allmoney: number
  /** The average price in these orders, in the base currency. */
  price: number
  createTime: number
}
export const getProducts = (id: number) => $http.getList<FollowedProduct>(`company/getCompanyProducts?id=${id}`)
export const addProduct = (id: number, productid: number) => $http.post('company/addCompanyProduct', { id, productid })
export const deleteProduct = (id: number) => $http.do(`company/delCompanyProduct?id=${id}`)
export const saveProductCode = (row: FollowedProduct) => $http.post('company/updateCustomerProductCode', row)

export interface ProductMonth {
  month: number | string
  /** The quantity in this year. */
  thisCount: number
  /** The quantity in the year before. */
  lastCount: number
  /** The growth, such as "12.5%". */
  rateCount: string
  /** The amounts are in the base currency. */
  thisAmount: number
  lastAmount: number
  rateAmount: string
}
export const getProductMonths = (companyid: number, productid: number, year: number) =>
  $http.getList<ProductMonth>('report/getCompanyProductYearReport' + queryText({ companyid, productid, year }))

/** What the customer still owes for shipments, and what he has paid, in the base currency. */
export const getReceiveStat = (id: number) =>
  $http.get<{ duePay: number; payed: number }>(`company/receiveStat?id=${id}`)

export interface ClaimedReceipt {
  waybillCode: string
  currencyEname: string
  /** The whole receipt; `money` is the part for this shipment. */
  collectMoney: number
  money: number
  collectCode: string
  userName: string
  createTime: number
  remark: string
}
export const getClaimedReceipts = (companyid: number) =>
  $http.askList<ClaimedReceipt>('collect/getWaybillReceiveList', { companyid })

interface Credited {
  id: number
  currencyEname: string
  receiveMoney: number
  /** Days of credit. */
  payday?: number
  paymentCname: string
  paymentEname?: string
  userName: string
}
export interface CreditOrder extends Credited {
  /** `offerTypes` */
  type: number
  offer_number: string
  total_money: number
  gmt_create: string
  /** Days from the order to the delivery. */
  delivery: number
}
export interface CreditWaybill extends Credited {
  waybillCode: string
  totalPrice: number
  createTime: number
  deliveryDate: string
}
export interface CreditLimit {
  id: number
  /** All amounts are in the base currency. */
  creditLimit: number
  /** What the customer owes for orders on credit, which are those with a `payday` above 0. */
  usedCreditLimit: number
  remainingCreditLimit: number
  /** The total of the orders on credit. */
  offerAmount: number
  /** What has been received for the orders on credit. */
  offerReceived: number
  /** The total of the orders on credit of the last twelve months. */
  lastYearPayDayOfferAmount: number
  /** The total of all orders of the last twelve months. */
  lastYearOfferAmount: number
  /** Orders with an overdue payment (label 收款异常). */
  offerPaymentExceptionCount: number
  /** Orders on credit of the last twelve months. */
  offerList: CreditOrder[] | null
  /** Shipments with an overdue payment. */
  waybillList: CreditWaybill[] | null
}
export const getCreditLimit = (id: number) => $http.get<CreditLimit>(`company/getCreditLimit?id=${id}`)
