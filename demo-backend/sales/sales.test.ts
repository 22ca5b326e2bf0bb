/*
 * Sends requests to the demo service as one of several numbered users and compares the answers
 * with the stored records. Most scenarios save an offer or order, then read its detail, its
 * approvals or its table row to see what the request really changed. Older or shipped documents
 * are placed directly with the seed helpers, because saving through the service would not give
 * them a past date or a fixed state. Refusals arrive as plain message texts, not as errors.
 * Several tests change company settings or user rights for a while and set them back at the end,
 * so the order of these steps matters.
 */
import { beforeAll, expect, test } from 'vitest'
import writeSheet from 'write-excel-file/node'
import { offerTypes } from '../../src/foundation/util/stateCodes'
import type { OfferDetail } from '../../src/sales/sales.types'
import { companies, companyProducts } from '../customers/records'
import { approvalsOf, openApprovalsOf } from '../flow/approvals'
import {
  claims,
  offerCosts,
  offerProducts,
  offers,
  products,
  productUnits,
  purchases,
  waybillProducts,
  type StoredWaybillLine,
} from '../flow/records'
import { factsOfOffers } from '../flow/facts'
import { leftToBuy } from '../flow/goodsToBuy'
import { offerFigures } from '../flow/sums'
import { accountingConfigs, rateOf } from '../flow/terms'
import { messages } from '../messages'
import { orgset, orgsets, users } from '../seed/organisation'
import {
  addApproval,
  addDispatch,
  addOrder,
  addPayment,
  addPurchase,
  addReceipt,
  addStock,
  addWaybill,
  boughtOf,
  linesOf,
  neededFor,
  shippedOf,
} from '../seed/documents'
import { daysAgo, now, today } from '../time'
import { useDemoService } from '../useDemoService'

const { ask } = useDemoService()
// The callback reads manager, which is declared further down. That works because hooks run after
// the whole module has been evaluated. `void` drops the result of save, since vitest would treat a
// function returned from beforeAll as a cleanup step.
beforeAll(() => void users.save({ id: manager, auths: [305, 1001] }))

/**
 * The names stand for user ids. They skip 7, so finance is 8.
 */
const [admin, manager, sales, sales2, merchandiser, buyer, finance] = [1, 2, 3, 4, 5, 6, 8]
/**
 * Looks up the first company of the salesperson at the time of the call. If there were none,
 * reading the id would throw.
 */
const ownCustomer = () => companies.find(({ user_id }) => user_id === sales)!.id

/**
 * Suits requests that are expected to succeed. A refusal would be a text despite the declared
 * type, so tests of refused reading call `ask` themselves.
 */
const detail = (userId: number, id: number): Promise<OfferDetail> =>
  ask(userId, `offer/getOfferDetailbyid?withunit=1&id=${id}`)

/**
 * delivery is a text here on purpose: the saved offer is expected to hold the number 30.
 */
const head = { type: 1, currencyEname: 'USD', exchange_rate: 7.1, market: '出口', delivery: '30' }
/** A line whose recommended price is 4.2. Salespeople may give 3 % off, holders of the first approval right 6 %. */
const bottle = (price: number) => ({
  product_id: 3,
  productCname: '不锈钢保温瓶',
  amount: '100',
  beishu: 1,
  price,
  purchase: null,
})
/**
 * A positive amount is a charge to the customer, a negative one a discount.
 */
const cost = (salemoney: number) => ({ cname: '海运费', ename: 'Ocean freight', salemoney })

// The columns are the case, the user who saves, what differs from the default body, the expected
// approve_state and the expected reply code. State 4 comes with code 4, 5 or 7, depending on how
// the approval came about. The prices sit on both sides of the limits: 4.2 × 0.97 = 4.074, where
// 4.07 still passes and 4.06 doesn't; 4.2 × 0.94 = 3.948, where 3.95 passes and 3.94 doesn't.
test.each([
  ['a draft', sales, { isDraft: true, productlist: [] }, 0, '0'],
  ['costs wait for the merchandiser', sales, { costlist: [cost(30), cost(-50)] }, 1, '1'],
  ['costs wait for the user, a merchandiser', merchandiser, { costlist: [cost(30)] }, 1, '2'],
  ['a discount alone needs no confirmation of costs', sales, { costlist: [cost(-50)] }, 4, '4'],
  ['approved by the higher right', admin, { productlist: [bottle(1)] }, 4, '5'],
  ['approved by the first right, within its discount', manager, { productlist: [bottle(3.95)] }, 4, '7'],
  [
    'a price below the discount of the first right',
    manager,
    { productlist: [bottle(3.94)], approveUserid: admin },
    3,
    '6',
  ],
  ['approved at the recommended price', sales, { productlist: [bottle(4.07)] }, 4, '4'],
  ['a price below the recommended one', sales, { productlist: [bottle(4.06)], approveUserid: manager }, 3, '6'],
  ['an approver without the right', sales, { productlist: [bottle(1)], approveUserid: sales }, 7, '8'],
])('the state of a saved offer: %s', async (_case, userId, more, state, code) => {
  // `more` is spread last, so a case can replace the product list. Otherwise the line costs 5,
  // above the recommended 4.2, and only the costs of the case can hold the offer up.
  const reply = await ask(userId, 'offer/save', { offer: head, productlist: [bottle(5)], ...more })
  expect(reply.code).toBe(code)
  const { offer } = await detail(userId, reply.id)
  expect(offer).toMatchObject({ approve_state: state, delivery: 30, user_id: userId })
  expect(offer.offer_number).toMatch(/^QT\d{9}$/)
  // An approval may exist only in state 3, and then for the chosen user alone. In the last case of
  // the table an approver was named, but without the right no approval is created for them.
  const waits = approvalsOf('offer', reply.id).map(({ approveUserid }) => approveUserid)
  expect(waits).toEqual(state === 3 ? [(more as { approveUserid: number }).approveUserid] : [])
})

