import { useRootStore } from '@/foundation'
import { lazy, lazyDialog, type Counted } from '@/foundation/kit'
import type { WaybillQuery } from './shipping.types'

/** What other areas use of shipments, dispatch notes and returns. */
export type { DispatchLineRow, DispatchQuery, WaybillNote, WaybillQuery, WaybillRow } from './shipping.types'
export { getDispatchedLines, getWaybillNotes, getWaybills } from './shipping.api'

/**
 * Lets the user choose a shipment and closes. `query` is the host's filter, edited in place; `payer-retry` searches once
 * more without the payer when there is nothing of his; `show-paid` adds what was paid for each.
 */
export const WaybillPicker = lazyDialog(() => import('./picker/WaybillPicker.vue'))

/** 境内货源地: the region that goods come from, as customs number it: "(11019)东城区". */
export const SourceRegionSelect = lazy(() => import('./regions/SourceRegionSelect.vue'))

export const openWaybill = (id: number, title = '出运单详情') =>
  useRootStore().newTabEvent({ name: title, route: 'waybilldetail', query: { id } })

/** The shipment list under some conditions. */
export const openWaybillList = (query: WaybillQuery & Counted) =>
  useRootStore().newTabEvent({ name: '出运单列表', route: 'waybilllist', query: { ...query } })

/** What came back of a dispatched line. */
export const openReturns = (dispatchProductid: number) =>
  useRootStore().newTabEvent({
    name: '退货单列表',
    route: 'returngoodsproductlist',
    query: { action: 'prefillForm', payload: JSON.stringify({ dispatchProductid }) },
  })

/** The costs that wait for a merchandiser, with the first offer open, or the one that is meant. */
export const openCostConfirmation = (query: { cmd: 'openfirst' } | { cmd: 'openfreightdetail'; id: number }) =>
  useRootStore().newTabEvent({ name: query.cmd === 'openfirst' ? '确认费用' : '费用确认', route: 'freight', query })
