import { queryText } from '../util/objects'
import { $http } from './http'

/** 1: on. */
type Switch = 0 | 1
/** An emptied field keeps the empty text. */
type Figure = number | ''

/** The organisation's rules, one record for all. Boxes compare exactly, so every key keeps its own form. */
export interface Orgset {
  companyLevelNoedit: Switch
  /** Names of fields, joined by commas. */
  contactRequiredFields: string
  /** Numbering patterns with variables in braces. */
  offer1CustomCode: string
  offer2CustomCode: string
  offer3CustomCode: string
  waybillCustomCode: string
  waybillCustomCode2: '1' | '0'
  purchaseCustomCode: string
  purchaseCustomCode2: 'yes' | 'no'
  offerAutoApprove: Switch
  orderAutoApprove: Switch
  autoReviewWhenEditOffer: boolean
  /** In days. */
  orderValidday: Figure
  orderMoneyLimit: Figure
  offerExemptionLimit: Figure
  offerNoneedFreight: Switch
  piNoneedFreight: Switch
  orderNoneedFreight: Switch
  /** Decimal places, 0 to 4. */
  commendPricePlace: Figure
  enableCustomerCredit: boolean
  checkPayment: Switch
  basicCurrency: string
  benchmarkRate: '现汇买入价' | '现钞买入价'
  /** Receipts are claimed against orders (o), shipments (w) or both. */
  reveiveTarget: 'oaw' | 'o' | 'w'
  /** In days. */
  orderReveiveOverdue: Figure
  paymentRemindDay: Figure
  inspectorManager: boolean
  menuhide: Switch
  /** Of the organisation's web sites, separated by commas. */
  domain: string
  productGroupDepControl: Switch
  devletterMaxSend: Figure
}

/** Writes on their way; whoever reads meanwhile gets what they have written. */
let writes: Promise<unknown> = Promise.resolve()

export const getOrgset = () => writes.then(() => $http.get<Orgset>('setting/getOrgset'))

/** Writes one rule; the answer is the whole record. */
export function updateOrgset<Key extends keyof Orgset>(key: Key, value: Orgset[Key]) {
  const write = $http.do<Orgset>('setting/updateOrgset' + queryText({ key, value }))
  writes = Promise.allSettled([writes, write])
  return write
}

/** Settings of the user's own. */
export interface Userset {
  /** 1: only customers' contacts become WhatsApp partners. */
  wasync: Switch
  /** What is kept of the addresses that were found on a website: how many, and from how many stars on. */
  defaultSaveEmailCount: number
  defaultSaveEmailLevel: number
}

/** Writes one setting of the user's own, beside the organisation's. */
export const updateUserset = <Key extends keyof Userset>(key: Key, value: Userset[Key]) =>
  $http.do('setting/updateUserset' + queryText({ key, value }))
