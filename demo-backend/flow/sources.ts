/*
 * Groups the dispatch rows of shipped lines by origin and turns each group into one entry. Counts
 * are added up, while the descriptive fields come from the group's first row. Stock entries end
 * there; purchases also get their payment state and other charges, worked out from the stored
 * order.
 */
import type { DeliverySource } from '../../src/sales/sales.types'
import type { DispatchLineRow } from '../../src/shipping/shipping.types'
import { orgset } from '../seed/organisation'
import { sumOf } from './amounts'
import { chargedInBase, chargesOn } from './cash'
import { dispatchRow } from './goods'
import { dispatchProducts, purchases, type StoredWaybillLine } from './records'
import { purchaseFigures } from './sums'

/** Where the goods of shipped lines came from: one entry for each purchase order or stock batch, in standard units. */
export function deliverySources(shipped: readonly StoredWaybillLine[]): DeliverySource[] {
  const lines = shipped.flatMap(({ id }) => dispatchProducts.by('waybillProductid', id)).map(dispatchRow)
  // A `purchaseid` of 0 or an empty one falls through to the batch, which then serves as the key.
  const origin = ({ purchaseid, batch }: DispatchLineRow) => purchaseid || batch
  return [...new Set(lines.map(origin))].map((from) => {
    const group = lines.filter((line) => origin(line) === from)
    // Each key was taken from one of these lines, so a group always has a first row.
    const [{ type, price, purchaseid, purchaseCode, supplierCompanyName: name, batch, inoutCode, productUnitCname }] =
      group
    const entry = { count: sumOf(group, (line) => line.dispatchProductCount), unit: productUnitCname, price }
    // Returning here keeps stock rows from the purchase lookup below, which relies on an existing
    // order.
    if (type === '库存') return { source: '库存', ...entry, batch, inoutCode }
    const purchase = purchases.get(purchaseid)!
    const purchaseOtherPayment = chargedInBase(chargesOn(purchaseid, '采购其他费用'))
    const { payState } = purchaseFigures(purchase)
    return {
      source: '采购',
      ...entry,
      purchaseid,
      purchaseCode,
      name,
      purchaseCurrency: orgset().basicCurrency,
      payState,
      purchaseOtherPayment,
    }
  })
}
