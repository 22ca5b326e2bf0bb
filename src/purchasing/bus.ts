/** Tells open screens of changes to purchase orders and to suppliers' prices. */
declare module '@/foundation/app/bus' {
  interface BusEvents {
    /** A purchase order was added or changed; `id` is 0 if one was deleted. */
    purchaseSaved: { id: number }
    /** A supplier's price for a product was changed. */
    quotationSaved: void
  }
}

export {}
