/** What happens to purchase orders and quotations while other screens show them. */
declare module '@/foundation/app/bus' {
  interface BusEvents {
    /** One was written, changed or deleted. */
    purchaseSaved: { id: number }
    /** A supplier's price for a product; some services don't say whose. */
    quotationSaved: void
  }
}

export {}
