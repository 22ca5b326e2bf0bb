import { $http, form } from '@/foundation'
import type { Page } from '@/foundation/kit'
import type { ProductFile, ProductGroupNode, ProductQuery, ProductRow } from './products.types'

/** Leaves out cleared fields: they don't filter. */
const withoutCleared = <T extends object>(query: T) =>
  Object.fromEntries(Object.entries(query).filter(([, value]) => value !== undefined && value !== null)) as Partial<T>

/** A page of products. The picture is sent as a file, all other conditions as one text. */
export function getProducts({ imageFile, ...query }: ProductQuery) {
  const body = form({ query: JSON.stringify(withoutCleared(query)), ...(imageFile && { file: imageFile }) })
  return $http.ask<Page<ProductRow>>('product/getProductList2', body)
}

/** The pictures and documents of a product. */
export const getProductFiles = (id: number) =>
  $http.get<{ piclist: ProductFile[]; attachmentlist: ProductFile[] }>(`product/getProductOtherinfo?id=${id}`)

/** The tree of product groups. */
export const getProductGroups = () => $http.getList<ProductGroupNode>('ProductGroup/getTree')

/** The products that the query's customer follows. */
export const getFollowedProducts = (query: ProductQuery) =>
  $http.ask<Page<ProductRow>>(
    'product/getProductList',
    withoutCleared({ ...query, index: 1, size: 999, imageFile: undefined }),
  )
