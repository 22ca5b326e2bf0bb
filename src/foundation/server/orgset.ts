import { queryText } from '../util/objects'
import { $http } from './http'

/** 1: on. */
type Switch = 0 | 1
/** An emptied field is stored as an empty text. */
type Figure = number | ''

/**
 * The organisation's rules. On and off are stored in several ways: the checkboxes compare with exactly these values, although
 * `updateOrgset` has them as texts in its address.
 */
export interface Orgset {
  /** 1: only sales managers may change a customer's level. */
  companyLevelNoedit: Switch
  /** A contact must have one of these: names such as "邮箱" or "手机", joined by ",". Empty: no rule. */
  contactRequiredFields: string
  /** The pattern of quotation numbers, with variables in braces: {公司简称}, {年}, {月}, {日}, {目的国简称}, {人员简称} and {序号}. */
  offer1CustomCode: string
  /** The same for PIs. */
  offer2CustomCode: string
  /** The same for orders. */
  offer3CustomCode: string
  /** The same for shipments. */
  waybillCustomCode: string
  /** "1": shipments are numbered after their order instead. */
  waybillCustomCode2: '1' | '0'
  /** The same for purchase orders, with {供应商简称} in place of {目的国简称}. */
  purchaseCustomCode: string
  /** "yes": purchase orders are numbered after their sales order instead. */
  purchaseCustomCode2: 'yes' | 'no'
  /** 1: quotations and PIs up to `orderMoneyLimit` need no approver. */
  offerAutoApprove: Switch
  /** 1: orders up to `orderMoneyLimit` need no approver. */
  orderAutoApprove: Switch
  /** True: an approved order stays approved when it is changed. */
  autoReviewWhenEditOffer: boolean
  /** Days for which the prices of an approved quotation need no new approval. */
  orderValidday: Figure
  /** The largest total that can be approved without an approver, in the base currency. */
  orderMoneyLimit: Figure
  /** Orders up to this total need no approver, in the base currency. */
  offerExemptionLimit: Figure
  /** 1: the merchandiser needn't confirm the costs of quotations. */
  offerNoneedFreight: Switch
  /** The same for PIs. */
  piNoneedFreight: Switch
  /** The same for orders. */
  orderNoneedFreight: Switch
  /** Decimal places of recommended prices, 0 to 4. */
  commendPricePlace: Figure
  /** True: orders on credit beyond the customer's credit limit need an approver. */
  enableCustomerCredit: boolean
  /** 1: the goods of an order without credit can only be shipped once it has a receipt. */
  checkPayment: Switch
  /** The code of the base currency, such as "EUR". */
  basicCurrency: string
  /** Which of the bank's rates counts. */
  benchmarkRate: '现汇买入价' | '现钞买入价'
  /** Receipts are claimed for orders ("o"), for shipments ("w"), or for each by itself ("oaw"). */
  reveiveTarget: 'oaw' | 'o' | 'w'
  /** Days after which an overdue payment gives its order or shipment the label 收款异常; 0: never. */
  orderReveiveOverdue: Figure
  /** So many days before the payment for a shipment falls due, its salesperson is reminded. */
  paymentRemindDay: Figure
  /** True: somebody is appointed for each inspection of goods. */
  inspectorManager: boolean
  /** 1: only the main account sees the settings in the menu. */
  menuhide: Switch
  /** The domains of the organisation's websites, separated by commas. */
  domain: string
  /** 1: people only see the product groups of their department. */
  productGroupDepControl: Switch
  /** So many letters may be sent to one domain within three days, 5 to 15. */
  devletterMaxSend: Figure
}

/** The rules that are being stored. Reading waits for them, so that the answer contains them. */
let writes: Promise<unknown> = Promise.resolve()

/** The organisation's rules, such as its base currency. */
export const getOrgset = () => writes.then(() => $http.get<Orgset>('setting/getOrgset'))

/** Stores one rule; the answer has all rules. */
export function updateOrgset<Key extends keyof Orgset>(key: Key, value: Orgset[Key]) {
  const write = $http.do<Orgset>('setting/updateOrgset' + queryText({ key, value }))
  writes = Promise.allSettled([writes, write])
  return write
}

/** A user's own settings. */
export interface Userset {
  /** 1: only customers' contacts become WhatsApp partners. */
  wasync: Switch
  /** How many of the addresses found on a website are saved. */
  defaultSaveEmailCount: number
  /** How many stars these addresses need at least. */
  defaultSaveEmailLevel: number
}

export const updateUserset = <Key extends keyof Userset>(key: Key, value: Userset[Key]) =>
  $http.do('setting/updateUserset' + queryText({ key, value }))
