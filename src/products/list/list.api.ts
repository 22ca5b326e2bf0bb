import { $http, queryText } from '@/foundation'

/** `ids` are joined by ",". */
export const takeOffShelf = (ids: string) => $http.do<{ msg: string }>('product/deleteProduct' + queryText({ ids }))
/** `ids` are joined by ",". */
export const putOnShelf = (ids: string) => $http.do<{ msg: string }>('product/undeleteProduct' + queryText({ ids }))
/** `ids` are joined by ",". */
export const deleteProducts = (ids: string) => $http.do('product/delProduct' + queryText({ ids }))
/** Sets the sales price or the standard purchase price of products; `ids` are joined by ",". */
export const changePrices = (body: { ids: string; value: string; type: 'purchase' | 'price' }) =>
  $http.post('product/updateProductAttr', body)
/** Answers how many products the supplier has got. */
export const addToSupplier = (id: number, productidlist: number[]) =>
  $http.post<number>('SupplierProduct/adds', { id, productidlist })
