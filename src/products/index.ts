import { useRootStore } from '@/foundation'
import { promised } from '@/foundation/kit'
import type { ProductQuery, ProductRow } from './products.types'

/** What other areas use of the products. */
export type {
  ProductFile,
  ProductQuery,
  ProductRow,
  ProductRow as PickedProduct,
  StockBatchRow,
} from './products.types'
export { getProductFiles, getProducts } from './products.api'

/** "选择产品": stays open, so that several products can be chosen; chosen lines turn grey. */
export const ProductPicker = promised<
  {
    modelValue: boolean
    /** Conditions that the list starts with. */
    query?: ProductQuery
  },
  { 'update:modelValue': [open: boolean]; pick: [product: ProductRow] }
>()

/** The editor for a new product. */
export const NewProductDialog = promised<{ modelValue: boolean }, { 'update:modelValue': [open: boolean] }>()

/** A product group by its id; the branch of the group `without` isn't on offer. */
export const ProductGroupSelect = promised<
  { modelValue?: number | null; without?: number },
  { 'update:modelValue': [id: number | null] }
>()

export const openProduct = (id: number, name: string) =>
  useRootStore().newTabEvent({ name, route: 'productdetail', query: { cmd: 'productdetail', id } })

/** What went into a stock batch and out of it. */
export const openStockLog = (batchId: number) =>
  useRootStore().newTabEvent({
    name: '出入库记录',
    route: 'inoutlist',
    query: { from: 'productstock', cmd: 'getinoutlist', batchid: batchId },
  })
