import { isDeepStrictEqual } from 'node:util'
import type { Call } from '../actions'
import { groupsOf } from '../lists'
import { messages, notify, withdrawMessage } from '../messages'
import { responsibleFor } from '../people'
import { addDays } from './amounts'
import { offers, waybillProducts, waybills, type StoredOffer } from './records'

/** Shipments that leave later than customers were promised. */

/** The day on which a shipment leaves, and its orders whose customers were promised an earlier one. */
export function delayOf(waybillid: number) {
  const { sjzyDate, deliveryDate } = waybills.get(waybillid)!
  const day = sjzyDate || deliveryDate
  const orderIds = new Set(waybillProducts.by('waybillid', waybillid).map(({ offer_id }) => offer_id))
  const orders = [...orderIds].map((id) => offers.get(id)!)
  return { day, orders: orders.filter(({ gmt_create, delivery }) => addDays(gmt_create, delivery) < day) }
}

const delayText = '出运单{}于{}装运，晚于订单{}的交货期'

/** The shipments of an order, each with its `delayOf`. */
export const delaysOf = (order: StoredOffer | undefined) =>
  [...new Set(order && waybillProducts.by('offer_id', order.id).map(({ waybillid }) => waybillid))].map(
    (id) => [id, delayOf(id)] as const,
  )

/**
 * Tells salespeople that a shipment now leaves later than their customers were promised, unless they have changed it
 * themselves. `before`: its `delayOf` before the change; none for a new shipment. Unread messages that no longer hold are
 * replaced or deleted.
 */
export function tellOfDelay(
  waybillid: number,
  { user }: Pick<Call, 'user'>,
  before: ReturnType<typeof delayOf> = { day: '', orders: [] },
) {
  const { waybillCode: keyword } = waybills.get(waybillid)!
  const { day, orders } = delayOf(waybillid)
  const isNews = ({ id }: StoredOffer) => day > before.day || !before.orders.some((order) => order.id === id)
  const late = groupsOf(orders, ({ user_id }) => responsibleFor(user_id))
  const told = messages.by('sourceid', waybillid).filter(({ text, isSeen }) => text === delayText && !isSeen)
  for (const message of told) if (!late.has(message.userId)) withdrawMessage(message)
  for (const [seller, ofSeller] of late) {
    const values = [keyword, day, ofSeller.map(({ offer_number }) => offer_number).join(', ')]
    const unread = told.find(({ userId }) => userId === seller)
    if (isDeepStrictEqual(unread?.values, values)) continue
    if (unread) withdrawMessage(unread)
    if (seller !== user.id && (unread || ofSeller.some(isNews)))
      notify('shipmentDue', seller, { text: delayText, values, keyword, sourceid: waybillid })
  }
}
