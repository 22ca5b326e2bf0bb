import { useRootStore } from '@/foundation'
import { lazy, lazyDialog, type Counted } from '@/foundation/kit'
import type { OfferKind } from '@/foundation/util'
import type { OfferQuery } from './sales.types'

/** What other areas use of quotations, PIs and orders. */
export type {
  DeliverySource,
  InquiryLineRow,
  OfferCostRow,
  OfferDetail,
  OfferLineDetail,
  OfferNote,
  OfferPart,
  OfferQuery,
  OfferRow,
} from './sales.types'
export { getOfferBom, getOfferBomPurchaseProgress, getOfferNotes, getOffers } from './sales.api'
export { goodsOf } from './editor/newLine'

/**
 * Lets the user choose a quotation, PI or order: `v-model`; emits `pick` and closes. `query` is the host's filter, edited
 * in place; `payer-retry` searches once more without the payer when there is nothing of his; `show-paid` adds what was
 * paid for each.
 */
export const OfferPicker = lazyDialog(() => import('./picker/OfferPicker.vue'))

/**
 * Where the goods of a line came from (`entries`), with ways to their purchase orders; `costs` comes with a purchase whose
 * further costs are asked for.
 */
export const DeliveryDescription = lazy(() => import('./detail/accounting/DeliveryDescription.vue'))
/** Those costs, once for a whole table: open as long as it has a `purchase-id`; emits `closed`. */
export const OtherCostsDialog = lazy(() => import('./detail/accounting/OtherCostsDialog.vue'))

export const openOffer = (id: number, title = '订单详情') =>
  useRootStore().newTabEvent({ name: title, route: 'offerdetail', query: { id } })

const lists = { 1: ['offer', '报价列表'], 2: ['pi', 'PI列表'], 3: ['order', '订单列表'] } as const

/** The list of one type under some conditions; `cmd` opens the first one, or the one with the `id`, beside it. */
export function openOfferList(query: OfferQuery & Counted & { type: OfferKind; cmd?: 'openfirst' | 'openoneoffer' }) {
  const [route, name] = lists[query.type]
  useRootStore().newTabEvent({ name, route, query: { ...query } })
}
