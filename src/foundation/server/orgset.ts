import { queryText } from '../util/objects'
import { $http } from './http'

/** 1: on. */
type Switch = 0 | 1
/** An emptied field is stored as an empty text. */
type Figure = number | ''

/** The organisation's rules. On and off are stored in several ways: the checkboxes compare with exactly these values. */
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
  /** The domains of the organisation's websites, separated by commas. */
  domain: string
  productGroupDepControl: Switch
  devletterMaxSend: Figure
}

/** The rules that are being stored. Reading waits for them, so that the answer contains them. */
let writes: Promise<unknown> = Promise.resolve()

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
  /** How many of the addresses found on a website are saved, and how many stars they need at least. */
  defaultSaveEmailCount: number
  defaultSaveEmailLevel: number
}

export const updateUserset = <Key extends keyof Userset>(key: Key, value: Userset[Key]) =>
  $http.do('setting/updateUserset' + queryText({ key, value }))
