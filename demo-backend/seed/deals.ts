/*
 * Generates random quotations, PIs and orders for one company, and follows older orders with a
 * shipment and, if money came in, a receipt. The age of the deal in days drives the rest:
 * approval, payment and shipping progress are derived from it, so the records of one deal agree
 * with each other. Amounts are carried from the offer to the waybill and on to the receipt. The
 * goods list and the small random and time helpers are exported too.
 */
import dayjs from 'dayjs'
import { offers, waybillReceives, waybills, type OfferProduct, type StoredCompany } from '../customers/records'
import { between, pick } from '../random'
import { daysAgo } from '../time'

export const goods: [name: string, model: string, spec: string, price: number][] = [
  ['Solar garden lantern', 'SL-120', '30 lm, warm white, 22 cm', 6.4],
  ['Rattan hanging chair', 'RC-08', 'PE rattan, steel frame, 150 kg', 58],
  ['Stainless steel bottle', 'SB-750', '750 ml, double wall', 4.2],
  ['Folding camping table', 'CT-60', '60 × 40 cm, aluminium', 17.5],
  ['LED string lights', 'LS-10M', '10 m, 100 LED, IP44', 3.9],
  ['Bamboo storage basket', 'BB-3', 'set of 3', 8.6],
  ['Parasol with crank', 'PU-300', '3 m, polyester 180 g', 34],
  ['Ceramic plant pot', 'CP-24', 'Ø 24 cm, matt grey', 5.1],
]

/**
 * The end is excluded: `below(3)` gives 0, 1 or 2, which fits array indexes.
 */
export const below = (end: number) => between(0, end - 1)
/**
 * Office hours, from 08:00 to 17:59.
 */
export const timeOfDay = () => `${String(8 + below(10)).padStart(2, '0')}:${String(below(60)).padStart(2, '0')}`
export const unix = (time: string) => dayjs(time).unix()
const cents = (amount: number) => Math.round(amount * 100) / 100

/** Quotations, PIs and orders with their shipments and receipts. */
export function addDeals(company: StoredCompany) {
  const age = dayjs().diff(company.gmt_create, 'day')
  // Level 1 gets 4 to 8 deals, level 2 gets 2 to 4, level 3 one or two, level 4 none or one. All
  // four numbers are drawn whatever the level, so a change of level doesn't shift the later random
  // values through this line.
  const usual = [4 + below(5), 2 + below(3), 1 + below(2), below(2)][company.levelid! - 1]
  const count = company.id === 1 ? 24 : usual
  for (let deal = 0; deal < count; deal++) {
    // At most `age - 1`, so a deal is younger than its company, and 700 days at the outside.
    const days = 1 + below(Math.min(age - 1, 700))
    // Prospects have been quoted at most.
    const type = company.levelid === 4 ? 1 : pick([3, 3, 3, 1, 2] as const)
    const products = Array.from({ length: 1 + below(3) }, (): OfferProduct => {
      const at = below(goods.length)
      const [name, model, spec, price] = goods[at]
      return { product_id: at + 1, name, model, spec, quantity: 100 * (1 + below(30)), unit: 'PCS', price }
    })
    const total_money = cents(products.reduce((sum, { quantity, price }) => sum + quantity * price, 0))
    const payday = company.allowDebt && below(2) ? pick([30, 60]) : 0
    const gmt_create = daysAgo(days, timeOfDay())
    // After 150 days, eleven of twelve deals are paid in full. The rest, like younger deals, have
    // paid nothing, 30% or everything.
    const paid = days > 150 && below(12) ? total_money : cents(total_money * pick([0, 0.3, 0.3, 1]))
    const offer = offers.add({
      type,
      offer_number: `${{ 1: 'QT', 2: 'PI', 3: 'SO' }[type]}${dayjs(gmt_create).format('YYMMDD')}${100 + offers.next}`,
      company_id: company.id,
      user_id: company.user_id,
      currencyEname: 'USD',
      rate: 7.1,
      total_money,
      receiveMoney: type === 3 ? paid : 0,
      approve_state: type === 3 || days > 20 ? 5 : pick([0, 3, 5]),
      gmt_create,
      payday,
      paymentCname: payday ? `OA ${payday} days` : 'T/T 30% deposit',
      delivery: pick([30, 45, 60]),
      products,
    })
    // The shipment starts 20 days after the order, so it is at least 6 days old here.
    if (type === 3 && days > 25) addWaybill(company, offer, days - 20)
  }
}

function addWaybill(company: StoredCompany, offer: ReturnType<typeof offers.add>, days: number) {
  const created = daysAgo(days, timeOfDay())
  const { total_money: totalPrice, receiveMoney, currencyEname, rate, payday, paymentCname, user_id } = offer
  // Up to 60 days, `step` grows by one every 8 days: day 6 gives 1, day 30 gives 4, day 60 gives
  // 8. `deliveryDate` is 14 days after creation and may lie ahead. `lirun` is 8% to 19% of the
  // total after conversion with `rate`.
  const waybill = waybills.add({
    waybillCode: `CY${dayjs(created).format('YYMMDD')}${100 + waybills.next}`,
    offer_id: offer.id,
    company_id: company.id,
    user_id,
    sysLabel: payday ? '账期' : '',
    currency: currencyEname,
    rate,
    totalPrice,
    receiveMoney,
    receiveState: receiveMoney >= totalPrice ? 2 : receiveMoney ? 1 : 0,
    step: days > 60 ? 8 : 1 + Math.floor(days / 8),
    deliveryDate: daysAgo(days - 14).slice(0, 10),
    sjzyDate: days > 16 ? daysAgo(days - 16).slice(0, 10) : '',
    createTime: unix(created),
    payday,
    paymentCname,
    lirun: cents(totalPrice * rate * (0.08 + below(12) / 100)),
  })
  if (!receiveMoney) return
  // One receipt covers everything received, dated a day (86400 seconds) after the shipment.
  waybillReceives.add({
    waybill_id: waybill.id,
    company_id: company.id,
    waybillCode: waybill.waybillCode,
    currencyEname,
    collectMoney: receiveMoney,
    money: receiveMoney,
    collectCode: `SK${dayjs(created).format('YYMMDD')}${100 + waybill.id}`,
    user_id,
    createTime: unix(created) + 86400,
    remark: '',
  })
}
