import type { BomRow, ProductRow } from '../products.types'

export function partOf(product: ProductRow, sort: number): BomRow {
  const { id, cname, ename, productCode, model_number, standard, groupName, unitCname, unitEname } = product
  const { purchase, purchaseCurrency, purchaseVisible } = product
  return {
    product_id: 0,
    child_product_id: id,
    quantity: 1,
    sort,
    cname,
    ename,
    productCode,
    model_number,
    standard,
    groupName,
    unitCname,
    unitEname,
    purchase,
    purchaseCurrency,
    purchaseVisible,
  }
}

/** Why these rows can't be a kit's parts. */
export function partsFault(rows: Pick<BomRow, 'child_product_id' | 'quantity'>[], productid = 0): string | undefined {
  const ids = rows.map(({ child_product_id }) => child_product_id)
  if (rows.length < 2) return '组装产品至少需要2个子产品'
  if (ids.some((id) => !id || id === productid)) return '组装产品不能包含自己'
  if (new Set(ids).size < ids.length) return '子产品不可重复'
  if (rows.some(({ quantity }) => !(Number(quantity) > 0))) return '请填写大于0的BOM数量'
}

export const storedParts = (rows: BomRow[]) =>
  rows.map(({ id, child_product_id, quantity, sort }, index) => ({
    id: id ?? 0,
    child_product_id,
    quantity,
    sort: sort || index + 1,
  }))
