import type { ProductRow } from './products.types'

/** Open lists follow these events. */
declare module '@/foundation/app/bus' {
  interface BusEvents {
    /** A product was edited: its changed fields. */
    productSaved: Pick<ProductRow, 'id'> & Partial<ProductRow>
    productAdded: ProductRow
  }
}

export {}
