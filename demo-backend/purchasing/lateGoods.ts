import { toStandardUnits } from '../../src/foundation/util/decimals'
import { progressStates } from '../../src/foundation/util/stateCodes'
import type { Call } from '../actions'
import { piecesOf, roundFloat, sumOf } from '../flow/amounts'
import { notifyAboutOffer } from '../flow/approvals'
import { isBoughtLine, waybillLineFigures } from '../flow/boughtAndSent'
import { shippersOf } from '../flow/moves'
import { offerProducts, purchaseProducts, waybillProducts, waybills, type StoredPurchaseLine } from '../flow/records'
import { offerLineFigures, purchaseLineFigures } from '../flow/sums'
import { dismissMessages } from '../messages'

const text = '{}{}的供应商交货期有修改，请核对出运单'

type ReadyOn = (line: StoredPurchaseLine) => string

/**
 * Whether the ships that leave up to a day need more goods of an order line than are ready by then. Goods that come later may be
 * for a later ship.
 */
function lacksGoods(offerProductid: number, day: string, readyOn: ReadyOn) {
  const ordered = offerProducts.get(offerProductid)!
  const late = purchaseProducts
    .by('offerProductid', offerProductid)
    .filter((line) => isBoughtLine(line) && readyOn(line) > day)
  const leaving = waybillProducts.by('offerProductid', offerProductid).filter(({ waybillid }) => {
    const { deliveryDate } = waybills.get(waybillid)!
    return deliveryDate && deliveryDate <= day
  })
  const all = toStandardUnits(Math.max(ordered.amount, offerLineFigures(ordered).purchaseCount), ordered.beishu)
  const missing = sumOf(late, (line) => toStandardUnits(purchaseLineFigures(line).shengyushuliang, line.beishu))
  return sumOf(leaving, piecesOf) > roundFloat(all - missing)
}

/** The people whose shipments leave before the goods of a purchase line are ready. */
function shippersBefore(line: StoredPurchaseLine, readyOn: ReadyOn) {
  if (!isBoughtLine(line) || purchaseLineFigures(line).shengyushuliang <= 0) return []
  return shippersOf(
    [{ id: line.offerProductid }],
    ({ deliveryDate }, shipped) =>
      !!deliveryDate &&
      deliveryDate < readyOn(line) &&
      waybillLineFigures(shipped).dispatchState < progressStates.all &&
      // Without one of its parts, a kit can't leave.
      (!!line.is_bom || lacksGoods(line.offerProductid, deliveryDate, readyOn)),
  )
}

/**
 * Tells merchandisers whose shipments leave before the goods of changed purchase lines are ready. `former`: the lines before
 * the change. An unread message about a date that was corrected since is dismissed.
 */
export function tellOfLateGoods(former: readonly StoredPurchaseLine[], call: Call) {
  /** For each changed line, the day that was entered last. */
  const changed = new Map<number, string>()
  for (const { id, huohaoDate, deliveryDate } of former) {
    const line = purchaseProducts.get(id)
    if (line && line.huohaoDate !== huohaoDate) changed.set(id, line.huohaoDate || line.deliveryDate)
    else if (line && line.deliveryDate !== deliveryDate) changed.set(id, line.deliveryDate)
  }
  const readyOn: ReadyOn = ({ id, huohaoDate, deliveryDate }) => changed.get(id) ?? (huohaoDate || deliveryDate)
  const orders = former.flatMap((line) => (changed.has(line.id) ? (offerProducts.get(line.offerProductid) ?? []) : []))
  for (const order of new Set(orders.map(({ offer_id }) => offer_id))) {
    const bought = offerProducts
      .by('offer_id', order)
      .flatMap(({ id }) => purchaseProducts.by('offerProductid', id))
      .map((line) => ({ isChanged: changed.has(line.id), people: shippersBefore(line, readyOn) }))
    const waiting = bought.flatMap(({ people }) => people)
    dismissMessages('orderChanged', order, (message) => message.text === text && !waiting.includes(message.userId))
    const told = bought.flatMap(({ isChanged, people }) => (isChanged ? people : []))
    notifyAboutOffer(order, told, text, 'orderChanged', call)
  }
}
