import { $http } from '@/foundation'
import type { Page, PageQuery, UploadResult } from '@/foundation/kit'
import type { Bank } from '@/settings'
import type { ClaimRow, ReceiptRow } from '../finance.types'

export interface ReceiptChoices {
  banklist: Bank[]
  /** Payers of earlier receipts. */
  paynamelist: string[]
  currencylist: { ename: string; exchangeRate: number }[]
}

export interface ReceiptQuery extends PageQuery {
  id?: number
  keyword?: string
  offerCode?: string
  waybillCode?: string
  minMoney?: number | null
  maxMoney?: number | null
  /** First and last day. */
  daterange?: string[] | null
  /** Salespeople claim ("sale"), finance registers ("caiwu"). */
  role?: 'sale' | 'caiwu'
  /** The organisation's setting: receipts are claimed for orders ("o"), for shipments ("w"), or for each by itself ("oaw"). */
  reveiveTarget?: string
}

/** A page of received payments. */
export const getReceipts = (query: ReceiptQuery) => $http.ask<Page<ReceiptRow>>('collect/getCollectList2', query)
export const removeReceipt = (id: number) => $http.do(`collect/delCollect?id=${id}`)

/** The options for registering a received payment. */
export const getReceiptChoices = () => $http.get<ReceiptChoices>('collect/beforeAdd')
/** Stores a received payment. */
export const saveReceipt = (newreceive: Partial<ReceiptRow>, filelist: UploadResult[]) =>
  $http.post('collect/addCollect', { newreceive, filelist })

export async function getReceipt(id: number) {
  const reply = await getReceipts({ id, index: 1, size: 1 })
  const receipt = reply.data?.list[0]
  return { ...reply, ok: !!receipt, data: receipt }
}

export type ClaimBook = 'offer' | 'waybill'

export interface ClaimQuery extends PageQuery {
  collectid?: number
  keyword?: string
  daterange?: string[] | null
  state: 'log'
  type: ClaimBook
}

const claimPaths = { offer: 'collect/getOfferReceiveMoneyList', waybill: 'collect/getWaybillReceiveMoneyList' } as const
/** The claims of orders or shipments: on one receipt, or all that fit the conditions. */
export const getClaims = (book: ClaimBook, query: Partial<ClaimQuery>) =>
  $http.ask<Page<ClaimRow>>(claimPaths[book], query)
/** Answers the claim's new time. */
export const moveClaim = (id: number, createTime: string) =>
  $http.post<number>('collect/updateReceiveTime', { id, createTime })

/** A payment that an order still expects, with some fields of the order. */
export interface ExpectedReceipt {
  offer_number: string
  companyName: string
  currencyEname: string
  total_money: number
  receiveMoney: number
  offer_gmt_create: string
  userName: string
  receiving_money: number
  oper_date: string
  remark: string
}

export const getExpectedReceipts = () => $http.getList<ExpectedReceipt>('offer/getPreReceiveList')
