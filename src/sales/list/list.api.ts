import { $http } from '@/foundation'
import type { OfferQuery } from '../sales.types'

/** Which columns the organisation's exports have; all names are Chinese source texts. */
export interface OfferExportSet {
  id: number
  ExportCols: string[]
  AllExportCols: string[]
  ProductExportCols: string[]
  ProductAllExportCols: string[]
  /** A document's own columns stand in the row of each of its products. */
  ExportRepeat: 0 | 1
}

export interface OfferStat {
  offerAmount: number
  offerMoney: number
  offerProfit: number
  payMoney: number
  offerTypeAmount: number
  productAmount: number
}

export const getExportSet = () => $http.get<OfferExportSet>('offer/getExportset')
export const saveExportSet = ({ id, ExportCols, ProductExportCols, ExportRepeat }: OfferExportSet) =>
  $http.post('offer/updateOfferExportSet', {
    id,
    ExportCols: ExportCols.join(','),
    ProductExportCols: ProductExportCols.join(','),
    ExportRepeat,
  })
export const getOfferStat = (query: OfferQuery) => $http.post<OfferStat>('offer/statByParam', query)
/** `value`: "yyyy-MM-dd HH:mm:ss" */
export const changeCreationTime = (ids: number[], value: string) =>
  $http.post('offer/updateCreatetime', { ids: ids.join(','), value })
export const transferOffers = (ids: number[], activeuserid: number) =>
  $http.post('offer/transferCreateUsers', { activeuserid, offerids: ids.join(',') })
