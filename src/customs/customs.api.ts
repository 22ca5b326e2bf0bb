import { $http, $tmMessage, queryText, type Reply } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'
import { getTodayShortString, minusYearFromNow } from '@/foundation/util'
import type {
  Area,
  BlacklistItem,
  CountryCompany,
  CountryRow,
  CustomsSearch,
  DataSource,
  FoundCompany,
  MonthRow,
  NewTag,
  Party,
  ProductTag,
  SearchLogEntry,
  SearchStatistic,
  SearchSummary,
  Subscription,
  TradeRecord,
  TradingCompany,
} from './customs.types'

export interface SearchQuery extends PageQuery {
  /** The sorted field: one of the rows that the search answers. */
  sort: string
  order: 'asc' | 'desc'
}

type Refusable<T> = { data?: T | null; msg?: string } | null

/** Searches answer without the usual envelope; if `data` is missing, `msg` has the reason. */
async function askSearch<T>(action: string, body: object, quiet = false): Promise<Reply<T>> {
  const reply = await $http.ask<Refusable<T>>(action, body)
  if (!reply.ok) return reply
  const { data, msg: text = '' } = reply.data ?? {}
  if (data) return { kind: 'data', ok: true, data }
  if (text && !quiet) $tmMessage(text, 'warning')
  return { kind: 'warned', ok: false, text }
}

/** Makes the function that reads one page of a search's rows, without those that `shown` rejects. */
const pages =
  <Row>(action: string, shown: (row: Row) => boolean = () => true) =>
  async (search: Partial<CustomsSearch>, { index, size, sort, order }: SearchQuery): Promise<Reply<Page<Row>>> => {
    const body = { ...search, sort, order, pageNo: index, pageSize: size }
    const reply = await askSearch<{ param: Row[] | null; totalRow: number }>(action, body)
    if (!reply.ok) return reply
    const { param: list, totalRow: total = 0 } = reply.data ?? {}
    return { kind: 'data', ok: true, data: { list: (list ?? []).filter(shown), total } }
  }

export type PageOf<Row> = ReturnType<typeof pages<Row>>

/** Shows no refusal: the open tab searches at the same time and shows it already. */
export const getSummary = (search: CustomsSearch) =>
  askSearch<SearchSummary>('LocalCustoms/searchDataResult', search, true)
export const getCountries = pages<CountryRow>('LocalCustoms/getCountryAnalysis')
export const getMonths = pages<MonthRow>('LocalCustoms/getMarketTrend')
export const getTrades = pages<TradeRecord>('LocalCustoms/searchData')
/** For trades opened from a customer or a message, which need no search permission. */
export const getTradesFreely = pages<TradeRecord>('LocalCustoms/searchDataWithoutPermission')

const isShown = ({ inBlackList }: TradingCompany) => !inBlackList

/** The buyers, or the suppliers, that a search finds. */
export const getCompanies: Record<Party, PageOf<TradingCompany>> = {
  CONSIGNEE: pages<TradingCompany>('LocalCustoms/getPurchase', isShown),
  SHIPPER: pages<TradingCompany>('LocalCustoms/getProvider', isShown),
}
export const getCountryCompanies: Record<Party, PageOf<CountryCompany>> = {
  CONSIGNEE: pages<CountryCompany>('LocalCustoms/getPurchaseList'),
  SHIPPER: pages<CountryCompany>('LocalCustoms/getProviderList'),
}

/** The answer's key is the name as it was sent. */
export const getCompanyState = (name: string) =>
  $http.ask<Record<string, Pick<FoundCompany, 'digged' | 'unfamiliar'>>>('LocalCustoms/getStrangeCustomer', [name])

export const getSearchInit = () =>
  $http.get<{ tagList: ProductTag[]; countries: DataSource[][] | Record<string, DataSource[]>; areas: Area[] }>(
    'LocalCustoms/getSearchInit',
  )
export const getTags = () => $http.getList<ProductTag>('LocalCustoms/getTagList')
export const filterTags = (keyword: string) =>
  $http.getList<ProductTag>('LocalCustoms/filterTags' + queryText({ keyword }))
