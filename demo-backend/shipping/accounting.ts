/*
 * Serves the books of a shipment: shows its lines, charges, receipts and profit, marks payments
 * and costs as finished, and closes, reopens or forecasts the accounts. Closing stores the entered
 * figures on each line and the resulting profit on the shipment; accountsOf then prefers that
 * stored profit to a fresh calculation. Clearing removes both, so the profit follows the current
 * records again. The handlers that write check the caller's rights and fetch an editable shipment
 * before they save.
 */
import { roundPrice } from '../../src/foundation/util/decimals'
import type { AccountedLine, Forecast, WaybillAccounts } from '../../src/shipping/detail/accounting/accounting.api'
import { actions, data, done, type Call } from '../actions'
import { chargeRows, claimRows, editableWaybill, visibleWaybill } from '../flow/access'
import { cents, roundFloat } from '../flow/amounts'
import { checkBooksOpen } from '../flow/books'
import { chargedInBase, chargesOn, manualFinish } from '../flow/cash'
import { accountedFor, receiptsOf, claimsFor } from '../flow/receipts'
import { parseForm } from '../flow/forms'
import { redactCosts, redactFigures } from '../flow/goods'
import { updateShipment, markCostsComplete } from '../flow/moves'
import { offerProducts, waybillProducts, waybills, type StoredWaybill, type StoredWaybillLine } from '../flow/records'
import { deliverySources } from '../flow/sources'
import { costsOfShipmentLine, waybillFigures, waybillRow } from '../flow/shipments'
import { profitOf } from '../flow/sums'
import { may } from '../people'
import { now, today } from '../time'

/**
 * Combines the line's own data with the costs from costsOfShipmentLine and with two figures of the
 * order line it came from, which must still exist. The margin treats the line as fully paid and
 * without charges: a price of 10, a count of 100 and a rate of 7 give receipts of 7000.
 */
function accountedLine(line: StoredWaybillLine, waybill: StoredWaybill, { user }: Call): AccountedLine {
  const { id, productCname, productType, specification, count, beishu, unitCname, unitEname, price } = line
  const { finishedCost, basicProfit } = offerProducts.get(line.offerProductid)!
  const sold = costsOfShipmentLine(line, waybill)
  // Without this right, purchase price, rebate and margin are null; redactFigures then goes over
  // the whole row as well.
  const sees = may(user, 'seeProfits')
  return redactFigures(user, {
    id,
    productCname,
    productType,
    specification,
    count,
    beishu,
    unitCname,
    unitEname,
    price,
    actPurchaseMoney: sees ? roundFloat(sold.price * beishu) : null,
    actSellMoney: roundPrice(price * waybill.exchangeRate),
    finishedCost,
    rebateMoney: sees ? sold.rebate : null,
    tariffMoney: sold.duty,
    basicProfit,
    profitRate: sees ? profitOf(price * count * waybill.exchangeRate, 0, [sold]).margin : null,
    fahuomiaoshu: redactCosts(user, deliverySources([line])),
  })
}

/** The profit of a shipment, with its current receipts and lines or with the given ones. */
export const resultOf = (
  waybill: StoredWaybill,
  receipts = accountedFor(waybill),
  lines: readonly StoredWaybillLine[] = waybillProducts.by('waybillid', waybill.id),
) =>
  profitOf(
    receipts,
    chargedInBase(chargesOn(waybill.id, '出运单')),
    lines.map((line) => costsOfShipmentLine(line, waybill)),
  )

/**
 * Receipts, charges and lines are read once and shared by the totals and the lists below, so that
 * these agree with each other.
 */
function accountsOf(waybill: StoredWaybill, call: Call): WaybillAccounts {
  const receipts = accountedFor(waybill)
  const charges = chargesOn(waybill.id, '出运单')
  const lines = waybillProducts.by('waybillid', waybill.id)
  // Closed books keep the profit of the moment they were closed, even when receipts or charges
  // change later. The net receipts below are always current: 1000 received less 50 of charges
  // shows 950.
  const { profit, margin } = waybill.accounted ?? resultOf(waybill, receipts, lines)
  return {
    waybill: {
      ...redactFigures(call.user, { ...waybillRow(waybill, call.language), profit, profitRate: margin }),
      receiveNet: cents(receipts - chargedInBase(charges)),
    },
    productlist: lines.map((line) => accountedLine(line, waybill, call)),
    payapplylist: chargeRows(call, charges),
    receivelist: claimRows(call, claimsFor(waybill)),
  }
}

/** The shipment of a request, if the caller may close and open its books. */
function ownBooks(call: Call) {
  // Closing, reopening and forecasting reveal or fix the profit, so they need both rights besides
  // an editable shipment.
  call.need('account')
  call.need('seeProfits')
  return editableWaybill(call, call.id)
}