test('a product priced in dollars has this price in every dollar offer, whatever the exchange rate', async () => {
  // With discount_low at 0 there is no room below the price, so even a small conversion error
  // would change the result of the save below.
  const priced = { price_type: 1 as const, price: 2.6, currency: 'USD', discount_low: 0 }
  // The undefined id replaces the one copied from product 1, so that a new product is added and
  // product 1 stays as it is.
  const { id } = products.add({ ...products.get(1)!, ...priced, id: undefined as never })
  // Asks for the upper recommended price in a given currency and rate. In dollars it must be 2.6
  // even at a rate of 9. For a currency worth two dollars it is 2.6 / 2 = 1.3.
  const costs = async (offerCurrencyEname: string, offerExchangeRate: number) =>
    (await ask(sales, 'offer/getRecommendPrice', { productid: id, amount: 1, beishu: 1, offerCurrencyEname, offerExchangeRate })).price_high // prettier-ignore
  expect([await costs('USD', 9), await costs('EUR', 2 * rateOf('USD'))]).toEqual([2.6, 1.3])
  // The offer uses a rate of 5. If the price went through the base currency at a dollar rate of
  // about 7.1, the recommendation would be 2.6 × 7.1 / 5 ≈ 3.69, and 2.6 would have to wait for
  // approval.
  const line = { ...bottle(2.6), product_id: id }
  const { code } = await ask(sales, 'offer/save', { offer: { ...head, exchange_rate: 5 }, productlist: [line] })
  expect(code).toBe('4')
})

test('a transistor for USD 0.0155 is recommended, approved and compared with its cost at this price', async () => {
  // Prices this small show whether something rounds to cents too early: 0.0155 would become 0.02.
  const priced = { price_type: 1 as const, price: 0.0155, currency: 'USD', purchase: 0.071, purchaseCurrency: 'CNY' }
  const { id } = products.add({ ...products.get(3)!, ...priced, production_cost: null, id: undefined as never })
  const query = { productid: id, amount: 1, beishu: 1, offerCurrencyEname: 'USD', offerExchangeRate: 7.1 }
  const recommended = await ask(sales, 'offer/getRecommendPrice', query)
  // The lower price is the 3 % that salespeople may give: 0.0155 × 0.97 = 0.015035. It is expected
  // without rounding.
  expect(recommended).toEqual({ price_low: 0.015035, price_high: 0.0155 })
  const save = (price: number) =>
    ask(sales, 'offer/save', { offer: head, productlist: [{ ...bottle(price), product_id: id }], approveUserid: manager }) // prettier-ignore
  const [{ code, id: offer }, cheaper] = [await save(0.0155), await save(0.015)]
  // 0.0155 is the recommended price and passes; 0.015 is just below 0.015035 and has to wait.
  expect([code, cheaper.code]).toEqual(['4', '6'])
  // price_exw is the purchase price in the currency of the offer: 0.071 / 7.1 = 0.01.
  expect((await detail(admin, offer)).productlist[0]).toMatchObject({ price: 0.0155, price_exw: 0.01 })
})

// A missing profit rate and a rate of 0 must stay apart. With 0, the purchase price itself is
// recommended: 71 / 7.1 = 10, so a sale at 10 passes. With null there is no recommendation, the
// answer is 0, and the same sale needs approval.
test.each([
  ['without a profit rate', null, 0, '6'],
  ['with a profit rate of 0', 0, 10, '4'],
])('a product %s, sold at its purchase price', async (_case, basic_profit, recommended, code) => {
  const fields = { price_type: 2 as const, price: null, basic_profit, purchase: 71, purchaseCurrency: 'CNY' }
  const { id } = products.add({ ...products.get(3)!, ...fields, production_cost: null, id: undefined as never })
  const query = { productid: id, amount: 1, beishu: 1, offerCurrencyEname: 'USD', offerExchangeRate: 7.1 }
  expect(await ask(sales, 'offer/getRecommendPrice', query)).toMatchObject({ price_high: recommended })
  const productlist = [{ ...bottle(10), product_id: id }]
  expect(await ask(sales, 'offer/save', { offer: head, productlist, approveUserid: manager })).toMatchObject({ code })
})

// An emptied price field sends an empty text, which Number would turn into 0. The line would then
// look like free goods instead of one without a price.
test('a missing price in a draft is not stored as 0', async () => {
  const { id } = await ask(sales, 'offer/save', {
    offer: head,
    productlist: [{ ...bottle(1), price: '' }],
    isDraft: true,
  })
  expect((await detail(sales, id)).productlist[0].price).toBeNull()
})

test('an approved offer needs approval again after a change of price, unless the company allows changes', async () => {
  const approved = (type: number) => ask(sales, 'offer/save', { offer: { ...head, type }, productlist: [bottle(5)] })
  // Sends back the whole stored detail with a new price on its lines, as an editor would, and
  // returns the resulting state.
  const cheaper = async (id: number, price: number) => {
    const stored = await detail(sales, id)
    const productlist = stored.productlist.map((line) => ({ ...line, price }))
    await ask(sales, 'offer/save', { ...stored, productlist, approveUserid: manager })
    return offers.get(id)!.approve_state
  }
  const { id } = await approved(1)
  // The price is the same as before, so this save must not cost the offer its approval.
  expect(await cheaper(id, 5)).toBe(4)
  expect(await cheaper(id, 1)).toBe(3)
  orgsets.save({ id: 1, autoReviewWhenEditOffer: true })
  // Needs a fresh offer, because the first one is waiting for approval by now.
  expect(await cheaper((await approved(1)).id, 1)).toBe(4)
  orgsets.save({ id: 1, autoReviewWhenEditOffer: false })
})

