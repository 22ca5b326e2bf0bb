import { h, type FunctionalComponent } from 'vue'
import { useRootStore } from '@/foundation'

export const openProduct = (id: number, name: string) =>
  useRootStore().newTabEvent({ name, route: 'productdetail', query: { cmd: 'productdetail', id } })

interface ProductLine {
  product_id?: number
  productCname?: string
  materialCode?: string
}

/**
 * For a table cell: the product's name, which opens the product, with the material code below. `of` is a document's
 * line.
 */
export const ProductName: FunctionalComponent<{ of: ProductLine }> = ({ of: line }) => [
  h(
    'button',
    { type: 'button', class: 'link', onClick: () => openProduct(line.product_id!, line.productCname!) },
    line.productCname,
  ),
  h('div', { class: 'faint' }, line.materialCode),
]
ProductName.props = ['of']
