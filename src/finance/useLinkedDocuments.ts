import { toastOnError, useLines, useReadsBeforeSubmit } from '@/foundation/kit'
import { getOffers, type OfferQuery, type OfferRow } from '@/sales'
import { getWaybills, type WaybillQuery, type WaybillRow } from '@/shipping'

/** A row for an order ("订单"), a shipment ("出运单") or something else that money goes to or comes from. */
export interface LinkedDocument {
  targetid: number
  targetType: string
}

interface Options<Row> {
  /** The table's lines, which may be about other documents too. */
  lines: ReturnType<typeof useLines<Row & LinkedDocument>>
  order(order: OfferRow): Row & LinkedDocument
  waybill(waybill: WaybillRow): Row & LinkedDocument
  /** Further conditions for the counterparts of a picked document. */
  orders?: OfferQuery
  waybills?: WaybillQuery
  /** Adds picked documents without their counterparts. */
  alone?: boolean
}

/**
 * Adds picked orders together with their shipments, and picked shipments with their orders. Each document has one row:
 * picking it again adds nothing and answers false.
 */
export function useLinkedDocuments<Row extends object>({
  lines,
  order,
  waybill,
  orders,
  waybills,
  alone,
}: Options<Row>) {
  function add(row: Row & LinkedDocument) {
    const { targetid, targetType } = row
    if (lines.rows.some((other) => other.targetid === targetid && other.targetType === targetType)) return
    return lines.add(row)
  }
  /** Whether a picked document still has its row when its counterparts arrive. */
  const stands = (picked: object) => lines.rows.some((row) => row === picked)

  const readBeforeSubmit = useReadsBeforeSubmit()
  return {
    /** Makes a row anew from its document; nothing if that can't be read. */
    async readAgain({ targetType, targetid, targetCode: keyword }: LinkedDocument & { targetCode: string }) {
      if (targetType === '订单') {
        const reply = await toastOnError(getOffers({ ...orders, id: targetid }))
        return reply?.data?.list.filter(({ id }) => id === targetid).map(order)[0]
      }
      const reply = await toastOnError(getWaybills({ ...waybills, keyword }))
      return reply?.data?.list.filter(({ id }) => id === targetid).map(waybill)[0]
    },
    pickOrder(picked: OfferRow) {
      const added = add(order(picked))
      if (added && !alone)
        void toastOnError(readBeforeSubmit(added, getWaybills({ ...waybills, offerid: picked.id }))).then((reply) =>
          reply?.data?.list.forEach((one) => stands(added) && add(waybill(one))),
        )
      return !!added
    },
    pickWaybill(picked: WaybillRow) {
      const added = add(waybill(picked))
      if (added && !alone)
        void toastOnError(readBeforeSubmit(added, getOffers({ ...orders, waybillid: picked.id }))).then((reply) =>
          reply?.data?.list.forEach((one) => stands(added) && add(order(one))),
        )
      return !!added
    },
  }
}
