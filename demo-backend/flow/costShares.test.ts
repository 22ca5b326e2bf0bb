/*
 * Checks which shipment bears an order's costs when the costs, the shipments or their books
 * change. Orders are added straight to the records, while shipments are made and edited through
 * the service as a given user. The results are read from the stored freight of the shipments. One
 * test tries random series of acts against general rules, and the others follow fixed cases with
 * exact amounts. The records are shared, so the order of the calls within a test matters.
 */
import { expect, test } from 'vitest'
import { offerStates } from '../../src/foundation/util/stateCodes'
import type { WaitingProduct } from '../../src/shipping/editor/editor.api'
import { companies } from '../customers/records'
import { messages } from '../messages'
import { randomItem, restartRandom } from '../random'
import { addOrder } from '../seed/documents'
import { users } from '../seed/organisation'
import { useDemoService } from '../useDemoService'
import { roundFloat, sumOf } from './amounts'
import { keepFormerCharges } from './costShares'
import { updateShipmentsOf } from './moves'
import { offerCosts, offerProducts, offers, waybillFees, waybillProducts, waybills, type StoredOffer } from './records'

const { ask } = useDemoService()
/**
 * User ids, passed to the service as the one who asks. The customer of the test orders belongs to
 * the first.
 */
const [sales, merchandiser, finance] = [3, 5, 8]

/** 100 pieces of 10 each. */
const order = (key: string, salemoney: number) =>
  addOrder(
    key,
    {
      company_id: companies.find(({ user_id }) => user_id === sales)!.id,
      approve_state: 5,
      gmt_create: '2026-05-04 10:00:00',
    },
    [{ product_id: 1, amount: 100, price: 10 }],
    [{ salemoney }],
  )
/**
 * Saving the costs and sharing them out are separate steps. The order has a single cost row, so
 * changing the first one sets its whole costs.
 */
function changeCosts({ id }: StoredOffer, salemoney: number) {
  offerCosts.save({ id: offerCosts.by('offer_id', id)[0].id, salemoney })
  updateShipmentsOf(offers.get(id)!, { user: users.get(sales)! })
}

/** Ships these orders as the editor proposes it, plus what the merchandiser charges himself. */
async function ship(count: number, orders: StoredOffer[], ...extra: number[]) {
  const list: WaitingProduct[] = []
  for (const { offer_number } of orders)
    list.push(...(await ask(merchandiser, 'waybill/getWaitWaybillProduct', { offer_number })))
  // One shipment has one customer and currency. The first line can stand for all because the test
  // orders share their customer.
  const { companyid, currencyEname } = list[0]
  const form = { companyid, currencyEname, exchangeRate: 7.1, deliveryDate: '2026-07-01' }
  // Extra charges are matched by position, which works as each order has one product line.
  // Proposed costs of -50 with 50 extra give a freight of 0.
  const offerCodelist = list.map(({ offer_id, weifenpeifeiyong }, index) => ({
    offer_id,
    fright: weifenpeifeiyong! + (extra[index] ?? 0),
  }))
  await ask(merchandiser, 'waybill/addWaybill', { form, list: list.map((line) => ({ ...line, count })), offerCodelist })
  return waybills.rows.at(-1)!.id
}
/**
 * Sends the stored shipment back with another freight and count. Only the first product line is
 * kept, so this suits shipments of one line.
 */
async function change(id: number, freight: number, count: number) {
  const { waybill, productlist } = await ask(merchandiser, `waybill/getDetailbyid?id=${id}`)
  await ask(merchandiser, 'waybill/editWaybill', {
    form: { ...waybill, freight },
    list: [{ ...productlist[0], count }],
  })
}
const charges = (...ids: number[]) => ids.map((id) => waybills.get(id)!.freight)

