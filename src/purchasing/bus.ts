import type { SupplierQuotationRow } from './purchasing.types'

/** What happens to purchase orders and quotations while other screens show them. */
declare module '@/foundation/app/bus' {
  interface BusEvents {
    /** One was written, or written anew. */
    purchaseSaved: { id: number }
    /** A supplier's price for a product. */
    quotationSaved: SupplierQuotationRow
  }
}

export {}
