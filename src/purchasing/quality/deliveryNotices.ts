import { $http, $mMessage } from '@/foundation'
import { confirmDelete, selectData, type Page } from '@/foundation/kit'
import type { ArrivalRow, PurchaseLineDetail } from '../purchasing.types'
import type { ArrivalQuery } from './quality.api'

/** An arrival notice, as it is written and edited. */
export interface Notice {
  data: { id?: number; code: string; deliveryDate: string; remark: string }
  productlist: NoticeLine[]
  /** The number of the purchase order; only for stored notices. */
  purchaseCode?: string
}
type ProductField = 'product_id' | 'productCname' | 'materialCode' | 'productType' | 'specification' | 'unitCname'
/** A line of an arrival notice. Stored lines have an `id`, new ones a `purchaseproductid`. */
export interface NoticeLine extends Pick<
  ArrivalRow,
  ProductField | 'unitEname' | 'count' | 'beishu' | 'qualityRequired'
> {
  id?: number
  deliverynoticeid?: number
  purchaseproductid?: number
  /** The delivery date in the purchase order. */
  deliveryDate?: string
  remark: string
}

function productFields(row: ArrivalRow | PurchaseLineDetail) {
  const { product_id, productCname, materialCode, productType, specification } = row
  const { unitCname, unitEname, count, beishu } = row
  return { product_id, productCname, materialCode, productType, specification, unitCname, unitEname, count, beishu }
}

/** A new line of an arrival notice, for all goods of a purchase order's line. */
export const newNoticeLine = (line: PurchaseLineDetail): NoticeLine => ({
  ...productFields(line),
  purchaseproductid: line.id,
  deliveryDate: line.deliveryDate,
  qualityRequired: 1,
  remark: '',
})

/** The notice of these rows. If they belong to several notices, shows `message` instead. */
export function noticeOf(rows: ArrivalRow[], message: string): Notice | undefined {
  const [{ deliverynoticeid }] = rows
  if (rows.some((row) => row.deliverynoticeid !== deliverynoticeid)) return void $mMessage(message, 'error')
  return storedNotice(rows)
}
function storedNotice(rows: ArrivalRow[]): Notice {
  const [{ purchaseCode, deliveryDate, ...first }] = rows
  const { deliverynoticeid: id, deliverynoticeCode: code, deliverynoticeRemark: remark } = first
  return {
    data: { id, code, deliveryDate, remark },
    purchaseCode,
    productlist: rows.map((row) => ({
      ...productFields(row),
      id: row.deliverynoticeproductid,
      deliverynoticeid: id,
      qualityRequired: row.qualityRequired,
      remark: row.deliverynoticeproductRemark,
    })),
  }
}

/** Reads a notice again, with the lines that it has here. */
export const readNotice = ({ purchaseCode, productlist }: Notice) =>
  selectData(getArrivals({ purchaseCode, index: 1, size: 9999 }), ({ list }) => {
    const rows = productlist.flatMap(({ id }) => list.find((row) => row.deliverynoticeproductid === id) ?? [])
    return rows.length ? storedNotice(rows) : undefined
  })

/** Deletes lines of arrival notices, after asking. False if they weren't deleted. */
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
