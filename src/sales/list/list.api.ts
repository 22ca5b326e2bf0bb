/*
 * Requests for lists of offers: the columns chosen for export, figures for a query, and two
 * changes to many offers at once, whose ids travel as one string, so [5, 7] is sent as "5,7".
 */
import { $http } from '@/foundation'
import type { ChosenColumns, DocumentStat, ExportSet } from '@/foundation/kit'
import type { OfferQuery } from '../sales.types'

export const getExportSet = () => $http.get<ExportSet>('offer/getExportset')
export const saveExportSet = (chosen: ChosenColumns) => $http.post('offer/updateOfferExportSet', chosen)
export const getOfferStat = (query: OfferQuery) => $http.ask<DocumentStat>('offer/statByParam', query)
/** `value`: "yyyy-MM-dd HH:mm:ss" */
export const changeCreationTime = (ids: number[], value: string) =>
  $http.post('offer/updateCreatetime', { ids: ids.join(','), value })
export const transferOffers = (ids: number[], activeuserid: number) =>
  $http.post('offer/transferCreateUsers', { activeuserid, offerids: ids.join(',') })