test('shipments charge the costs of their order, whatever happens to both', async () => {
  for (let series = 1; series <= 10; series++) {
    // Each series restarts the random numbers with its own key, so a failing one can be repeated.
    restartRandom(`costs ${series}`)
    const sold = order(`series ${series}`, 150)
    const [{ id: line }] = offerProducts.by('offer_id', sold.id)
    const shipments = () =>
      [...new Set(waybillProducts.by('offerProductid', line).map(({ waybillid }) => waybillid))]
        .sort((one, other) => one - other)
        .map((id) => waybills.get(id)!)
    const left = () => 100 - sumOf(waybillProducts.by('offerProductid', line), ({ count }) => count)
    const done: string[] = []
    const acts: Record<string, () => unknown> = {
      costs: () => changeCosts(sold, randomItem([0, 20, 150, 99.99, 480, -20.5, -100, -400])),
      // Never ships more than is left: with 30 pieces left, a draw of 60 ships 30, and with none
      // left nothing happens.
      ship: () => left() && ship(Math.min(left(), randomItem([1, 30, 60, 100])), [sold]),
      'ship the rest': () => ask(sales, 'waybill/createWaybillbyOrder', { id: sold.id, deliveryDate: '2026-07-01' }),
      delete: () => ask(merchandiser, `waybill/delWaybill?id=${randomItem(shipments())?.id}`),
      'close books': async () => {
        const id = randomItem(shipments())?.id
        return id && ask(finance, 'waybill/account', { ...(await ask(finance, `waybill/getCheckInfo?id=${id}`)), id })
      },
      'open books': () => ask(finance, `waybill/clearCheckInfo?id=${randomItem(shipments())?.id}`),
    }
    while (done.length < 25) {
      const before = shipments()
      // Changed costs and new shipments are listed twice, making them two of eight entries each.
      const act = randomItem([...Object.keys(acts), 'costs', 'ship'])
      // Noted before it runs, so that the text of a failed check names the act that led to it.
      done.push(act)
      await acts[act]()
      const after = shipments()
      const about = `series ${series}: ${done.join(', ')}`
      const total = offerCosts.by('offer_id', sold.id)[0].salemoney
      const open = roundFloat(total - sumOf(after, ({ freight }) => freight))
      const booksOpen = after.filter(({ accountDate }) => !accountDate)
      // A new shipment takes over everything that is open.
      if (after.length > before.length) expect(open, about).toBe(0)
      // Costs may wait only up to the value of the goods still to be shipped, at 10 a piece: 60
      // pieces left allow 600, none left allow nothing. With all books closed, no shipment could
      // take them.
      if (booksOpen.length) expect(Math.abs(open), about).toBeLessThanOrEqual(10 * left())
      // Customers have been billed: at most one shipment changes, in open books, and only if no other will take the costs.
      const changed = before.filter(({ id, freight }) => ![undefined, freight].includes(waybills.get(id)?.freight))
      // A deleted shipment has no freight any more and doesn't count as changed.
      expect(changed.length, about).toBeLessThanOrEqual(1)
      for (const { id, freight } of changed) {
        expect([open, waybills.get(id)!.accountDate], about).toEqual([0, ''])
        // A smaller difference should have waited for the next shipment instead.
        expect(Math.abs(waybills.get(id)!.freight - freight), about).toBeGreaterThan(10 * left())
      }
    }
  }
})

