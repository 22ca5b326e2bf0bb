import { useRootStore } from '@/foundation'
import { promised } from '@/foundation/kit'
import type { PurchaseQuery, PurchaseRow, SupplierQuery, SupplierQuotationRow, SupplierRow } from './purchasing.types'

/** What other areas use of purchase orders and suppliers. */
export type {
  PurchaseNote,
  PurchaseQuery,
  PurchaseRow,
  SupplierAccount,
  SupplierQuery,
  SupplierQuotationRow,
  SupplierRow,
} from './purchasing.types'
export { getPurchaseNotes, getPurchases, getSuppliers } from './purchasing.api'

/** Lets the user choose purchase orders and stays open. `query` is the host's filter, edited in place. */
export const PurchasePicker = promised<
  { modelValue: boolean; query?: PurchaseQuery },
  { 'update:modelValue': [open: boolean]; pick: [purchase: PurchaseRow] }
>()

/** A supplier's name with suggestions. Only a choice gives an `id`; a name typed over takes it away. */
export const SupplierInput = promised<
  { modelValue: string; id?: number; query?: SupplierQuery },
  { 'update:modelValue': [name: string]; 'update:id': [id: number]; pick: [supplier: SupplierRow] }
>()

/** "更新报价": a supplier's price for a product. */
export const QuotationDialog = promised<
  { quotation: SupplierQuotationRow },
  { saved: [quotation: SupplierQuotationRow]; closed: [] }
>()

export const openPurchase = (id: number, title = '采购单详情') =>
  useRootStore().newTabEvent({ name: title, route: 'purchasedetail', query: { id } })
