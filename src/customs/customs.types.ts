import type { KnownCustomer, UnfamiliarContact } from '@/customers'

/** The conditions of a customs search. Several values are joined by commas; an empty one doesn't filter. */
export interface CustomsSearch {
  dataSource: string
  /** 0 imports, 1 exports, 2 both. */
  datatype: 0 | 1 | 2
  HS_CODE: string
  GOODS_DESC: string
  /** Names of countries: in English if chosen in the form, in Chinese if taken from a row. */
  ORIGIN_COUNTRY_TC: string
  DEST_COUNTRY_TC: string
  CONSIGNEE: string
  SHIPPER: string
  /** First and last day, joined by ",". */
  date: string
  /** "全部", or continents. */
  destState: string
  /** 1: goods and HS code must both match. */
  relationFlag: 0 | 1
  /** 1: buyer and supplier must both match. */
  csRelationFlag: 0 | 1
  /** The fields that must match exactly: 1 goods, 2 buyer, 3 supplier. */
  isInputPreciseList: string
  /** Leaves out forwarders. */
  preciseMatching: boolean
  exclude: Exclusion
}

export interface Exclusion {
  checkExclude: boolean
  goodDesc: string
  purchase: string
  hsCode: string
  provider: string
  dest: string
  original: string
}

/** The buyer or the supplier of a trade, by the field with the name. */
export type Party = 'CONSIGNEE' | 'SHIPPER'

/** One trade in the customs data. In its texts, `<em>` may mark the searched words. */
export interface TradeRecord {
  id: number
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
  /** The lead that the buyer is already. */
  consigneeUnfamiliar?: UnfamiliarContact | null
  /** The customer that the buyer is already. */
  consigneeCompany?: KnownCustomer | null
  /** The lead that the supplier is already. */
  shipperUnfamiliar?: UnfamiliarContact | null
  /** The customer that the supplier is already. */
  shipperCompany?: KnownCustomer | null
}

/** The fields that all lists of found companies have. */
export interface FoundCompany {
  /** The company's name, as buyer or as supplier; the other field is missing. `<em>` may mark the searched words. */
  CONSIGNEE_KEYWORD?: string
  SHIPPER_KEYWORD?: string
  /** The number of its trades. */
  cnt: number
  company?: KnownCustomer | null
  unfamiliar?: UnfamiliarContact | null
  /** 1: its name has been looked for on the web. */
  digged?: 0 | 1
  /** On the user's blacklist: the search doesn't show it. */
  inBlackList?: boolean
  /** The company can't be put on the blacklist. */
  notInBlackList?: boolean
  /** The company is being saved as a lead at this moment. */
  savingUnfamiliar?: boolean
}

/** A buyer, or a supplier, with the sum of its trades. */
export interface TradingCompany extends FoundCompany {
  DEST_COUNTRY_TC_KEYWORD?: string
  ORIGIN_COUNTRY_TC_KEYWORD?: string
  amount: number
}

/** A company of one country, with the number of countries and companies that it trades with. */
export interface CountryCompany extends FoundCompany {
  DEST_COUNTRY_TC_KEYWORD?: number
  ORIGIN_COUNTRY_TC_KEYWORD?: number
  CONSIGNEE_KEYWORD_NUM?: number
  SHIPPER_KEYWORD_NUM?: number
}

interface Counts {
  /** The number of trades. */
  cnt: number
  /** The value of the trades. */
  amount: number
  /** How many buyers. */
  consignee: number
  /** How many suppliers. */
  shipper: number
}

export interface CountryRow extends Counts {
  /** The country. */
  group: string
}

/** A month, with its changes from the one before in percent. */
export interface MonthRow extends Counts {
  DATE: string
  cntRate: number | null
  amountRate: number | null
  consigneeRate: number | null
  shipperRate: number | null
}

export interface SearchSummary {
  /** How many trades. */
  cnt: number
  /** How many countries of destination. */
  destCountryNum: number
  /** How many buyers. */
  consigneeNum: number
  /** How many suppliers. */
  shipperNum: number
}

/** Fills several fields of the search form in one step. */
export interface ProductTag {
  id: number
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

export interface NewTag {
  tagName: string
  hsCode: string
  dest: string
  original: string
  goodDesc: string
  excludeHS: string
  excludeGoodDesc: string
  excludePurchase: string
  excludeProvider: string
}

export interface BlacklistItem extends Pick<FoundCompany, 'company' | 'unfamiliar'> {
  id: number
  content: string
  createTime: string
  remark: string
}

/** A country whose customs the records come from. */
export interface DataSource {
  Continental: string
  CountryCName: string
}

export interface Area {
  id: number
  nameENG: string
  nameCHN: string
}

/** Which search a log entry is about. */
export type SearchKind =
  | 'DATA_DETAIL'
  | 'CUSTOMS_DETAIL'
  | 'MARKET_TREND'
  | 'PURCHASE'
  | 'PURCHASE_LIST'
  | 'PROVIDER'
  | 'PROVIDER_LIST'
  | 'COUNTRY_ANALYSIS'

export interface SearchLogEntry {
  id?: number
  user_name: string
  searchDate: string
  /** 200: it succeeded. */
  searchResultCode: number
  apiName: SearchKind
  /** The answer, as JSON. */
  searchResultContent: string
}

export interface SearchStatistic {
  userid: number
  user_name: string
  /** Successful searches. */
  count: number
  /** The number of records that the searches have found. */
  sum: number
  searchDate: string
}

export interface Subscription {
  id: number
  companyName: string
  subscribleTime: string
  refreshTime: string
  originalName: string
}
