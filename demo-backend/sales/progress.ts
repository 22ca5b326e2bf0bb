/*
 * Collects what has happened to an order's lines, starting from the offer that `visibleOffer`
 * returns. Purchase and shipment lines are found by the id of the offer line, dispatches by the id
 * of the shipment line. The assembled answer goes through `redactFigures` before it is sent.
 */
import type { OrderProgress } from '../../src/sales/detail/progress/progress.api'
import { actions, data, type Call } from '../actions'
import { seesWaybill, visibleOffer, zeroUnless } from '../flow/access'
import { waybillLineFigures } from '../flow/boughtAndSent'
import { dispatchRow, redactFigures } from '../flow/goods'
import {
  dispatchProducts,
  offerProducts,
  purchaseProducts,
  purchases,
  waybillProducts,
  waybills,
  type StoredOffer,
} from '../flow/records'
import { offerLineFigures, offerRow, purchaseLineFigures } from '../flow/sums'
import { may } from '../people'
import { orgset } from '../seed/organisation'

/** An order's purchases, shipments and dispatches. Purchased parts of kits are left out: their unit isn't the line's. */
function progressOf(offer: StoredOffer, { user, language }: Call): OrderProgress {
  const seesPrices = may(user, 'seeCosts')
  const lines = offerProducts.by('offer_id', offer.id)
  // Used twice: as the shipment list, and as the way to the dispatches, which are looked up by
  // shipment line.
  const planned = lines.flatMap(({ id }) => waybillProducts.by('offerProductid', id))
  return {
    offer: offerRow(offer, language),
    productlist: lines.map((line) => ({ ...line, ...offerLineFigures(line) })),
    purchaselist: lines
      .flatMap(({ id }) => purchaseProducts.by('offerProductid', id))
      .filter(({ is_bom }) => !is_bom)
      .map((line) => {
        const { purchaseCode, currency } = purchases.get(line.purchaseid)!
        // The nulls are spread last so that they replace both the stored price and the computed
        // total; the keys stay in the answer.
        return {
          ...line,
          ...purchaseLineFigures(line),
          purchaseCode,
          currency,
          ...(!seesPrices && { price: null, fenxiangzongjia: null }),
        }
      }),
    waybilllist: planned.map((line) => {
      const waybill = waybills.get(line.waybillid)!
      const { id: waybillInfoid, waybillCode } = waybill
      // The result of `zeroUnless` is spread after the real id and can replace it. The shipment's
      // code is shown either way.
      const link = { waybillInfoid, ...zeroUnless(seesWaybill(user, waybill), 'waybillInfoid') }
      return { ...line, ...waybillLineFigures(line), ...link, waybillCode }
    }),
    dispatchlist: planned
      .flatMap(({ id }) => dispatchProducts.by('waybillProductid', id))
      .map(dispatchRow)
      .map((line) => ({
        ...line,
        relatedCode: line.type === '采购' ? line.purchaseCode : line.inoutCode,
        currency: orgset().basicCurrency,
        ...(!seesPrices && { price: null, rebatePrice: null }),
      })),
  }
}

actions({
  'offer/getOfferDispatch': (call) => data(redactFigures(call.user, progressOf(visibleOffer(call, call.id), call))),
})