test('an offer waits for the chosen approver, also after changes; if the approver has left, it goes to another one', async () => {
  const body = { offer: head, productlist: [bottle(1)], approveUserid: manager }
  const { id } = await ask(sales, 'offer/save', body)
  // The id is part of the result so that the test can tell an approval that was kept from one that
  // was replaced.
  const waits = () =>
    approvalsOf('offer', id).map((approval) => [approval.id, approval.approveUserid, approval.submitRemark])
  // Reads the detail anew before each save, so that a change builds on the result of the previous
  // one.
  const saved = async (more: object) => {
    const stored = await detail(sales, id)
    await ask(sales, 'offer/save', { ...stored, ...more })
    return waits()
  }
  const [[first]] = waits()
  // Saving without a change must keep the very same approval, hence the comparison with its id. In
  // the checks that follow, the id may be any number.
  expect(await saved({})).toEqual([[first, manager, '']])
  expect(await saved({ approvedesc: 'Urgent' })).toEqual([[expect.any(Number), manager, 'Urgent']])
  // A new offer at this price would need no approval.
  expect(await saved({ productlist: [bottle(5)] })).toEqual([[expect.any(Number), manager, 'Urgent']])
  expect(await saved({ approveUserid: admin })).toEqual([[expect.any(Number), admin, 'Urgent']])
  // Gives the offer back to the manager first. Otherwise it would already be with the admin, and
  // the next check would prove nothing about an approver who has left.
  await saved({ approveUserid: manager })
  users.save({ id: manager, state: 0 })
  expect(await saved({ approveUserid: admin })).toEqual([[expect.any(Number), admin, 'Urgent']])
  users.save({ id: manager, state: 1 })

  // Two managers with the same right are not each other's superiors.
  const before = [manager, sales2].map((id) => ({ id, auths: users.get(id)!.auths }))
  // Gives both users identical rights. The manager's approver must then be the admin, not the
  // equally entitled colleague. Saving `before` again restores the former rights.
  for (const user of before) users.save({ ...user, auths: [305, 1002] })
  expect(await ask(manager, 'offer/getApproveUser')).toMatchObject({ approveUserid: admin })
  before.forEach((user) => users.save(user))
})

test('orders need no approval below a limit, or at prices that were approved lately, but beyond a credit limit', async () => {
  // Takes a customer without a credit limit, since the test sets one itself later on.
  const { id: company_id } = companies.find(({ user_id, creditLimit }) => user_id === sales && !creditLimit)!
  const order = async (price: number, more = {}) => {
    const offer = { ...head, type: 3, company_id, ...more }
    const { id } = await ask(sales, 'offer/save', { offer, productlist: [bottle(price)], approveUserid: manager })
    return offers.get(id)!.approve_state
  }
  // 100 bottles for 1 each are far below the recommended price, yet the order passes because it is
  // small. The limit is checked along with it, so that a changed default shows up here.
  expect([await order(1), orgset().offerExemptionLimit]).toEqual([4, 5000])
  // Without the exemption, the same order has to wait. From here on, approval can't come from the
  // small amount.
  orgsets.save({ id: 1, offerExemptionLimit: 0 })
  expect(await order(1)).toBe(3)
  // The admin's quotation is approved at once and makes 1 a known price for this customer. An
  // order at 1 then passes, but one at 0.9 goes below what was approved.
  const quotation = await ask(admin, 'offer/save', { offer: { ...head, company_id }, productlist: [bottle(1)] })
  expect([offers.get(quotation.id)!.approve_state, await order(1), await order(0.9)]).toEqual([4, 4, 3])
  // The price of 5 is fine in both orders. The second one waits because its payment terms grant 30
  // days of credit.
  expect([await order(5), await order(5, { paymentCname: '放账30天' })]).toEqual([4, 3])
  // The order is worth 100 × 5 × 7.1 = 3550 in the base currency, which is above 3000.
  orgsets.save({ id: 1, orderMoneyLimit: 3000 })
  expect(await order(5)).toBe(3)
  orgsets.save({ id: 1, orderMoneyLimit: 50000 })
  // With a credit limit of 1, an order without days of credit still passes, while the same order
  // with payday 30 goes beyond the limit.
  companies.save({ id: company_id, creditLimit: 1 })
  expect([await order(5), await order(5, { payday: 30 })]).toEqual([4, 3])

  // Bank fees count as paid.
  const used = async () => (await ask(manager, `company/getCreditLimit?id=${company_id}`)).usedCreditLimit
  const before = await used()
  const sold = addOrder('charged', { company_id, gmt_create: daysAgo(3), payday: 30 }, [{ product_id: 1, amount: 100, price: 2 }]) // prettier-ignore
  const receipt = addReceipt('charged', { money: 180, registrationDate: today() })
  // The order is worth 100 × 2 = 200. The customer's 180 and the bank's 20 settle it in full, so
  // the credit in use must return to its former value.
  const target = { type: 1, targetid: sold.id, money: 180, serviceMoney: 20 }
  await ask(sales, 'collect/receive', { collectId: receipt.id, targetlist: [target] })
  // The number of claims shows that the receipt was really booked on the order.
  expect([claims.by('offer_id', sold.id).length, await used()]).toEqual([1, before])
})

/**
 * Saves an order for pens that cost CNY 2.4 and sell for USD 0.59, after a quotation. Returns whether the order is approved.
 * The lines "1000 × 0.5 + 10 × 6 × 12" are 1000 pens for 0.5 each, and 10 dozen for 6 a dozen.
 */
async function orderPens(ordered: string, quoted = '') {
  // A new customer and a new product for each call keep prices approved in one case from counting
  // in the next. The credit limit is cleared as well, so that it plays no part.
  const company_id = companies.add({ ...companies.get(ownCustomer())!, id: 0, name: 'Pens', creditLimit: 0 }).id
  const priced = { price_type: 1 as const, price: 0.59, currency: 'USD', purchase: 2.4, purchaseCurrency: 'CNY' }
  const { id: product_id } = products.add({ ...products.get(3)!, ...priced, production_cost: null, id: 0 })
  const save = async (user: number, type: number, lines: string) => {
    // A part has two or three numbers, and a missing third one means single pieces. "10 × 6 × 12"
    // becomes amount 10, price 6 and beishu 12.
    const productlist = lines.split(' + ').map((line) => {
      const [amount, price, beishu = 1] = line.split(' × ').map(Number)
      return { ...bottle(price), product_id, amount, beishu }
    })
    const offer = { ...head, type, company_id }
    const { id } = await ask(user, 'offer/save', { offer, productlist, approveUserid: manager })
    return offers.get(id)!.approve_state === 4
  }
  // The admin saves the quotation, so it is approved without waiting. It has to come before the
  // order, which can only rely on prices that are already approved.
  if (quoted) await save(admin, 1, quoted)
  return save(sales, 3, ordered)
}

