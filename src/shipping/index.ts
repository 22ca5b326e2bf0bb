import { useRootStore } from '@/foundation'
import { lazy, lazyDialog, type Counted } from '@/foundation/kit'
import type { WaybillQuery } from './shipping.types'

/** Shipments, dispatch notes and returns: the parts that other areas use. */
export type { DispatchLineRow, DispatchQuery, WaybillNote, WaybillQuery, WaybillRow } from './shipping.types'
export { getDispatchedLines, getWaybillNotes, getWaybills } from './shipping.api'

/**
 * Picks a shipment. `query`: filter, changed in place. `payer-retry`: without results for the payer, searches again without
 * him. `show-paid`: shows the payments for each shipment.
 */
export const WaybillPicker = lazyDialog(() => import('./picker/WaybillPicker.vue'))

/** 境内货源地: the region of origin with its customs number, such as "(11019)东城区". */
export const SourceRegionSelect = lazy(() => import('./regions/SourceRegionSelect.vue'))

export const openWaybill = (id: number, title = '出运单详情') =>
  useRootStore().newTabEvent({ name: title, route: 'waybilldetail', query: { id } })

/** Opens the shipment list with a filter. */
export const openWaybillList = (query: WaybillQuery & Counted) =>
  useRootStore().newTabEvent({ name: '出运单列表', route: 'waybilllist', query: { ...query } })

/** Opens the returns of a dispatched line. */
export const openReturns = (dispatchProductid: number) =>
  useRootStore().newTabEvent({
    name: '退货单列表',
    route: 'returngoodsproductlist',
    query: { action: 'prefillForm', payload: JSON.stringify({ dispatchProductid }) },
  })

/** Opens the costs that wait for a merchandiser, with the first offer or a given one. */
export const openCostConfirmation = (query: { cmd: 'openfirst' } | { cmd: 'openfreightdetail'; id: number }) =>
  useRootStore().newTabEvent({ name: query.cmd === 'openfirst' ? '确认费用' : '费用确认', route: 'freight', query })
