import type { TradeRecord } from '../../src/customs/customs.types'
import { collection, type Row } from '../records'

/** One line of the customs data, in the fields of its source. */
export interface StoredTrade extends TradeRecord, Row {
  QUANTITY: number | ''
  WEIGHT: number | ''
  VALUE: number | ''
  TRANSPORT: string
  LOADING_PORT: string
  DISCHARGE_PORT: string
}

/** Fills several fields of the search form in one step. */
export interface StoredTag extends Row {
  user_id: number
  tagName: string
  description: string
  hscode: string
  dest: string
  original: string
  createTime: string
  exclude: boolean
  excludeHS: string
  excludeGoods: string
  excludePurchase: string
  excludeProvider: string
}

/** A company that a user's searches no longer show. */
export interface BlacklistItem extends Row {
  user_id: number
  content: string
  createTime: string
  remark: string
}

export const trades = collection<StoredTrade>('tradeRecords')
export const productTags = collection<StoredTag>('customsTags')
export const blacklist = collection<BlacklistItem>('customsBlacklist')