// 10000 pens for 0.059 bring 590 × 7.1 = 4189, below the limit of 5000, but they cost 24000, so
// their amount alone must not let them pass. The same slip with 100000 pens brings 41890, which is
// below 50000, while the loss is almost 200000. At 0.5 a pen brings 3.55 against a cost of 2.4, so
// nothing is lost. Three free pens lose just 7.2.
test.each([
  ['a slipped decimal point', '10000 × 0.059', 0, false],
  ['a slipped decimal point in a larger order, with automatic approval', '100000 × 0.059', 1, false],
  ['a large order, with automatic approval', '10000 × 0.5', 1, true],
  ['a small order with an ordinary discount', '1000 × 0.5', 0, true],
  ['free samples', '3 × 0', 0, true],
])('what an order loses below its costs counts towards the limits: %s', async (_case, ordered, automatic, approved) => {
  // The limit and the automatic approval must be set before the order is saved, since they decide
  // its state during the save.
  orgsets.save({ id: 1, offerExemptionLimit: 5000, orderAutoApprove: automatic as 0 | 1 })
  expect(await orderPens(ordered)).toBe(approved)
  orgsets.save({ id: 1, orderAutoApprove: 0 })
})

// A quoted price holds for its quantity, counted in single pens: 400 dozen at 6 are 4800 pens at
// 0.5. Lines at the same price add up, so 800 + 800 reach the quoted 1600. Free goods count in
// proportion: 20 per 1000 allows 40 per 2000, but 3 free samples allow neither a lower price nor
// 10000 free pens.
test.each([
  ['the price of a larger quantity', '5000 × 0.5 + 50000 × 0.4', '5000 × 0.4', false],
  ['the price of this quantity, quoted in dozens', '10 × 6.6 × 12 + 400 × 6 × 12', '4800 × 0.5', true],
  ['nearly the only quantity', '1000 × 0.5 + 3 × 0', '900 × 0.5', true],
  ['a quantity in two lines', '800 × 0.55 + 1600 × 0.5', '800 × 0.5 + 800 × 0.5', true],
  ['plain and printed goods', '1000 × 0.5 + 1000 × 0.55', '1000 × 0.5 + 1000 × 0.55', true],
  ['a lower price after free samples', '1000 × 0.5 + 3 × 0', '1000 × 0.4', false],
  ['free spare parts', '1000 × 0.5 + 20 × 0', '1000 × 0.5 + 20 × 0', true],
  ['twice the goods, with twice the spare parts', '1000 × 0.5 + 20 × 0', '2000 × 0.5 + 40 × 0', true],
  ['a load of free goods after free samples', '1000 × 0.5 + 3 × 0', '10000 × 0', false],
])('an order needs no approval at quoted prices: %s', async (_case, quoted, ordered, approved) => {
  // With no exemption for small orders, an order below the recommended price can pass only because
  // of the quotation.
  orgsets.save({ id: 1, offerExemptionLimit: 0 })
  expect(await orderPens(ordered, quoted)).toBe(approved)
  orgsets.save({ id: 1, offerExemptionLimit: 5000 })
})

test('an approved order still counts while a change waits: only new costs are confirmed, and its shipment follows', async () => {
  const company_id = ownCustomer()
  // Starts with an order that is already approved, with one line and one cost, so that the later
  // saves are changes to a running order.
  const order = addOrder(
    'running',
    { company_id, gmt_create: daysAgo(3), approve_state: 5 },
    [{ product_id: 1, amount: 100, price: 1.435 }],
    [{ salemoney: 30 }],
  )
  const { id } = order
  // Ships 40 of the 100 pieces. Its line shows below whether a new price reaches shipments that
  // already exist.
  const shipment = addWaybill('running', { created: daysAgo(2) }, [{ line: linesOf(order)[0], count: 40 }])
  // Changes the price, the cost or a field of the offer on top of what is stored. The fee stays at
  // 30 unless a call names another, so price changes don't bring up the confirmation of costs.
  const save = async (price: number, { fee = 30, ...more }: { fee?: number; payment_detail?: string } = {}) => {
    const { offer, productlist, costlist } = await detail(sales, id)
    return ask(sales, 'offer/save', {
      offer: { ...offer, ...more },
      productlist: productlist.map((line) => ({ ...line, price })),
      costlist: [{ ...costlist[0], salemoney: fee }],
      approveUserid: manager,
    })
  }
  const waits = () => approvalsOf('offer', id).filter(({ state }) => state === 'waits')
  // Tells whether the order is still among the facts on which the figures for orders are based.
  const counted = () => factsOfOffers(offerTypes.order).some((fact) => fact.id === id)
  // Sets both limits to 0, so that the changed order can't be approved just because of its size.
  orgsets.save({ id: 1, offerExemptionLimit: 0, orderMoneyLimit: 0 })

  expect([await save(1.495), counted()]).toEqual(['6', true])
  const [first] = waits()
  // A second change while the first one waits replaces the approval instead of adding another.
  await save(1.495, { payment_detail: '100% after 120 days' })
  expect(waits()).toMatchObject([{ approveUserid: manager }])
  // The id of the replaced approval is no longer accepted, so nobody can approve terms that have
  // changed in the meantime. The answer says that the approval doesn't exist.
  expect(await ask(manager, 'manager/approveOffer', { id: first.id, state: 3 })).toBe('审核记录不存在')
  const price = () => shippedOf(shipment)[0].price
  // The shipment keeps the approved price while the change waits. It takes over 1.495 only after
  // the approval, which also brings the order back to state 5.
  expect(price()).toBe(1.435)
  await ask(manager, 'manager/approveOffer', { id: waits()[0].id, state: 3 })
  expect([price(), offers.get(id)!.approve_state]).toEqual([1.495, 5])

  // Picks the messages about this order that mention an added charge. There must be none until the
  // fee really rises.
  const notices = () => messages.filter(({ text, sourceid }) => sourceid === id && text.includes('加收了费用'))
  expect(notices()).toEqual([])
  // Raising the fee from 30 to 50 needs the merchandiser's confirmation (code 1), but no approval,
  // and the order goes on counting.
  expect([await save(1.495, { fee: 50 }), waits(), counted()]).toEqual(['1', [], true])
  expect(notices()).toMatchObject([{ userId: merchandiser }])
  const [fee] = offerCosts.by('offer_id', id)
  // The merchandiser confirms 60, more than was asked for. A later fee of 60 is covered by this
  // and needs no further confirmation.
  await ask(merchandiser, 'offer/confirmCost', { offerid: id, costlist: [{ ...fee, mermoney: 60 }] })
  expect(await save(1.495, { fee: 60 })).not.toBe('1')
  orgsets.save({ id: 1, offerExemptionLimit: 5000, orderMoneyLimit: 50000 })
})