export const addTag = (tag: NewTag) => $http.post('LocalCustoms/newTag', { id: 0, ...tag, exclude: true })
export const deleteTag = (Id: number) => $http.do('LocalCustoms/deleteTag' + queryText({ Id }))

export const getBlacklist = (index: number) =>
  $http.getList<BlacklistItem>('LocalCustomsExtra/getBlackList' + queryText({ index }))
export const addToBlacklist = (companyName: string) =>
  $http.do('LocalCustomsExtra/appendToBlackList' + queryText({ companyName }))
export const removeFromBlacklist = (itemId: number) =>
  $http.do('LocalCustomsExtra/deleteBlackList' + queryText({ itemId }))

/** The search for a buyer's trades in the past year. */
const pastYear = (CONSIGNEE: string): Partial<CustomsSearch> => ({
  dataSource: '全球',
  datatype: 2,
  CONSIGNEE,
  date: `${minusYearFromNow(1)},${getTodayShortString()}`,
  destState: '全部',
})
export interface Purchaser extends TradingCompany {
  CONSIGNEE_KEYWORD: string
  /** The id of the subscription to the company's trades: -1 for none, missing until it has been read. */
  subscribe?: number
}
const purchasers = pages<Purchaser>('LocalCustoms/getPurchaseWithOutPermission')
export const getPurchasers = (name: string, query: SearchQuery) => purchasers(pastYear(name), query)
export const getPurchases = (name: string, query: SearchQuery) =>
  getTradesFreely({ ...pastYear(name), isInputPrecise: 2 } as Partial<CustomsSearch>, query)

/** The ids of subscriptions by purchaser, -1 for none. */
export const checkSubscribe = (names: string[]) =>
  $http.ask<Record<string, number>>('LocalCustoms/checkSubscribe', names)
export const subscribe = (companyName: string, originalName: string) =>
  $http.do<number>('LocalCustoms/subscribeNewRecord' + queryText({ companyName, originalName }))
export const cancelSubscribe = (subId: number) => $http.do('LocalCustoms/cancelSubscribe' + queryText({ subId }))
export const getSubscriptions = () => $http.getList<Subscription>('LocalCustoms/getSubscribeList')
/** The period of the new trades that a message reports. */
export const getExecution = (id: number) =>
  $http.get<{ requestStartTime: string; requestEmdTime: string }>('LocalCustoms/getExecution' + queryText({ id }))

export interface TradeDetail {
  groups: { label: string; children?: { label: string; field: string }[] }[]
  values: Record<string, unknown>
}
export async function getTradeDetail({ id, EXP_IMP: type, SOURCE: source }: TradeRecord): Promise<Reply<TradeDetail>> {
  const query = queryText({ id, type, source })
  const [groups, values] = await Promise.all([
    $http.get<{ data: TradeDetail['groups'] }>('LocalCustoms/getTargetField' + query),
    $http.get<{ data: TradeDetail['values'] }>('LocalCustoms/getTradeDetail' + query),
  ])
  if (!groups.ok) return groups
  if (!values.ok) return values
  return { kind: 'data', ok: true, data: { groups: groups.data?.data ?? [], values: values.data?.data ?? {} } }
}
/** undefined if there is no translation. */
export async function translateGoods(text: string): Promise<string | undefined> {
  const { data } = await $http.ask<{ success: boolean; content?: { translations?: { text: string }[] }[] }>(
    'LocalCustoms/translate',
    { text },
  )
  return data?.success ? data.content?.[0]?.translations?.[0]?.text : undefined
}

export interface Period {
  start?: string
  end?: string
}
export const getSearchStatistics = (period: Period) =>
  $http.getList<SearchStatistic>('LocalCustoms/getSearchStatic' + queryText(period))
/** `requestUser` -1: all users. */
export const getSearchLog = (query: Period & { requestUser: number; pageNo: number; pageSize: number }) =>
  $http.get<{ result: SearchLogEntry[]; total: number }>('LocalCustoms/getSearchRecord' + queryText(query))
