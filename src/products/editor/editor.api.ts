import { $http, queryText } from '@/foundation'
import type {
  BomLine,
  CustomFieldValue,
  KitFigures,
  ProductDetail,
  ProductDiscount,
  ProductRow,
  ProductUnit,
} from '../products.types'
import type { offShelf, onShelf } from './productForm'

// A type, because the tree select doesn't accept an interface as its option.
export type Place = { label: string; children?: Place[] }

export interface EditorLists {
  unitlist: { id: number; cname: string; ename: string }[]
  currencylist: { id: number; ename: string }[]
  /** Provinces with their cities. */
  areaCascader: Place[]
}
/** The options of the product form. */
export const getEditorLists = () => $http.get<EditorLists>('product/beforeAddInit')

/** A product with the parts of its detail that `include` names, joined by ",". */
export const getProduct = <Part extends keyof ProductDetail>(id: number, include: string) =>
  $http.get<Pick<ProductDetail, Part>>(`product/${id}/detail` + queryText({ include }))

type SaveAnswer =
  | {
      /** 1: stored; 2: there is another product of the same name, model, specification and market. */
      code: 1
      product: ProductRow
    }
  | { code: 2 }
/** Stores a product. */
export const saveProduct = (body: ReturnType<typeof onShelf>) => $http.post<SaveAnswer>('product/save', body)
/** Stores a product that isn't on sale any more. */
export const saveOffShelf = (body: ReturnType<typeof offShelf>) => $http.post<SaveAnswer>('product/addProduct2', body)

export const addUnit = (unit: ProductUnit) => $http.post<ProductUnit>('product/addProductUnit', unit)
export const deleteUnit = (id: number) => $http.do(`product/delProductUnit?id=${id}`)
export const addDiscount = (row: ProductDiscount) => $http.post<ProductDiscount>('product/addDiscount', row)
export const deleteDiscount = (id: number) => $http.do(`product/removeDiscount?id=${id}`)

export const getGroupFields = (group_id: number) =>
  $http.getList<CustomFieldValue>(`product/getGroupCustomFieldList?group_id=${group_id}`)
export const getProductFields = (product: ProductRow) =>
  $http.askList<CustomFieldValue>('product/getProductCustomFieldList', product)
export const saveFieldValue = (field: CustomFieldValue) => $http.post('productGroup/updateCustomFiledValue', field)

/** Rates as texts, such as "13%". */
interface TariffEntry {
  zengzhi: string | null
  chukoutuishui: string | null
  chukouzanding: string | null
}
export const getTariffEntry = (hs: string) => $http.get<TariffEntry | null>('tool/gethscode' + queryText({ hs }))

/** `code` 1: stored. */
export const saveParts = (product_id: number, bomlist: Omit<BomLine, 'product_id'>[]) =>
  $http.post<{ code: number; is_combo: 0 | 1 }>('product/saveBom', { product_id, bomlist })
export const getKitFigures = (children: { product_id: number; quantity: number }[]) =>
  $http.ask<KitFigures>('product/calculateCombination', { children })