test('buyers and approvers of an order may read it, but only those who work on it may change and ship it', async () => {
  const { id, user_id } = addOrder('read', { company_id: ownCustomer(), gmt_create: daysAgo(3) }, [
    { product_id: 1, amount: 10 },
  ])
  // sales2 can read the order just because of this approval, whereas the buyer needs no entry of
  // their own.
  addApproval('offer', id, [user_id, sales2], daysAgo(3))
  const expected = { offer_id: id, receiving_money: 1, oper_date: today() }
  for (const reader of [buyer, sales2]) {
    expect((await detail(reader, id)).offer.id).toBe(id)
    // The four requests are sent together and then checked one by one. Each must be refused for
    // lack of rights, although reading worked just before.
    for (const request of [
      ask(reader, 'waybill/createWaybillbyOrder', { id, deliveryDate: today() }),
      ask(reader, 'offer/addPreReceving', expected),
      ask(reader, 'offer/updateMers', { offerid: id, mers: String(merchandiser) }),
      ask(reader, 'offer/addOfferComment2', { offer_id: id, content: '…' }),
    ])
      expect(await request).toContain('您没有权限')
  }
})

test('a new base currency converts exchange rates, profits, limits and purchase prices', async () => {
  const order = offers.find(({ type, currencyEname }) => type === 3 && currencyEname === 'USD')!
  // The profit has to be computed before the switch, because the ratio of the old to the new one
  // gives the conversion rate.
  const before = offerFigures(order)
  const limit = orgset().orderMoneyLimit as number
  await ask(admin, 'setting/updateOrgset?key=basicCurrency&value=USD')
  const unit = before.total_profit_order / offerFigures(offers.get(order.id)!).total_profit_order
  // A precision of 0 accepts a difference below 0.5, so the exact rate may vary a little.
  expect(unit).toBeCloseTo(7.1, 0)
  expect(offers.get(order.id)!.exchange_rate).toBe(1)
  // A precision of -2 accepts a difference below 50, which leaves room for a converted limit that
  // was rounded.
  expect(Number(orgset().orderMoneyLimit)).toBeCloseTo(limit / unit, -2)

  // A purchase price still entered in CNY must be stored in the new base currency, at about 28.8 /
  // 7.1 ≈ 4.06.
  const line = { ...bottle(5), purchase: 28.8, purchaseCurrency: 'CNY' }
  const { id } = await ask(admin, 'offer/save', { offer: { ...head, exchange_rate: 1 }, productlist: [line] })
  const [stored] = offerProducts.by('offer_id', id)
  expect([stored.purchase, stored.purchaseCurrency]).toEqual([expect.closeTo(28.8 / unit, 0), 'USD'])
  // Switches back so that the amounts below are in CNY again. The order's rate must return to
  // about its former value, too.
  await ask(admin, 'setting/updateOrgset?key=basicCurrency&value=CNY')
  expect(offers.get(order.id)!.exchange_rate).toBeCloseTo(order.exchange_rate, 0)
})

test('saving an approved order keeps its approval and hidden prices; lines on a shipment can not be removed', async () => {
  const company = companies.find(({ user_id }) => user_id === sales)!
  // The second right lets the salesperson see purchase prices. The test takes it away and gives it
  // back to compare both views.
  users.save({ id: sales, auths: [305, 505] })
  const { id } = await ask(sales, 'offer/save', {
    offer: { ...head, type: 3, company_id: company.id },
    productlist: [bottle(5), { ...bottle(6), amount: 7 }],
    costlist: [cost(-1)],
  })
  const stored = await detail(sales, id)
  const [first, second] = stored.productlist
  expect(first).toMatchObject({
    purchase: 28.8,
    purchaseCurrency: 'CNY',
    sort: 0,
    unitlist: [{ beishu: 1 }, { beishu: 24 }],
  })

  users.save({ id: sales, auths: [305] })
  expect((await detail(sales, id)).productlist[0]).toMatchObject({ purchase: null, purchaseVisible: false })
  // Sends what a user without the right would send: the lines in a new order, one of them with an
  // empty purchase price. The null means "not shown to me" and must not erase the stored 28.8.
  const swapped = { ...stored, productlist: [second, { ...first, purchase: null }] }
  expect(await ask(sales, 'offer/save', swapped)).toBe('8')
  users.save({ id: sales, auths: [305, 505] })
  const { offer, productlist } = await detail(sales, id)
  // Read with the right again, the lines are in their new order and both still have their purchase
  // price.
  expect(productlist.map((line) => [line.id, line.purchase])).toEqual([
    [second.id, 28.8],
    [first.id, 28.8],
  ])
  expect(offer.approve_state).toBe(4)
  // Both lines are for the same product. The answer is the price of the line with 100 pieces, not
  // the 6 of the line with 7.
  expect(await ask(sales, `offer/getLastDealInfo`, { company_id: company.id, product_id: 3 })).toMatchObject({
    price: 5,
  })

  // Puts the full amount of the line on a shipment. From now on it can be neither removed nor
  // reduced, not even from 100 to 99.
  waybillProducts.add({ offerProductid: first.id, count: first.amount, beishu: 1 } as StoredWaybillLine)
  expect(await ask(sales, 'offer/save', { ...stored, productlist: [second] })).toContain('不能删除')
  const less = [{ ...first, amount: first.amount - 1 }, second]
  expect(await ask(sales, 'offer/save', { ...stored, productlist: less })).toContain('请先修改出运单')
  // The refused saves must leave nothing half done, so both lines are still there.
  expect((await detail(sales, id)).productlist).toHaveLength(2)
})

