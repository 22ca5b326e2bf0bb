/*
 * Describes how the stored answer of each kind of logged search is shown, and reads the rows out
 * of that answer. `kinds` gives the label, title and columns by the log entry's `apiName`, and
 * `readAnswer` turns the entry's JSON text into rows. The two meet in the field names: a column's
 * second element is the key under which a row holds its value.
 */
import { readJson } from '@/foundation/util'
import type { SearchKind } from '../customs.types'

/**
 * The third element can only be `false` or be left out, so a column is marked just when it must
 * not be sortable.
 */
type Column = [label: string, field: string, sortable?: false]

export interface Kind {
  label: string
  /** The title and columns of the dialog with the answer; without them the answer can't be shown. */
  title?: string
  /**
   * Title and columns go together: an entry in `kinds` has both or, like `CUSTOMS_DETAIL`,
   * neither.
   */
  columns?: Column[]
}

/** The requests that the log knows, with the columns of their stored answers. */
export const kinds: Record<SearchKind, Kind> = {
  DATA_DETAIL: {
    label: '数据列表',
    title: '数据列表',
    columns: [
      ['交易日期', 'DATE'],
      ['商品描述', 'GOODS_DESC'],
      ['采购商', 'CONSIGNEE'],
      ['目的国', 'DEST_COUNTRY_TC_KEYWORD'],
      ['供应商', 'SHIPPER'],
      ['原产国', 'ORIGIN_COUNTRY_TC_KEYWORD'],
      ['进出口', 'EXP_IMP'],
      ['hs编码', 'HS_CODE'],
    ],
  },
  CUSTOMS_DETAIL: { label: '交易详情' },
  MARKET_TREND: {
    label: '市场趋势',
    title: '市场趋势',
    columns: [
      ['交易月份', 'DATE'],
      ['交易次数', 'cnt'],
      ['采购商数量', 'consignee'],
      ['供应商数量', 'shipper'],
      ['交易金额', 'amount'],
      ['供应商环比率', 'shipperRate'],
      ['采购商环比率', 'consigneeRate'],
      ['交易金额环比率', 'amountRate'],
    ],
  },
  PURCHASE: {
    label: '采购商分析',
    title: '采购商',
    columns: [
      ['采购商', 'CONSIGNEE_KEYWORD'],
      ['交易次数', 'cnt'],
      ['国家地区', 'DEST_COUNTRY_TC_KEYWORD', false],
      ['交易金额', 'amount'],
    ],
  },
  PURCHASE_LIST: {
    label: '采购商列表',
    title: '采购商',
    columns: [
      ['采购商', 'CONSIGNEE_KEYWORD'],
      ['交易次数', 'cnt'],
      ['贸易国家/地区数量', 'ORIGIN_COUNTRY_TC_KEYWORD', false],
      ['贸易伙伴数量', 'SHIPPER_KEYWORD_NUM', false],
    ],
  },
  PROVIDER: {
    label: '供应商分析',
    title: '供应商',
    columns: [
      ['供应商', 'SHIPPER_KEYWORD'],
      ['交易次数', 'cnt'],
      ['原产国', 'ORIGIN_COUNTRY_TC_KEYWORD', false],
      ['交易金额', 'amount'],
    ],
  },
  PROVIDER_LIST: {
    label: '供应商列表',
    title: '供应商',
    columns: [
      ['供应商', 'SHIPPER_KEYWORD'],
      ['交易次数', 'cnt'],
      ['贸易国家/地区数量', 'DEST_COUNTRY_TC_KEYWORD', false],
      ['贸易伙伴数量', 'CONSIGNEE_KEYWORD_NUM', false],
    ],
  },
  COUNTRY_ANALYSIS: {
    label: '国家/地区分析',
    title: '国家/地区分析',
    columns: [
      ['国家地区', 'group', false],
      ['交易次数', 'cnt'],
      ['采购商数量', 'consignee'],
      ['供应商数量', 'shipper'],
    ],
  },
}

/**
 * Rows of all kinds share this loose type, so the compiler doesn't notice a column whose field no
 * row has.
 */
export type AnswerRow = Record<string, string | number | null>

/** The rows of a stored answer, or undefined if it can't be read. */
export function readAnswer(content: string): AnswerRow[] | undefined {
  // The stored text still has the wrapping of a search's reply, with the rows in `data.param`. A
  // refused search with `data: null` ends here as undefined instead of throwing.
  const rows = readJson<{ data?: { param?: unknown } }>(content)?.data?.param
  // An empty list stays an empty list, so a search that found nothing differs from an answer
  // without rows.
  return Array.isArray(rows) ? rows : undefined
}
