/*
 * Sends the requests of the shipment list: figures for a filter, the columns chosen for export,
 * and changes to several shipments at once, whose ids go out as one string joined by commas.
 */
import { $http } from '@/foundation'
import type { ChosenColumns, DocumentStat, ExportSet } from '@/foundation/kit'
import type { WaybillQuery } from '../shipping.types'

/**
 * The fixed fields stand after the spread query, so they win over fields of the same name in it.
 */
export const getWaybillStat = (query: WaybillQuery) =>
  $http.ask<DocumentStat>('waybill/statByParam', {
    ...query,
    withPreRebate: 0,
    showRebateStatus: '0',
    showTranDate: false,
  })

export const getExportSet = () => $http.get<ExportSet>('waybill/getExportset')
export const saveExportSet = (chosen: ChosenColumns) => $http.post('waybill/updateOfferExportSet', chosen)

/** `value`: "yyyy-MM-dd HH:mm:ss" */
export const changeCreationTime = (ids: number[], value: string) =>
  $http.post('waybill/updateCreatetime', { ids: ids.join(','), value })

/** Changes the creator of shipments, or of their orders. */
export const transferWaybills = (of: 'waybill' | 'order', ids: number[], activeuserid: number) =>
  $http.post(of === 'order' ? 'waybill/transferOfferUsers' : 'waybill/transferCreateUsers', {
    activeuserid,
    targetids: ids.join(','),
  })