test('an order whose goods have left from free stock needs no purchase, but what is added to it later does', async () => {
  const gmt_create = daysAgo(3, '10:00')
  const about = { supplierid: 1, created: gmt_create }
  const goods = [5, 6].map((product_id) => ({ product_id, amount: 40 }))
  const order = addOrder('free stock', { company_id: ownCustomer(), gmt_create }, goods)
  const [line, other] = linesOf(order)
  /** The states of the order and, in its detail, of its lines. */
  const states = async () => {
    const { offer, productlist }: OfferDetail = await ask(sales, `offers/${order.id}/detail`)
    return [offer.purchaseState, ...productlist.map(({ purchaseState }) => purchaseState)]
  }
  // Buys goods that aren't meant for any order, then ships them for the given line and takes them
  // out of this stock. The order itself is never mentioned in the purchase.
  const send = (sold: typeof line, count: number) => {
    const [from] = boughtOf(addPurchase('free stock', about, [{ product_id: sold.product_id, count }]))
    const [shipped] = shippedOf(addWaybill('free stock', { created: gmt_create }, [{ line: sold, count }]))
    addDispatch('free stock', { createTime: gmt_create }, [{ line: shipped, from: addStock(from, gmt_create), count }])
  }
  // The first line is complete with its 40 pieces. The order stays at 0 because the second line
  // still needs everything.
  send(line, 40)
  expect(await states()).toEqual([0, 3, 0])
  // 30 of 40 pieces have left, so 10 are still missing and the line stays at 0.
  send(other, 30)
  expect(await states()).toEqual([0, 3, 0])
  // Buys the missing 10 for this order. Unlike the free stock, this purchase belongs to the line,
  // which moves to state 2 together with the order.
  const rest = { ...neededFor(other), count: 10 }
  const { id: purchaseid } = addPurchase('free stock', about, [rest])
  expect(await states()).toEqual([2, 3, 2])
  // The purchase loses its approval and no longer counts. When the last 10 leave from free stock,
  // the line is complete all the same.
  purchases.save({ id: purchaseid, approveState: 0, approved: false })
  send(other, 10)
  expect(await states()).toEqual([3, 3, 3])

  const stored = await detail(sales, order.id)
  // The copy is a new document, so its lines must start at 0 and not inherit what was bought for
  // the original.
  const copy: OfferDetail = await ask(sales, 'offer/importOffer', { id: order.id })
  expect(copy.productlist.map(({ purchaseState }) => purchaseState)).toEqual([0, 0])
  const productlist = stored.productlist.map((sold) => ({ ...sold, amount: 100 }))
  await ask(sales, 'offer/save', { ...stored, productlist })
  // Both lines now have 100 pieces, of which 40 have left: 100 - 40 = 60 remain to buy, and the
  // order is open again.
  expect(linesOf(order).map(leftToBuy)).toEqual([60, 60])
  expect(await states()).toEqual([0, 0, 0])
})

test('offers of colleagues can not be changed or copied, and a number can not be used twice', async () => {
  const { id } = await ask(sales2, 'offer/save', { offer: { ...head, offer_number: 'Q-7' }, isDraft: true })
  // The attempted change carries another number, so that a save that got through would be visible
  // in the stored offer.
  const offer = { ...head, id, offer_number: 'Q-8' }
  // The manager is refused as well, both when changing and when copying. The message names the
  // owner of the offer.
  for (const request of [
    ask(sales, 'offer/save', { offer, isDraft: true }),
    ask(manager, 'offer/save', { offer, isDraft: true }),
    ask(manager, 'offer/importOffer', { id }),
    ask(sales, `offer/getOfferDetailbyid?id=${id}`),
  ])
    expect(await request).toContain('此单据属于赵一鸣')
  expect(await ask(sales, 'offer/save', { offer: { ...head, offer_number: 'Q-7' } })).toBe('单号Q-7已被使用')
  expect((await detail(sales2, id)).offer.offer_number).toBe('Q-7')
  // The manager must not find an approval for the colleague's offer after the refused requests.
  expect(openApprovalsOf(users.get(manager)!, 'offer').some(({ targetid }) => targetid === id)).toBe(false)
})

test('a copied order has the number that the customer uses, and the prices of the order as the last ones', async () => {
  // offerCode2 is the customer's own number, which the copy has to keep.
  const about = { company_id: ownCustomer(), gmt_create: now(), offerCode2: 'PO-1' }
  const { id } = addOrder('copied', about, [{ product_id: 9, amount: 1, price: 7.77 }])
  const { offer, productlist } = await ask(sales, 'offer/importOffer', { id })
  expect([offer.offerCode2, productlist[0].lastDealPrice]).toEqual(['PO-1', 7.77])
})

