import { h, type FunctionalComponent } from 'vue'
import { useRootStore } from '@/foundation'

export const openProduct = (id: number, name: string) =>
  useRootStore().newTabEvent({ name, route: 'productdetail', query: { cmd: 'productdetail', id } })

interface ProductLine {
  product_id?: number
  productCname?: string
  materialCode?: string
}

/** In a table's cell: the product of a line (`of`), which a click opens, and quietly below it its number. */
export const ProductName: FunctionalComponent<{ of: ProductLine }> = ({ of: line }) => [
  h(
    'button',
    { type: 'button', class: 'link', onClick: () => openProduct(line.product_id!, line.productCname!) },
    line.productCname,
  ),
  h('div', { class: 'faint' }, line.materialCode),
]
ProductName.props = ['of']
