import { useRootStore } from '@/foundation'
import { lazy, lazyDialog } from '@/foundation/kit'

/** What other areas use of purchase orders and suppliers. */
export type {
  PurchaseLineQuery,
  PurchaseLineRow,
  PurchaseNote,
  PurchaseQuery,
  PurchaseRow,
  SupplierAccount,
  SupplierQuery,
  SupplierQuotationRow,
  SupplierRow,
  WaitingLine,
} from './purchasing.types'
export { getWaiting, type WaitingQuery } from './editor/editor.api'
export { supplierTypes } from './suppliers/supplierTypes'
export { getPurchaseLines, getPurchaseNotes, getPurchases, getSuppliers } from './purchasing.api'

/** Lets the user choose purchase orders: `v-model`; emits `pick` and stays open. `query` is the host's filter, edited in place. */
export const PurchasePicker = lazyDialog(() => import('./picker/PurchasePicker.vue'))

/**
 * A supplier's name with suggestions: `v-model`, `v-model:id`, `query` with further conditions; emits `pick` with the
 * supplier. Only a choice gives an `id`; a name typed over takes it away.
 */
export const SupplierInput = lazy(() => import('./suppliers/SupplierInput.vue'))

/** How much a purchase line (`line`) buys; red where that is more than its sales order was waiting for. */
export const BoughtQuantity = lazy(() => import('./detail/BoughtQuantity.vue'))

/** "更新报价": a supplier's price for a product, `quotation`, out of the list that `read` gives; emits `saved` and `closed`. */
export const QuotationDialog = lazyDialog(() => import('./suppliers/QuotationDialog.vue'))

export const openPurchase = (id: number, title = '采购单详情') =>
  useRootStore().newTabEvent({ name: title, route: 'purchasedetail', query: { id } })