/** The shipment's lines with the rebates and duties that finance has entered, and with the current costs of their goods. */
const enteredLines = (waybill: StoredWaybill, { args }: Call) =>
  waybillProducts.by('waybillid', waybill.id).map((line) => {
    // Ids from the request may be texts, hence the conversion. A line that wasn't sent is parsed
    // from an empty object.
    const sent = (args.productlist as AccountedLine[]).find(({ id }) => Number(id) === line.id)
    const { rebateMoney: rebate, tariffMoney: duty } = parseForm({ rebateMoney: 0, tariffMoney: 0 }, sent ?? {})
    // The entered rebate and duty come last and so replace the calculated ones. These are copies:
    // nothing is stored until the caller saves them.
    return { ...line, accounted: { ...costsOfShipmentLine(line, waybill), rebate, duty } }
  })

function settle(call: Call, settled: boolean) {
  call.need('account')
  const waybill = editableWaybill(call, call.id)
  // Leaves out an earlier manual mark, so that the state comes from the receipts themselves and
  // not from the last click.
  const { receiveState, totalPrice } = waybillFigures({ ...waybill, receiveFinish: undefined })
  const open = totalPrice - receiptsOf(waybill).paid
  waybills.save({ id: waybill.id, receiveFinish: manualFinish(settled, receiveState, open) })
  return done()
}

actions({
  'waybill/getCheckInfo': (call) => data(accountsOf(visibleWaybill(call, call.id), call)),
  'waybill/setReceiveFinish': (call) => settle(call, true),
  'waybill/setReceiveUnfinish': (call) => settle(call, false),
  'waybill/setCostFinish'(call) {
    call.need('followOrders')
    // Only type 1, as number or text, marks the costs complete; other values open them again.
    markCostsComplete('出运单', editableWaybill(call, call.id).id, String(call.args.type) === '1')
    return done()
  },
  'waybill/updateAccountingQueryDate'(call) {
    call.need('account')
    // An empty date is allowed: closing the books then fills in today's.
    const accountingQueryDate = String(call.args.accountingQueryDate ?? '')
    waybills.save({ id: editableWaybill(call, call.id).id, accountingQueryDate })
    return done()
  },

  'waybill/account'(call) {
    const waybill = ownBooks(call)
    // Has to come before the first save, or a refusal would leave some lines accounted and the
    // shipment not.
    checkBooksOpen({ waybillid: waybill.id })
    const lines = enteredLines(waybill, call)
    for (const { id, accounted } of lines) waybillProducts.save({ id, accounted })
    // Uses the lines with the entered figures. A margin that can't be calculated is null and is
    // stored as 0.
    const { profit, margin } = resultOf(waybill, accountedFor(waybill), lines)
    waybills.save({
      id: waybill.id,
      accountDate: now(),
      accountingQueryDate: waybill.accountingQueryDate || today(),
      accounted: { profit, margin: margin ?? 0 },
    })
    return done()
  },
  'waybill/clearCheckInfo'(call) {
    const { id } = ownBooks(call)
    // Loops over a copy, because saving could change the list while it is being read.
    for (const line of waybillProducts.by('waybillid', id).slice())
      waybillProducts.save({ id: line.id, accounted: undefined })
    // The statistics date stays: accounted again, the shipment counts in the same month.
    waybills.save({ id, accountDate: '', accounted: undefined })
    // Runs after the stored figures are gone, so that it sees the shipment with open books.
    updateShipment(id, call)
    return done()
  },

  /** Calculates the profit as if the customer had paid everything; stores nothing. */
  'waybill/accountWaybill2'(call) {
    const waybill = ownBooks(call)
    const lines = enteredLines(waybill, call)
    const { waybillCode, companyName, deliveryDate, currencyEname, exchangeRate } = waybill
    const { totalPrice } = waybillFigures(waybill)
    // The full price in base currency takes the place of the receipts: 1000 at a rate of 7.1
    // counts as 7100. Charges are still the recorded ones.
    const { profit, margin: profitRate } = resultOf(waybill, totalPrice * exchangeRate, lines)
    const answer: Forecast = {
      waybill: { waybillCode, companyName, deliveryDate, currencyEname, exchangeRate, totalPrice, profit, profitRate },
      productlist: lines.map((line) => {
        // Takes the delivery sources out of the row and passes the product's name under another
        // key, as the forecast expects.
        const { productCname, fahuomiaoshu: _sources, ...row } = accountedLine(line, waybill, call)
        return { ...row, productName: productCname, materialCode: line.materialCode }
      }),
    }
    return data(answer)
  },
})
