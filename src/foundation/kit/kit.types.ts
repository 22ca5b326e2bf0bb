export interface SortOrder {
  /** The column's `prop`. */
  prop?: string
  /** Empty when it sorts no more. */
  order?: 'ascending' | 'descending'
}

export interface DetailTab {
  key: string
  /** Already translated. */
  label: string
  /** Left out for users without the right, or for records that don't have it. */
  shown?: boolean
  /** Once opened, it stays as it is behind the others. */
  stays?: boolean
}

export interface StoredFile {
  name: string
  /** Empty for a file that was read and not kept. */
  url: string
  size?: number | string | null
}

/** The sums of all documents that a list has found. Amounts are in the base currency. */
export interface DocumentStat {
  /** The number of documents. */
  offerAmount: number
  /** The total of the documents. */
  offerMoney: number
  /** Null, if the user may not see it. */
  offerProfit: number | null
  /** Payment requests for these documents. */
  payMoney: number
  /** The number of different products. */
  offerTypeAmount: number
  /** The quantity of all products. */
  productAmount: number
}

/** Which columns the organisation's exports have; all names are Chinese source texts. */
export interface ExportSet {
  id: number
  ExportCols: string[]
  AllExportCols: string[]
  ProductExportCols: string[]
  ProductAllExportCols: string[]
  /** A document's own columns stand in the row of each of its products. */
  ExportRepeat: 0 | 1
}
/** The chosen columns as they are stored: names joined by ",". */
export interface ChosenColumns extends Pick<ExportSet, 'id' | 'ExportRepeat'> {
  ExportCols: string
  ProductExportCols: string
}
