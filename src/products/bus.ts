import type { ProductRow } from './products.types'

/** What happens to products while lists show them. */
declare module '@/foundation/app/bus' {
  interface BusEvents {
    /** One was edited: what is new of it. */
    productSaved: Pick<ProductRow, 'id'> & Partial<ProductRow>
    productAdded: ProductRow
  }
}

export {}
