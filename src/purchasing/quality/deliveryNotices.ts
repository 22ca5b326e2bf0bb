import { $http, $mMessage } from '@/foundation'
import { confirmDelete, selectData, type Page } from '@/foundation/kit'
import type { ArrivalRow, PurchaseLineDetail } from '../purchasing.types'
import type { ArrivalQuery } from './quality.api'

/** Arrival notices as an order's detail and the inspectors' list write them; each refuses in words of its own. */
export interface Notice {
  data: { id?: number; code: string; deliveryDate: string; remark: string }
  productlist: NoticeLine[]
  /** Of a stored one: the order that it belongs to. */
  purchaseCode?: string
}
type Shown = 'product_id' | 'productCname' | 'materialCode' | 'productType' | 'specification' | 'unitCname'
/** A stored line has an `id`, one that is to be announced its `purchaseproductid`. */
export interface NoticeLine extends Pick<ArrivalRow, Shown | 'unitEname' | 'count' | 'beishu' | 'qualityRequired'> {
  id?: number
  deliverynoticeid?: number
  purchaseproductid?: number
  /** When the order promises it. */
  deliveryDate?: string
  remark: string
}

function goods(row: ArrivalRow | PurchaseLineDetail) {
  const { product_id, productCname, materialCode, productType, specification } = row
  const { unitCname, unitEname, count, beishu } = row
  return { product_id, productCname, materialCode, productType, specification, unitCname, unitEname, count, beishu }
}

/** Announces whole lines of an order. */
export const announced = (line: PurchaseLineDetail): NoticeLine => ({
  ...goods(line),
  purchaseproductid: line.id,
  deliveryDate: line.deliveryDate,
  qualityRequired: 1,
  remark: '',
})

/** The notice of these lines, which has to be the same one. */
export function noticeOf(rows: ArrivalRow[], several: string): Notice | undefined {
  const [{ deliverynoticeid }] = rows
  if (rows.some((row) => row.deliverynoticeid !== deliverynoticeid)) return void $mMessage(several, 'error')
  return storedNotice(rows)
}
function storedNotice(rows: ArrivalRow[]): Notice {
  const [{ purchaseCode, deliveryDate, ...first }] = rows
  const { deliverynoticeid: id, deliverynoticeCode: code, deliverynoticeRemark: remark } = first
  return {
    data: { id, code, deliveryDate, remark },
    purchaseCode,
    productlist: rows.map((row) => ({
      ...goods(row),
      id: row.deliverynoticeproductid,
      deliverynoticeid: id,
      qualityRequired: row.qualityRequired,
      remark: row.deliverynoticeproductRemark,
    })),
  }
}

/** The same lines as they are stored by now. */
export const readNotice = ({ purchaseCode, productlist }: Notice) =>
  selectData(getArrivals({ purchaseCode, index: 1, size: 9999 }), ({ list }) => {
    const rows = productlist.flatMap(({ id }) => list.find((row) => row.deliverynoticeproductid === id) ?? [])
    return rows.length ? storedNotice(rows) : undefined
  })

/** True once they are gone. */
export async function deleteArrivals(rows: ArrivalRow[]): Promise<boolean> {
  const inspected = rows.some(({ qualitycheckid }) => qualitycheckid)
  if (inspected) $mMessage('选择的产品必须不存在质检结果后才能执行删除操作', 'error')
  if (inspected || !(await confirmDelete())) return false
  const productlist = rows.map(({ deliverynoticeproductid: id, deliverynoticeid, deliverynoticeproductRemark }) => ({
    id,
    deliverynoticeid,
    remark: deliverynoticeproductRemark,
  }))
  const { ok } = await $http.post('purchase/delDeliveryNotice', { productlist })
  if (ok) $mMessage('删除成功')
  return ok
}

export const saveNotice = (notice: { data: Notice['data']; productlist: Partial<NoticeLine>[] }) =>
  $http.post('purchase/addDeliveryNotice', notice)

export const getArrivals = (query: Partial<ArrivalQuery> & { purchaseid?: number }) =>
  $http.ask<Page<ArrivalRow>>('purchase/getQualityCheckProductList', query)
