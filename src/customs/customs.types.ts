/** What the customs data is searched for. Several values are joined by commas; an empty one doesn't filter. */
export interface CustomsSearch {
  dataSource: string
  /** 0 imports, 1 exports, 2 both. */
  datatype: 0 | 1 | 2
  HS_CODE: string
  GOODS_DESC: string
  /** English names from the form, as the rows have them from a drill-down. */
  ORIGIN_COUNTRY_TC: string
  DEST_COUNTRY_TC: string
  CONSIGNEE: string
  SHIPPER: string
  /** First and last day. */
  date: string
  /** "全部", or continents. */
  destState: string
  /** 1: goods and HS code must both match. */
  relationFlag: 0 | 1
  /** 1: buyer and supplier must both match. */
  csRelationFlag: 0 | 1
  /** What must match exactly: 1 goods, 2 buyer, 3 supplier. */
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

/** One trade as customs saw it. Texts may carry the markup of the search's hits. */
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
