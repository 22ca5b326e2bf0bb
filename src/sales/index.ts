import { useRootStore } from '@/foundation'
import { lazy, lazyDialog, type Counted } from '@/foundation/kit'
import type { OfferKind } from '@/foundation/util'
import type { OfferQuery } from './sales.types'

/** Quotations, PIs and orders, for other areas. */
export type {
  DeliverySource,
  InquiryLineRow,
  OfferCostRow,
  OfferDetail,
  OfferLineDetail,
  OfferNote,
  OfferQuery,
  OfferRow,
} from './sales.types'
export { getOfferBom, getOfferBomPurchaseProgress, getOfferNotes, getOffers } from './sales.api'
export { goodsOf } from './editor/newLine'

/**
 * Lets the user choose a quotation, PI or order: `v-model`; emits `pick` and closes. `query`: the search conditions,
 * which the picker's filter changes in place. `payer-retry`: if no document matches the payer, searches again without
 * the payer. `show-paid`: adds a column with the payments for each document.
 */
export const OfferPicker = lazyDialog(() => import('./picker/OfferPicker.vue'))

/**
 * Lists the purchase orders and stock batches that the goods of a line came from (`entries`). Emits `costs` with the id
 * of a purchase order when its further costs are clicked.
 */
export const DeliveryDescription = lazy(() => import('./detail/accounting/DeliveryDescription.vue'))
/**
 * Shows these further costs. One dialog serves a whole table: it is open while it has a `purchase-id`; emits `closed`.
 */
export const OtherCostsDialog = lazy(() => import('./detail/accounting/OtherCostsDialog.vue'))

export const openOffer = (id: number, title = '订单详情') =>
  useRootStore().newTabEvent({ name: title, route: 'offerdetail', query: { id } })

const lists = { 1: ['offer', '报价列表'], 2: ['pi', 'PI列表'], 3: ['order', '订单列表'] } as const

/**
 * Opens a list with these conditions. `cmd` also opens the details of its first record, or of the one with the `id`.
 */
export function openOfferList(query: OfferQuery & Counted & { type: OfferKind; cmd?: 'openfirst' | 'openoneoffer' }) {
  const [route, name] = lists[query.type]
  useRootStore().newTabEvent({ name, route, query: { ...query } })
}
