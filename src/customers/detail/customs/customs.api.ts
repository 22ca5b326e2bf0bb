/*
 * Searches customs data for purchasers and trade records, and manages subscriptions and the
 * further trade names of a customer. Both searches run through `search`, which turns an answer
 * without the envelope into the same `Reply` that the other calls give. A record found this way is
 * the input of `getTradeDetail`, which joins two answers into one. The module keeps no state, so a
 * caller has to load its lists again after a change.
 */
import { $http, $tmMessage, queryText, type Reply } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'
import { getTodayShortString, minusYearFromNow } from '@/foundation/util'

/** Who bought under a name. Texts may carry the markup of the search's hits. */
export interface Purchaser {
  CONSIGNEE_KEYWORD: string
  DEST_COUNTRY_TC_KEYWORD: string
  cnt: number
  amount: number
  /** The subscription to its records, -1 without one; missing until it is known. */
  subscribe?: number
}

/**
 * `id`, `EXP_IMP` and `SOURCE` together select a record's detail, so a row must keep all three.
 * Quantity, weight and value can be text or missing; convert them before calculating.
 */
export interface TradeRecord {
  id: number | string
  DATE: string
  GOODS_DESC: string
  HS_CODE: string
  CONSIGNEE: string
  DEST_COUNTRY_TC_KEYWORD: string
  SHIPPER: string
  ORIGIN_COUNTRY_TC_KEYWORD: string
  QUANTITY?: number | string
  QUANTITY_UNIT: string
  WEIGHT?: number | string
  WEIGHT_UNIT: string
  VALUE?: number | string
  VALUE_UNIT: string
  SOURCE: string
  EXP_IMP: string
}

/**
 * `name` is sent as `CONSIGNEE`, and the inherited `index` and `size` as `pageNo` and `pageSize`.
 */
export interface TradeQuery extends PageQuery {
  name: string
  sort: string
  order: 'asc' | 'desc'
}

/** Searches the trade of the past year. These actions answer without the envelope; `msg` says why there is nothing. */
async function search<Row>(action: string, query: TradeQuery, more?: object): Promise<Reply<Page<Row>>> {
  const reply = await $http.post<{ data?: { param: Row[]; totalRow: number }; msg?: string } | null>(action, {
    dataSource: '全球',
    datatype: 2,
    CONSIGNEE: query.name,
    date: `${minusYearFromNow(1)},${getTodayShortString()}`,
    destState: '全部',
    sort: query.sort,
    order: query.order,
    pageNo: query.index,
    pageSize: query.size,
    ...more,
  })
  if (!reply.ok) return reply
  // An answer of null is treated like an empty object: there is no message to show, and the caller
  // gets a `warned` reply with an empty text.
  const { data, msg: text = '' } = reply.data ?? {}
  // Data wins over a message that comes with it. An empty `param` is still a success, with an
  // empty list.
  if (data) return { kind: 'data', ok: true, data: { list: data.param, total: data.totalRow } }
  if (text) $tmMessage(text, 'warning')
  return { kind: 'warned', ok: false, text }
}

export const getPurchasers = (query: TradeQuery) =>
  search<Purchaser>('LocalCustoms/getPurchaseWithOutPermission', query)
export const getTradeRecords = (query: TradeQuery) =>
  search<TradeRecord>('LocalCustoms/searchDataWithoutPermission', query, { isInputPrecise: 2 })

/** Purchaser → subscription, -1 for none. */
export const checkSubscribe = (names: string[]) =>
  $http.post<Record<string, number>>('LocalCustoms/checkSubscribe', names)
export const subscribe = (companyName: string, originalName: string) =>
  $http.get<number>('LocalCustoms/subscribeNewRecord' + queryText({ companyName, originalName }))
/**
 * Takes the subscription's number, not the purchaser's name; -1 means that there is nothing to
 * cancel.
 */
export const cancelSubscribe = (subId: number) => $http.get('LocalCustoms/cancelSubscribe' + queryText({ subId }))

export interface TradeDetail {
  groups: { label: string; children?: { label: string; field: string }[] }[]
  values: Record<string, unknown>
}
export async function getTradeDetail({ id, EXP_IMP: type, SOURCE: source }: TradeRecord): Promise<Reply<TradeDetail>> {
  const query = queryText({ id, type, source })
  // Neither request needs the other's answer, so they run at the same time. If both fail, the
  // caller gets the failure of `groups`.
  const [groups, values] = await Promise.all([
    $http.get<{ data: TradeDetail['groups'] }>('LocalCustoms/getTargetField' + query),
    $http.get<{ data: TradeDetail['values'] }>('LocalCustoms/getTradeDetail' + query),
  ])
  if (!groups.ok) return groups
  if (!values.ok) return values
  return { kind: 'data', ok: true, data: { groups: groups.data?.data ?? [], values: values.data?.data ?? {} } }
}

/** A further name under which the customer trades. */
export interface TradeName {
  id: number
  companyName: string
}
export const getTradeNames = (customerId: number) =>
  $http.get<TradeName[]>('LocalCustomsExtra/getSpecificCompanyList' + queryText({ customerId }))
/**
 * The parameters' names become the keys of the request's body, so their capital letters matter:
 * renaming one changes what is sent.
 */
export const addTradeName = (CustomerId: number, CompanyName: string) =>
  $http.post('LocalCustomsExtra/newSpecificCustomer', { CustomerId, CompanyName })
export const deleteTradeName = (id: number) => $http.get(`LocalCustomsExtra/deleteCustomerInterests?id=${id}`)