test('without the right, rates, prices, costs and accounts can not be changed; used orders can not be deleted', async () => {
  const { id } = offers.find(
    ({ type, user_id, approve_state }) => type === 3 && user_id === sales && approve_state === 5,
  )!
  // Keeps the order as text, because a reference to the record could change along with it and hide
  // a difference.
  const before = JSON.stringify(offers.get(id))
  // Entries without a second element are sent without a body. The action is passed to expect as
  // its message, so a failure names the request.
  for (const [action, body] of [
    ['offer/updateExchangeRate', { id, exchangeRate: 9 }],
    ['offer/updateProductPrice', { id: offerProducts.by('offer_id', id)[0].id, value: 1 }],
    [`offer/setReceiveFinish?id=${id}`],
    [`offer/setCostFinish?id=${id}&type=1`],
    ['offer/account', { id, productlist: [] }],
    [`offer/clearCheckInfo?id=${id}`],
  ] as const)
    expect(await ask(sales, action, body), action).toBe('您没有权限执行此操作')
  // The answers differ by user: a colleague can't even see the order, the merchandiser may not
  // change it, and its owner is stopped because it is in use.
  expect(await ask(sales2, `offers/${id}/detail`)).toContain('您没有权限查看')
  expect(await ask(merchandiser, `offer/deloffer?id=${id}`)).toContain('您没有权限修改')
  expect(await ask(sales, `offer/deloffer?id=${id}`)).toContain('不能删除')
  expect(JSON.stringify(offers.get(id))).toBe(before)
})

test('the profit of an accounted order can not change until finance has cleared the accounting', async () => {
  const { id } = addOrder('closed', { company_id: ownCustomer(), gmt_create: daysAgo(9), commission: 5 }, [
    { product_id: 1, amount: 100, price: 5 },
  ])
  const receipt = addReceipt('closed', { money: 500, registrationDate: today() })
  const take = (money: number) =>
    ask(sales, 'collect/receive', { collectId: receipt.id, targetlist: [{ type: 1, targetid: id, money }] })
  // Claims 300 of the 500 received. The rest leaves room for another 100, so the later refusal
  // can't be due to a lack of money.
  await take(300)
  const [{ id: claimId }] = claims.by('offer_id', id)
  const { productlist } = await ask(finance, `offer/getCheckInfo?offer_id=${id}`)
  // The services of some companies list the lines without ids.
  const entered = productlist.map((line: object) => ({ ...line, id: undefined, actual_purchase: 2 }))
  await ask(finance, 'offer/account', { id, productlist: entered })
  // The accounting stores the total of the line: 100 pieces × 2 = 200.
  expect(offerProducts.by('offer_id', id)[0].accounted?.purchase).toBe(200)
  const { offer, productlist: lines } = await detail(sales, id)
  const save = (more: object, price = 5) =>
    ask(sales, 'offer/save', { offer: { ...offer, ...more }, productlist: lines.map((line) => ({ ...line, price })) })

  // Whatever would change the profit must give the same refusal: price, exchange rate, claims, the
  // receipt's rate and the purchase price. The message asks to clear the accounting first.
  for (const refused of [
    save({}, 4),
    save({ exchange_rate: 6 }),
    take(100),
    ask(sales, `collect/cancelReceiveMoney?id=${claimId}`),
    ask(finance, 'offer/updateExchangeRate', { id, exchangeRate: 6 }),
    ask(finance, 'collect/addCollect', { newreceive: { ...receipt, exchangeRate: 6 } }),
    ask(finance, 'offer/updateProductPrice', { id: lines[0].id, value: 1 }),
  ])
    expect(await refused).toBe(`${offer.offer_number}已经核算，请先清空其核算数据`)
  // A remark has no effect on the profit and can still be saved.
  expect(await save({ remark: 'Fragile' })).toBe('8')
  await ask(finance, `offer/clearCheckInfo?id=${id}`)
  // The same cancellation that was refused above works once the accounting is cleared.
  await ask(sales, `collect/cancelReceiveMoney?id=${claimId}`)
  expect([offers.get(id)!.remark, claims.by('offer_id', id)]).toEqual(['Fragile', []])
})

test('finance sees costs that are further above their estimate than the company allows', async () => {
  const { id, exchange_rate } = addOrder(
    'dear',
    { company_id: ownCustomer(), gmt_create: daysAgo(9) },
    [{ product_id: 1, amount: 100, price: 5 }],
    [{ salemoney: 300 }, { salemoney: -120 }],
  )
  const [line] = offerProducts.by('offer_id', id)
  offerProducts.save({ id: line.id, purchase: 2 })
  // Writes the actual cost straight to the line, which was estimated at 2, and returns the
  // percentage that finance sees.
  const above = async (price: number) => {
    offerProducts.save({ id: line.id, accounted: { unitPrice: price, purchase: price * 100, rebate: 0, duty: 0 } })
    return (await ask(finance, `offer/getCheckInfo?offer_id=${id}`)).offer.purchaseAbove
  }
  accountingConfigs.save({ id: accountingConfigs.rows[0].id, purchase_allow: 5, freight_allow: 5 })
  // 2.1 is exactly 5 % above 2 and still allowed, so the answer is null. 2.2 is 10 % above.
  expect([await above(1.5), await above(2.1), await above(2.2)]).toEqual([null, null, 10])

  // The customer's discount doesn't reduce the estimated freight.
  const freight = async (money: number) => {
    const charge = { type: '订单' as const, id, code: '', money: money * exchange_rate }
    addPayment(`freight ${money}`, { supplierid: 1, money: charge.money, created: daysAgo(1) }, [charge])
    return (await ask(finance, `offer/getCheckInfo?offer_id=${id}`)).offer.freightAbove
  }
  expect([await freight(300), await freight(30)]).toEqual([null, 10])
})

test.each(['', null, -1])('a purchase price of %j is refused, and the previous one stays', async (value) => {
  // Needs a line with a real purchase price; otherwise an accepted null or 0 could look like no
  // change.
  const { id, purchase } = offerProducts.find((line) => line.purchase! > 0)!
  expect(await ask(admin, 'offer/updateProductPrice', { id, value })).toBe('请输入正确的金额')
  expect(offerProducts.get(id)!.purchase).toBe(purchase)
})

test('a PI can not be deleted while an order refers to it', async () => {
  const { id: piid } = await ask(sales, 'offer/save', { offer: { ...head, type: 2 }, isDraft: true })
  // Only piid ties the order to the PI. Being a draft is enough to block the deletion.
  const { id } = await ask(sales, 'offer/save', { offer: { ...head, type: 3, piid }, isDraft: true })
  expect(await ask(sales, `offer/deloffer?id=${piid}`)).toBe('此PI已被订单关联，不能删除')
  // The order has to go first, because it blocks the deletion of its PI.
  for (const unused of [id, piid]) await ask(sales, `offer/deloffer?id=${unused}`)
  expect(offers.get(piid)).toBeUndefined()
})

