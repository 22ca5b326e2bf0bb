import type { BlacklistItem, ProductTag, TradeRecord } from '../../src/customs/customs.types'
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

export const trades = collection<StoredTrade>('tradeRecords')
export const productTags = collection<ProductTag & { user_id: number }>('customsTags')
export const blacklist = collection<BlacklistItem & { user_id: number }>('customsBlacklist')
