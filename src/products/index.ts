import { useRootStore } from '@/foundation'
import { lazy, lazyDialog } from '@/foundation/kit'

export type {
  LineProduct,
  ProductFile,
  ProductQuery,
  ProductRow,
  ProductRow as PickedProduct,
  StockBatchRow,
  StockMoveRow,
} from './products.types'
export { getProductFiles, getProducts } from './products.api'

/**
 * "选择产品": `v-model`, `query` with the conditions that the list starts with; emits `pick` with the product. It stays
 * open, so that several can be chosen; chosen lines turn grey.
 */
export const ProductPicker = lazyDialog(() => import('./picker/ProductPicker.vue'))

/** "新增产品": `v-model`; the editor for new products, one after the other. */
export const NewProductDialog = lazyDialog(() => import('./editor/NewProductDialog.vue'))

/** A product group by its id: `v-model`; the branch of the group `without` isn't on offer. */
export const ProductGroupSelect = lazy(() => import('./picker/ProductGroupSelect.vue'))

export { openProduct, ProductName } from './openProduct'

export const openStockLog = (batchId: number) =>
  useRootStore().newTabEvent({
    name: '出入库记录',
    route: 'inoutlist',
    query: { from: 'productstock', cmd: 'getinoutlist', batchid: batchId },
  })