// A sheet is refused if a column would change the unit price, whatever the notation: percentages,
// amounts, words, ticks, or a price per 1000. It is taken if the column has no effect (zero, a
// dash, per 1), if its heading merely starts with similar letters, as "Paper" does, or if it holds
// a date. "1000 PCS" passes when it is itself the unit of the line.
test.each<[heading: string, cell: string | number, isTaken: boolean, unit?: string]>([
  ['Discount %', 35, false],
  ['Discount %', 1, false],
  ['Discount percentage', 10, false],
  ['折扣金额（美元）', 2, false],
  ['折扣', '√', false],
  ['折扣（RMB）', 2, false],
  ['Discount (US$)', 2, false],
  ['折后单价', 17, false],
  ['折扣', '*', false],
  ['Per', '1,000', false],
  ['Disc.', '35,5 %', false],
  ['DISCOUNT', '10+5 %', false],
  ['折扣 Discount', '九折', false],
  ['Per', 100, false],
  ['Price per', '1000 pcs', false],
  ['Per', 'M', false],
  ['Discount rate', 0.35, false],
  ['Trade discount (USD)', 2.5, false],
  ['Discount %', '0 %', true],
  ['Per', 1, true],
  ['Per', '1 个', true],
  ['Per', '1000 PCS', true, '1000 PCS'],
  ['Discount', '-', true],
  ['Discount', '–', true],
  ['Discount', 'US$0.00', true],
  ['Discount', 'EUR 0.00', true],
  ['折扣金额', '0.00元', true],
  ['Disc diameter', 35, true],
  ['Paper', 80, true],
  ['Discontinued', 2026, true],
  ['Discount until', '2026-12-31', true],
])('an order sheet whose column “%s” holds %s is taken: %s', async (heading, cell, isTaken, unit) => {
  const { productCode, unitCname } = products.get(5)!
  // Makes "1000 PCS" a unit of the product, so that the price per 1000 PCS is the price of one
  // such unit.
  if (unit) productUnits.add({ productid: 5, cname: unit, ename: unit, beishu: 1000, remark: '', createTime: now() })
  const heads = ['Code', 'Unit', 'Qty', 'Unit price', heading]
  // The second line leaves the column empty. The last row has text in this column but no code, so
  // it must neither count as a discount nor become a line.
  const order = [heads, [productCode, unit ?? unitCname, 5, 19, cell], [productCode, unitCname, 5, 19, null], [null, null, null, null, 'VAT 19 %']] // prettier-ignore
  const packing = [['Code', 'Unit', 'Qty', 'Discount'], [productCode, unitCname, 10, 35]] // prettier-ignore
  const form = new FormData()
  // The second sheet has a discount of 35, yet the cases that are taken show that it doesn't
  // matter.
  const book = writeSheet([{ sheet: 'Order', data: order }, { sheet: 'Packing', data: packing }]) // prettier-ignore
  form.set('file', new File([new Uint8Array(await book.toBuffer())], 'order.xlsx'))
  const answer = await ask(sales, 'offer/importProduct', form)
  // The match needs exactly two lines, both with the price of 19 unchanged.
  if (isTaken) expect(answer).toMatchObject([{ price: 19 }, { price: 19 }])
  else expect(answer).toBe(`“${heading}”列会改变价格，请将单价改为一个单位的净价，并删除此列`)
})

test('a PDF is searched for product codes, a photo isn’t', async () => {
  const { id, productCode } = products.get(5)!
  const read = async (begin: string) => {
    const form = new FormData()
    // Both files are called scan.pdf, so only their first bytes tell them apart. latin1 writes
    // each character as one byte; UTF-8 would turn \xff into two and spoil the beginning of the
    // photo.
    form.set('file', new File([Buffer.from(`${begin}\xff\xfe${productCode}`, 'latin1')], 'scan.pdf'))
    return (await ask(sales, 'offer/importByImage', form)).productList
  }
  const [found, none] = await Promise.all([read('%PDF-1.7'), read('\xff\xd8\xff')])
  expect(found).toMatchObject([{ product_id: id }])
  expect(none).toEqual([])
})

test('an imported sheet can use the customer’s codes if they are unique, in small letters, too, and end with a row of totals', async () => {
  const company_id = ownCustomer()
  const [product, other] = products.rows
  // Gives the second product the customer's code K-7, while its own code stays different.
  const { id } = companyProducts.add({ company_id, productid: other.id, customerProductCode: 'K-7', createTime: 0 })
  const read = async () => {
    const form = new FormData()
    const rows = [
      ['物料编码', '单位', '数量'],
      ['K-7', other.unitCname, '5'],
      ['TOTAL', null, '5'],
    ]
    form.set('file', new File([new Uint8Array(await writeSheet(rows).toBuffer())], 'order.xlsx'))
    form.set('companyid', String(company_id))
    return ask(sales, 'offer/importProduct', form)
  }
  // One line is expected, so the row of totals was left out, and the text '5' became a number.
  expect(await read()).toMatchObject([{ product_id: other.id, amount: 5 }])
  // Now the first product has the same code in small letters, but the customer's own code takes
  // precedence.
  products.save({ id: product.id, productCode: 'k-7' })
  expect(await read()).toMatchObject([{ product_id: other.id }])
  // Without the customer's code, K-7 finds the product whose code is k-7, so capitals make no
  // difference.
  companyProducts.remove(id)
  expect(await read()).toMatchObject([{ product_id: product.id }])
  // Two products with the same code leave the choice open. The import must then name the
  // candidates instead of picking one.
  products.save({ id: other.id, productCode: 'K-7' })
  products.save({ id: product.id, productCode: 'K-7' })
  expect(await read()).toContain(`“K-7”有多个产品：${product.cname}`)
})