test('a credit after three parcels comes with the fourth, and none of those that were billed changes', async () => {
  const sold = order('parcels', 480)
  const parcels = [await ship(10, [sold]), await ship(10, [sold]), await ship(10, [sold])]
  changeCosts(sold, -100)
  // The credit of 580 waits, since the 70 pieces left are worth 700. The fourth shipment is made
  // before the charges are read.
  expect(charges(...parcels, await ship(70, [sold]))).toEqual([480, 0, 0, -580])
  // Nothing is left to be shipped: the newest one gives the next credit, and its merchandiser is told.
  messages.remove(messages.by('sourceid', sold.id).map(({ id }) => id))
  changeCosts(sold, -110)
  expect(charges(...parcels, waybills.rows.at(-1)!.id)).toEqual([480, 0, 0, -590])
  expect(messages.by('sourceid', sold.id)).toMatchObject([{ userId: merchandiser }])

  // So it does if no parcel is worth the credit, and it takes a charge however little it is worth.
  const small = order('small parcels', 480)
  const last = [await ship(50, [small]), await ship(45, [small]), await ship(5, [small])]
  changeCosts(small, -100)
  // The parcels are worth 500, 450 and 50, all less than the credit of 580, so the newest takes
  // it.
  expect(charges(...last)).toEqual([480, 0, -580])
  changeCosts(small, 20)
  expect(charges(...last)).toEqual([480, 0, -460])

  // While a credit waits, the merchandiser puts all goods on the present shipment and charges 20 more.
  const hurried = order('hurried', 480)
  const id = await ship(50, [hurried])
  changeCosts(hurried, 80)
  expect(charges(id)).toEqual([480])
  // The 400 of credit could wait while 50 pieces worth 500 were left. With none left it is taken
  // off at once: 500 - 400 = 100.
  await change(id, 500, 100)
  expect(charges(id)).toEqual([100])
})

test('what a merchandiser has charged or left out stays, and no order takes it a second time', async () => {
  const after = (sold: StoredOffer, id: number, costs: number) => {
    changeCosts(sold, costs)
    return charges(id)[0]
  }
  const none = order('own charge', 0)
  const charged = await ship(100, [none], 15)
  // His 15 count towards the order's costs: costs of 15 add nothing, and costs of 40 add only 25.
  expect([0, 15, 40].map((costs) => after(none, charged, costs))).toEqual([15, 15, 40])

  // The discount that he gives by himself isn't charged by the next shipment.
  const kind = order('own discount', 0)
  expect(charges(await ship(50, [kind], -20), await ship(50, [kind]))).toEqual([-20, 0])

  const left = order('left out', -50)
  const without = await ship(100, [left], 50)
  // The 50 of credit left out stay out, so -60 brings only -10. Costs of -5 give -5, not a charge
  // of 45.
  expect([-50, -60, -5].map((costs) => after(left, without, costs))).toEqual([0, -10, -5])

  // Nor does it come back when the order was changed meanwhile, and is approved again.
  const refused = order('refused', 480)
  const less = await ship(100, [refused])
  offers.save({ id: refused.id, approve_state: offerStates.refused })
  // Edited while the order is refused: the 80 taken off here must still be left out after
  // approval.
  await change(less, 400, 100)
  offers.save({ id: refused.id, approve_state: offerStates.passed })
  expect(after(refused, less, 480)).toBe(400)

  // What a deleted shipment had taken over is open again, whatever another one charges.
  const planned = order('planned anew', 480)
  const [first, other] = [await ship(50, [planned]), await ship(50, [planned], 20)]
  await ask(merchandiser, `waybill/delWaybill?id=${first}`)
  // The costs stay the same, but this shares them out again. The 480 wait because the 50 pieces
  // freed by the deletion are worth 500.
  changeCosts(planned, 480)
  expect(charges(other, await ship(50, [planned]))).toEqual([20, 480])
})

test('shipments of an earlier version keep what they charge until their orders change', async () => {
  const [left, added] = [order('left out earlier', 480), order('added earlier', 0)]
  const ids = [await ship(100, [left], -480), await ship(100, [added])]
  // Writes the charge of 20 straight into the records, in both the shipment and its fees, without
  // the service noting it on the order.
  waybills.save({ id: ids[1], freight: 20 })
  waybillFees.add({ waybillid: ids[1], offer_id: added.id, fright: 20 })
  for (const { id } of [left, added]) offers.save({ id, leftOutCosts: undefined, formerCosts: undefined })
  // Has to run after the two fields are cleared, as it works on orders that lack them.
  keepFormerCharges()
  await change(ids[0], 0, 100)
  changeCosts(added, 0)
  expect(charges(...ids)).toEqual([0, 20])
  // Only the rise from 480 to 500 is charged, and the 480 left out before stay out.
  changeCosts(left, 500)
  expect(charges(...ids)).toEqual([20, 20])
})
