/*
 * Sends the demo service random but repeatable requests, built from the records that earlier
 * requests have left. `begin` has to run first: it sets the sender, notes for each collection
 * where new ids start, and seeds the random numbers. After that, each call of `act` draws a name
 * from a series and awaits that entry of `acts`. Most acts pick a row through `forRandom` and pass
 * their request to `ask`, which fails on any status but 200. Rows and forms seen earlier are kept
 * between acts, so some requests work with old data on purpose.
 */
import assert from 'node:assert/strict'
import { leftOf } from '../../src/foundation/util/decimals'
import { isApproved } from '../../src/foundation/util/stateCodes'
import { companies } from '../customers/records'
import { salaries } from '../finance/wages'
import { cents, roundFloat } from '../flow/amounts'
import { approvals } from '../flow/approvals'
import { unitsOf, usableStock } from '../flow/goods'
import { returnable } from '../flow/moves'
import * as flow from '../flow/records'
import { waybillFigures } from '../flow/shipments'
import { offerFigures, purchaseFigures, purchaseLineFigures } from '../flow/sums'
import { messages } from '../messages'
import { random, randomBetween, randomItem, restartRandom } from '../random'
import type { Collection, Row } from '../records'
import { orgsets, users } from '../seed/organisation'

/**
 * Eleven users do random acts. `flow/invariants.test.ts` checks the records after each one, and `npm run compare` plays the
 * same acts with two versions of the demo service.
 */
const [admin, manager, sales, sales2, merchandiser, buyer, inspector, finance, purchasing, payer, inspector2] = [
  1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11,
]
export const inspectors = [inspector, inspector2]

/**
 * Each call takes a number from the shared random sequence, even where the result then changes
 * nothing. Adding or removing a call therefore shifts the later choices of the same run.
 */
const chance = (percent: number) => randomBetween(1, 100) <= percent
/**
 * The short list makes equal quantities come up often, and 33.5 brings in a fraction.
 */
const amount = () => randomItem([1, 3, 7, 12, 33.5, 100, 240])
/**
 * Some prices have more digits than cents can hold, so totals need rounding: 7 × 0.0315 is 0.2205.
 */
const price = () => randomItem([0.0315, 1.435, 9.99, 33.3333, 120])

/** The first id after the example records, for each collection. */
const firstIds = new Map<unknown, number>()
/**
 * Depends on `begin` having stored a first id for this collection. Without one the comparison is
 * with undefined, which is false for each row, and the result is empty rather than an error.
 */
export const added = <T extends Row>(kind: Collection<T>) => kind.filter(({ id }) => id >= firstIds.get(kind)!)
/** Records as screens still show them, though colleagues may have changed or deleted them since. */
const outdated = new Map<unknown, Row[]>()
/**
 * Picks among the six newest added rows or, in about 15 of 100 cases, among up to ten copies kept
 * from earlier picks. The result is undefined while nothing has been added, so callers must allow
 * for that.
 */
function randomRecord<T extends Row>(kind: Collection<T>): T | undefined {
  const old = (outdated.get(kind) ?? []) as T[]
  const rows = old.length && chance(15) ? old : added(kind).slice(-6)
  // Chosen by its id, not by its place: another version of the service that has one record less mostly chooses the same.
  const key = random()
  // The rank is the fractional part of a product that depends only on the row's own id and the
  // key, so a missing row leaves the order of the others as it was. With key 0.5, ids 1, 2 and 3
  // give about 0.2, 0.4 and 0.6, and id 1 is taken. Without the added 0.1, a key of 0 would rank
  // all rows equally.
  const rank = ({ id }: Row) => (id * (key + 0.1) * 997) % 1
  const row = rows.toSorted((one, other) => rank(one) - rank(other))[0] as T | undefined
  // Cloned, so that later changes to the record don't reach the copy. The last nine and this one
  // make ten at most.
  if (row) outdated.set(kind, [...old.slice(-9), structuredClone(row)])
  return row
}
/**
 * Returns a function, so the row is chosen when the act is played and not when `acts` is built.
 * Without a row the act sends nothing and still counts as played.
 */
const forRandom =
  <T extends Row>(kind: Collection<T>, act: (row: T) => unknown) =>
  () => {
    const row = randomRecord(kind)
    return row && act(row)
  }

/**
 * Set by `begin`, so that each caller can bring its own way to reach the service. `ask` can't work
 * before that.
 */
let send: (userId: number, action: string, body?: object) => Promise<Response>
/**
 * Checks only the status, and names the action and body if it is wrong. An answer with empty
 * `Data` passes, and callers that need the data, such as `change order`, test for it themselves.
 */
export async function ask(user: number, action: string, body?: object): Promise<any> {
  const reply = await send(user, action, body)
  assert.equal(reply.status, 200, `${action} ${JSON.stringify(body)}`)
  return (await reply.json()).Data
}

/**
 * Draws one of the product's units and a new price at each call. Callers that pass an id keep the
 * product but may get another unit, so `beishu` can differ from that of the line they started
 * with.
 */
const goods = (product_id = randomItem([1, 2, 3, 4, 9])) => {
  const { cname: unitCname, ename: unitEname, beishu } = randomItem(unitsOf(flow.products.get(product_id)!))
  return { product_id, productCname: `${product_id}`, unitCname, unitEname, beishu, price: price(), vatrate: 13, rebaterate: 9 } // prettier-ignore
}
const dollars = { currencyEname: 'USD', exchange_rate: 7.1 }
const euros = { currencyEname: 'EUR', exchange_rate: 7.72 }
/**
 * Asks as the owner named in the row. If the row is an outdated copy, the order may have been
 * handed over since.
 */
const readOrder = ({ id, user_id }: flow.StoredOffer) => ask(user_id, `offer/getOfferDetailbyid?withunit=1&id=${id}`)
/** Records as open forms have them; a few forms were opened a while ago. */
const forms = new Map<string, object[]>()
/**
 * Returns the form just read or, in about one of ten cases, an earlier one of the same kind, which
 * may belong to another record. That can happen even if the new reading was empty. Both directions
 * are cloned because callers edit what they get: otherwise their edits would end up in the kept
 * forms. `old` is taken before the new form is added, so an old form is really from an earlier
 * reading.
 */
async function opened(kind: string, reading: Promise<any>): Promise<any> {
  const old = forms.get(kind) ?? []
  const read = await reading
  if (read) forms.set(kind, [...old.slice(-9), structuredClone(read)])
  return old.length && chance(10) ? structuredClone(randomItem(old)) : read
}
/**
 * The approver and the draft mark come after the spread, so they win over what an opened form
 * carries.
 */
const saveOrder = (seller: number, order: object) =>
  ask(seller, 'offer/save', { ...order, approveUserid: manager, isDraft: chance(3) })
const savePurchase = (order: object) => ask(buyer, 'purchase/save', { ...order, approveUserid: purchasing })

/**
 * The keys must match the `kind` of the approvals, as `decide` looks them up by it. An offer
 * carries the decision as a state, 3 or 4. The other two carry it in the action's name, so
 * `purchase(false)` gives `purchase/refusePurchaseApprove` and leaves `state` undefined.
 */
const decisions = {
  offer: (pass: boolean) => ['manager/approveOffer', pass ? 3 : 4] as const,
  purchase: (pass: boolean) => [`purchase/${pass ? 'pass' : 'refuse'}PurchaseApprove`] as const,
  payapply: (pass: boolean) => [`Payapply/${pass ? 'pass' : 'refuse'}PayapplyApprove`] as const,
}

/**
 * Needs the same keys as `decisions`.
 */
const superiors = {
  offer: 'manager/submitUpApprove',
  purchase: 'purchase/submitUpPurchaseApprove',
  payapply: 'Payapply/upPayapplyApprove',
}

/**
 * The last choice is undefined until an act has added a supplier, so a request may go out without
 * one. `randomRecord` runs at each call, whether or not its supplier is then chosen.
 */
const supplierid = () => randomItem([1, 2, randomRecord(flow.suppliers)?.id])

/**
 * The keys are the names that `series` lists and `act` returns. A new entry joins the series
 * `everybody` by itself, which changes what a given seed plays there.
 */
const acts: Record<string, () => unknown> = {
  'new customer': () =>
    ask(randomItem([sales, sales2]), 'company/addCompanyandContacts', {
      company: { name: `Customer ${companies.next}` },
    }),
  'merge customers': forRandom(companies, async ({ id: id1, name, user_id }) =>
    ask(user_id || admin, 'company/mergeCompany', { id1, id2: randomRecord(companies)?.id, data: { name } }),
  ),
  'delete customer': forRandom(companies, ({ id, user_id }) => ask(user_id || admin, `company/DelCompany2?id=${id}`)),
  'new supplier': () =>
    ask(buyer, 'supplier/addSupplierandContact', {
      supplier: { companyName: `Supplier ${flow.suppliers.next}`, country_code: 'CN' },
    }),
  'delete supplier': forRandom(flow.suppliers, ({ id }) => ask(buyer, `supplier/delSupplier?id=${id}`)),

  order() {
    const seller = randomItem([sales, sales2])
    const ownCustomers = companies.by('user_id', seller).slice(0, 2)
    // Up to two of the seller's own customers compete with one that any act may have added. While
    // none is added, the seller's first customer stands in, so he needs at least one.
    const { id: company_id, name: companyName } = randomItem([
      ...ownCustomers,
      randomRecord(companies) ?? ownCustomers[0],
    ])
    const offer = { type: 3, company_id, companyName, ...randomItem([dollars, euros]), payday: randomItem([0, 30]) }
    const productlist = Array.from({ length: randomBetween(1, 3) }, () => ({ ...goods(), amount: amount() }))
    // Negative costs are included, and -900 is larger than many goods totals, such as 7 × 9.99 =
    // 69.93.
    const costlist = chance(40) ? [{ cname: '海运费', salemoney: randomItem([99.99, -20.5, -900]) }] : []
    return saveOrder(seller, { offer, productlist, costlist })
  },
  'change order': forRandom(flow.offers, async (order) => {
    const stored = await opened('order', readOrder(order))
    if (!stored) return
    // The edits are functions, so only the drawn one runs. As plain expressions, all of them would
    // change the form. Where an order has no lines, `?? {}` lets the edit go to an object that is
    // thrown away, and the order is saved as it was.
    randomItem([
      () => stored.productlist.pop(),
      () => stored.productlist.push({ ...goods(), amount: amount() }),
      () => stored.costlist.push({ cname: '报关费', salemoney: randomItem([15, -700]) }),
      () => stored.costlist.pop(),
      () => Object.assign(stored.offer, randomItem([dollars, euros])),
      () =>
        Object.assign(stored.offer, { company_id: randomItem(companies.by('user_id', order.user_id).slice(0, 2)).id }),
      () => Object.assign(stored.productlist[0] ?? {}, { amount: amount() }),
      () => Object.assign(stored.productlist[0] ?? {}, { price: price() }),
      () => Object.assign(stored.productlist[0] ?? {}, goods(stored.productlist[0]?.product_id)),
    ])()
    return saveOrder(order.user_id, stored)
  }),
  'save order again': forRandom(flow.offers, async ({ id }) => {
    // Looked up anew, as the picked row may be an outdated copy of an order that has been changed
    // or deleted.
    const order = flow.offers.get(id)
    // Once approved, new prices also change the shipments, and with them the receipts that these share with the order.
    if (!order || (!isApproved(order) && flow.waybillProducts.by('offer_id', id).length)) return
    // Copied, as the figures work out `purchaseState` only when it is read: after the save.
    const state = () => [{ ...offerFigures(flow.offers.get(order.id)!) }, flow.offerProducts.rows.length, flow.offerCosts.rows.length] // prettier-ignore
    const before = state()
    await ask(order.user_id, 'offer/save', { ...(await readOrder(order)), approveUserid: manager })
    // Saving an order as it was read must leave its figures alone. The row counts cover all
    // orders, so lines or costs that were stored a second time, or lost, would show here too.
    assert.deepEqual(state(), before)
  }),
  'confirm costs': forRandom(flow.offers, ({ id }) => ask(merchandiser, `offer/confirmCostAll/${id}`)),
  'delete order': forRandom(flow.offers, ({ id, user_id }) => ask(user_id, `offer/deloffer?id=${id}`)),
  async decide() {
    // Works on a list made before the loop, so approvals that the requests below create have to
    // wait for the next `decide`.
    for (const { id, kind, approveUserid } of added(approvals).filter(({ state }) => state === 'waits')) {
      const [action, state] = decisions[kind](chance(80))
      // About 10 of 100 go up to the administrator. Of the other 90, 70 percent are decided, which
      // makes 63, and 27 stay waiting for a later act.
      if (chance(10)) await ask(approveUserid, superiors[kind], { id, approveUserid: admin })
      else if (chance(70)) await ask(approveUserid, action, { id, state })
    }
  },

  buy: forRandom(flow.offers, async ({ companyName }) => {
    const waiting: flow.StoredOfferLine[] = await ask(buyer, 'purchase/getWaitPurchaseProduct', { companyName })
    // The answer is by customer name, so it can also hold lines of example orders, which acts must
    // not touch.
    const lines = waiting.filter(({ offer_id }) => offer_id >= firstIds.get(flow.offers)!)
    if (!lines.length) return
    // The same order line can be drawn more than once, so one purchase may buy it in several
    // lines, each with its own unit and price.
    const list = Array.from({ length: randomBetween(1, 3) }, () => {
      const { id: offerProductid, product_id, amount: ordered, beishu: xiaoshoubeishu } = randomItem(lines)
      const unit = goods(product_id)
      // Converts the ordered amount from the selling unit to the buying unit. For example, 12
      // units of 10 bought in units of 4 make 12 × 10 / 4 = 30. Four decimals are kept, so 7 / 12
      // becomes 0.5833.
      const needed = Number(((ordered * xiaoshoubeishu) / unit.beishu).toFixed(4))
      return { ...unit, offerProductid, xiaoshoubeishu, count: chance(60) ? needed : amount() }
    })
    const purchase = { supplierid: supplierid(), currency: 'CNY', exchangeRate: 1 }
    return savePurchase({ purchase, list, costlist: chance(30) ? [{ cname: '运费', money: 55.5 }] : [] })
  }),
  'change purchase': forRandom(flow.purchases, async ({ id }) => {
    const form = await opened('purchase', ask(buyer, `purchase/getPurchaseDetail?id=${id}`))
    if (!form) return
    // The detail names the lines `productlist`, while saving sends them as `list`. The edits below
    // change the same array that is sent.
    const { purchase, productlist: list, costlist } = form
    randomItem([
      () => list.pop(),
      () => Object.assign(purchase, { supplierid: supplierid() }),
      () => Object.assign(list[0] ?? {}, { count: amount() }),
      () => Object.assign(list[0] ?? {}, { price: price() }),
    ])()
    return savePurchase({ purchase, list, costlist })
  }),
  'delete purchase': forRandom(flow.purchases, ({ id }) => ask(buyer, `purchase/delPurchase?id=${id}`)),
  announce: forRandom(flow.purchaseProducts, ({ id: purchaseproductid }) =>
    ask(buyer, 'purchase/addDeliveryNotice', { data: {}, productlist: [{ purchaseproductid, qualityRequired: 1 }] }),
  ),
  inspect: forRandom(
    flow.deliveryNoticeProducts,
    ({ id: deliverynoticeproductid }) =>
    ask(inspector, 'purchase/addQualityCheck', { data: {}, productlist: [{ deliverynoticeproductid, state: 1 }], filelist: [] }), // prettier-ignore
  ),

  'change announcement': forRandom(flow.deliveryNoticeProducts, ({ id, deliverynoticeid }) =>
    ask(buyer, 'purchase/addDeliveryNotice', {
      data: { id: deliverynoticeid, code: randomItem(['A', 'B']) },
      productlist: [{ id, qualityRequired: randomItem([0, 1]) }],
    }),
  ),
  'take announcement back': forRandom(flow.deliveryNoticeProducts, ({ id }) =>
    ask(buyer, 'purchase/delDeliveryNotice', { productlist: [{ id }] }),
  ),
  'hand inspection over': forRandom(flow.deliveryNoticeProducts, ({ id }) =>
    ask(inspector, 'purchase/AppointInspector', {
      deliverynoticeproductidlist: [id],
      targetid: randomItem([inspector, inspector2]),
    }),
  ),
  'take inspection back': forRandom(flow.deliveryNoticeProducts, ({ id }) =>
    ask(inspector, 'purchase/delQualityCheck', { productlist: [{ deliverynoticeproductid: id }] }),
  ),

  'ask for prices': forRandom(flow.inquiries, async (inquiry) => {
    const form = { anUserid: randomItem([buyer, purchasing]) }
    const lines = flow.inquiryProducts.by('inquiryid', inquiry.id).slice(1)
    const more = chance(50) ? [{ productid: randomItem([1, 2, 3]), count: 5 }] : []
    const list = [...lines, ...more]
    await ask(sales, 'inquiry/addInquiry', { form, list: more })
    return ask(sales, 'inquiry/editInquiry', {
      form: { ...form, id: inquiry.id, inquiryCode: inquiry.inquiryCode },
      list,
    })
  }),
  'answer prices': forRandom(flow.inquiryProducts, ({ id, inquiryid }) =>
    ask(flow.inquiries.get(inquiryid)?.anUserid ?? buyer, 'inquiry/replyInquiryProduct', {
      data: { id, price: 2, currency: 'CNY', deliveryDay: 9 },
    }),
  ),

  'stock in': forRandom(flow.purchaseProducts, (line) => {
    // Half of the time this takes in what the figures give as left on the line. Otherwise it is
    // 2.5, whatever is left, so a line can be stocked in parts or beyond that number.
    const num = chance(50) ? purchaseLineFigures(line).shengyushuliang : 2.5
    const { id: purchaseproductid, product_id: productid, purchaseid, price, vatrate } = line
    // The batch code comes from the purchase and the price, so taking in the same purchase twice
    // at one price gives the same code: purchase 12 at 9.99 is `CG-12-9.99` both times.
    const list = [{ productid, num, batch: `CG-${purchaseid}-${price}`, price, vatrate, purchaseproductid }]
    return ask(merchandiser, 'ware/inProStock', { list })
  }),
  'stock out': forRandom(flow.warebatches, ({ id }) =>
    ask(merchandiser, 'ware/outProStock', { list: [{ id, num: 1 }] }),
  ),
  'price stock': forRandom(flow.warebatches, ({ id }) =>
    ask(finance, 'ware/editPrice', { id, price: price(), vatrate: 13 }),
  ),
  'back to supplier': forRandom(flow.warebatches, ({ id: batchid }) => {
    // Takes the purchase line from the batch's first stock move, so it relies on the batch having
    // at least one.
    const [{ purchaseproductid: purchaseProductid }] = flow.stockMoves.by('warebatchid', batchid)
    return ask(merchandiser, 'ware/return2PurchaseProduct', { batchid, purchaseProductid, count: 2 })
  }),

  ship: forRandom(
    flow.offers,
    async ({ companyName, company_id: companyid, currencyEname, user_id: offerUserid, id: offer_id }) => {
      // One shipment can collect lines from several orders of this customer, but only added ones
      // in the currency of the drawn order.
      const waiting: Record<string, number | string>[] = await ask(merchandiser, 'waybill/getWaitWaybillProduct', { companyName }) // prettier-ignore
      const list = waiting
        .filter((line) => Number(line.offer_id) >= firstIds.get(flow.offers)! && line.currencyEname === currencyEname)
        .map((line) => ({
          ...line,
          count: chance(60) ? roundFloat(Number(line.amount) - Number(line.waybillCount)) : amount(),
        }))
      const costs = waiting.find((line) => line.offer_id === offer_id) ?? {}
      // Limits the charge to 30 upwards only. If 99.99 is left, 30 is charged; if -900 is left,
      // the minimum is -900 and the whole discount goes into this shipment.
      const fright = Math.min(30, leftOf(costs.saleTotalCost, costs.useTotalCost))
      const form = { companyid, currencyEname, offerUserid, exchangeRate: 7.1, deliveryDate: '2030-01-05' }
      return ask(merchandiser, 'waybill/addWaybill', { form, list, offerCodelist: [{ offer_id, fright }] })
    },
  ),
  'ship order': forRandom(flow.offers, ({ id, user_id }) =>
    ask(user_id, 'waybill/createWaybillbyOrder', { id, deliveryDate: '2030-01-05' }),
  ),
  'change shipment': forRandom(flow.waybills, async ({ id }) => {
    const stored = await opened('shipment', ask(merchandiser, `waybill/getDetailbyid?id=${id}`))
    if (!stored) return
    const { waybill: form, productlist: list } = stored
    randomItem([
      () => list.pop(),
      () => (form.freight = randomItem([0, 200])),
      () => Object.assign(list[0], { count: amount() }),
    ])()
    return ask(merchandiser, 'waybill/editWaybill', { form, list })
  }),
  'delete shipment': forRandom(flow.waybills, ({ id }) => ask(merchandiser, `waybill/delWaybill?id=${id}`)),
  lock: forRandom(flow.waybillProducts, ({ id, product_id }) => {
    // Takes the last batch listed for the product and sends nothing if there is none. The amount
    // to lock is drawn without a look at the stock, so it can be more than the batch holds.
    const batch = flow.warebatches.by('productid', product_id).at(-1)
    return batch && ask(merchandiser, 'waybill/lockBatch', { id, locaklist: [{ id: batch.id, bindCount: amount() }] })
  }),
  dispatch: forRandom(flow.waybillProducts, ({ id: waybillProductid, product_id, offerProductid }) => {
    const bought = flow.purchaseProducts.by('offerProductid', offerProductid)
    // Asks what is usable for this very shipment line, so batches with nothing left for it drop
    // out.
    const stock = flow.warebatches.by('productid', product_id).filter(({ id }) => usableStock(id, waybillProductid) > 0)
    // Each source is an id, the whole quantity and a portion of five. For purchases the five is
    // converted into the unit of the line: with a `beishu` of 10 it is 0.5. Stock offers its last
    // two usable batches at most.
    const [type, sources] = chance(50)
      ? ['采购', bought.map((line) => [line.id, purchaseLineFigures(line).shengyushuliang, 5 / line.beishu])]
      : ['库存', stock.slice(-2).map(({ id }) => [id, usableStock(id, waybillProductid), 5])]
    // The whole quantity is in the list twice, so about half of the draws empty a source and the
    // rest take a part. Without any source the list is empty, and the request is still sent.
    const purchaselist = sources.map(([id, all, five]) => ({ id, willbindcount: randomItem([all, all, 1, five]) }))
    return ask(merchandiser, 'dispatch/addDispatch', { form: {}, list: [{ waybillProductid, type, purchaselist }] })
  }),
  'undo dispatch': forRandom(flow.dispatchProducts, ({ id }) =>
    ask(merchandiser, `dispatch/delDispatchProduct?id=${id}`),
  ),
  'goods come back': forRandom(flow.dispatchProducts, (line) => {
    // Sends back either all that `returnable` allows or a single piece, so that goods also return
    // in steps.
    const productlist = [{ dispatchProductid: line.id, count: chance(50) ? returnable(line) : 1 }]
    return ask(merchandiser, 'ReturnGoods/add', { data: {}, productlist })
  }),

  receive() {
    const [order, waybill] = [randomRecord(flow.offers), randomRecord(flow.waybills)]
    // An empty entry, whether drawn as such or due to a missing record, falls back to no code and
    // a total of 0.
    const [collectCode2 = '', total = 0] = randomItem([
      [],
      order ? [order.offer_number, offerFigures(order).total_money] : [],
      waybill ? [waybill.waybillCode, waybillFigures(waybill).totalPrice] : [],
    ])
    // Pays a total in full, by a third, or a quarter of it back: 120 passes 120, 40 or -30 to
    // `cents`. A result of 0 counts as false, so the fixed sums also step in where there is no
    // total.
    const money = (chance(60) && cents(total / randomItem([1, 3, -4]))) || randomItem([100, 1000.1, 25000, -50])
    const receipt = { registrationDate: '2030-01-05', currencyEname: 'USD', exchangeRate: 7.2, money, collectCode2 }
    return ask(finance, 'collect/addCollect', { newreceive: receipt })
  },
  'change receipt': forRandom(flow.collects, (receipt) =>
    ask(finance, 'collect/addCollect', {
      newreceive: { ...receipt, ...randomItem([{ money: 500 }, { exchangeRate: 7.3 }]) },
    }),
  ),
  'delete receipt': forRandom(flow.collects, ({ id }) => ask(finance, `collect/delCollect?id=${id}`)),
  claim: forRandom(flow.collects, ({ id: collectId, money }) => {
    const target = randomItem([
      { type: 1, targetid: randomRecord(flow.offers)?.id },
      { type: 3, targetid: randomRecord(flow.waybills)?.id },
    ])
    // The sum is the whole receipt, a small part or a negative one. It isn't compared with what
    // the target still needs, and the confirmation below is given only half of the time.
    const targetlist = [{ ...target, money: randomItem([money, 10.05, -50]) }]
    return ask(finance, 'collect/receive', { collectId, targetlist, isOverReceiveConfirmed: chance(50) })
  }),
  'undo claim': forRandom(flow.claims, ({ id }) => ask(finance, `collect/cancelReceiveMoney?id=${id}`)),

  'request payment': forRandom(flow.purchases, (purchase) => {
    const [order, waybill, stored] = [
      randomRecord(flow.offers),
      randomRecord(flow.waybills),
      randomRecord(flow.payapplies),
    ]
    // Each target needs a record and then a chance of one half, so the list has from none to three
    // entries.
    const targetlist = [
      { targetid: purchase.id, targetType: '采购单', money: purchaseFigures(purchase).totalPrice },
      { targetid: order?.id, targetType: '订单', money: 50, setFinish: '1' },
      { targetid: waybill?.id, targetType: '出运单', money: 99.99, setFinish: '1' },
    ].filter(({ targetid }) => targetid && chance(50))
    // Sends the id of an existing request in about 30 of 100 cases, and 0 otherwise. `money` is
    // drawn apart from the targets, so it needn't equal their sum.
    const form = {
      id: chance(30) ? stored?.id : 0,
      payType: '货款',
      supplierid: supplierid(),
      currency: 'USD',
      exchangeRate: 7.1,
      money: randomItem([0, 60, purchaseFigures(purchase).totalPrice]),
    }
    return ask(finance, 'Payapply/addPayapply', { form, targetlist, approveUserid: payer })
  }),
  pay: forRandom(flow.payapplies, ({ id }) =>
    ask(finance, 'Payapply/payPayapply', { data: { id, exchangeRate: randomItem([0, 7.15]) } }),
  ),
  'return payment': forRandom(flow.payapplies, ({ id }) => ask(finance, 'Payapply/calcelPayapply', { id })),
  'delete payment': forRandom(flow.payapplies, ({ id }) => ask(finance, `Payapply/delPayapply?id=${id}`)),

  /** An approver leaves or comes back. Others take over the approvals that wait for him. */
  'somebody leaves or comes back': () => {
    // Sets a state rather than switching it, so the act may change nothing. State 1, which `look`
    // requires of its user, is the more frequent one, so that approvers are mostly present.
    const userid = randomItem([manager, purchasing, payer])
    return ask(admin, 'setting/updateUserState', { userid, state: chance(80) ? 1 : 0 })
  },
  'a right is given or taken': () => {
    const [userid, code] = randomItem([[manager, 1001], [manager, 1002], [purchasing, 1003], [payer, 1004], [finance, 1004]]) // prettier-ignore
    return ask(admin, 'setting/updateUserAuth2', { userid, code, isadd: chance(80) })
  },

  'hand over order': forRandom(flow.offers, ({ id }) =>
    ask(admin, 'offer/transferCreateUsers', { activeuserid: randomItem([sales, sales2]), offerids: `${id}` }),
  ),
  'hand over shipment': forRandom(flow.waybills, ({ id }) =>
    ask(admin, 'waybill/transferOfferUsers', { activeuserid: randomItem([sales, sales2]), targetids: `${id}` }),
  ),
  'hand over customer': forRandom(flow.offers, ({ company_id }) =>
    ask(admin, 'company/transferCompanys', { companyids: `${company_id}`, receiveuserid: randomItem([sales, sales2]) }),
  ),
  'let customer go': forRandom(flow.offers, ({ company_id }) =>
    ask(admin, 'company/movetoOpenseas', { ids: `${company_id}` }),
  ),

  'close books': forRandom(flow.offers, async ({ id }) =>
    ask(finance, 'offer/account', { ...(await ask(finance, `offer/getCheckInfo?offer_id=${id}`)), id }),
  ),
  'open books': forRandom(flow.offers, ({ id }) => ask(finance, `offer/clearCheckInfo?id=${id}`)),
  'close shipment': forRandom(flow.waybills, async ({ id }) =>
    ask(finance, 'waybill/account', { ...(await ask(finance, `waybill/getCheckInfo?id=${id}`)), id }),
  ),
  'open shipment': forRandom(flow.waybills, ({ id }) => ask(finance, `waybill/clearCheckInfo?id=${id}`)),
  'date claim': forRandom(flow.claims, ({ id, user_id }) =>
    ask(user_id, 'collect/updateReceiveTime', { id, createTime: `2030-0${randomBetween(1, 2)}-05` }),
  ),
  'pay wage': () =>
    ask(finance, 'Salary/add', {
      userid: randomItem([sales, sales2]),
      year: 2030,
      month: randomBetween(1, 2),
      type: randomBetween(1, 6),
    }),
  'reckon wage again': forRandom(salaries, async ({ userid, year, month, type }) => {
    const reckon = () => ask(finance, 'Salary/add', { userid, year, month, type })
    const { allMoney, allMoneyDetail } = await reckon()
    const again = await reckon()
    // Compares two reckonings in a row, not the first with the stored wage, which may rightly
    // differ after other acts. The second must not count anything anew because the first was
    // saved.
    assert.deepEqual([again.allMoney, again.allMoneyDetail], [allMoney, allMoneyDetail])
  }),
  'another base currency': () =>
    ask(admin, 'setting/updateOrgset', { key: 'basicCurrency', value: randomItem(['CNY', 'USD', 'EUR']) }),
  /** Opens a list: it would fail if it had a single broken record. */
  look: () =>
    ask(
      randomItem(users.filter(({ state }) => state === 1)).id,
      randomItem([
        ...['offer/getOfferList2', 'purchase/getPageList', 'waybill/getWaybillList', 'Payapply/getPayapplyList'],
        ...['collect/getCollectList2', 'dispatch/getDispatchProductList', 'purchase/getPurchaseProductPageList'],
      ]),
    ),
  'invoice costs': forRandom(flow.waybills, async ({ id: waybillid }) => {
    await ask(finance, 'Invoice/addInvoice', { type: '费用发票', invoiceno: '1', taxmoney: 100 })
    // The new invoice is found as the last row, so this must directly follow the request that adds
    // it.
    const invoiceid = flow.invoices.rows.at(-1)!.id
    return ask(finance, 'invoice/bindwaybill', {
      invoiceid,
      waybilllist: [{ waybillid, money: randomItem([50, 100]) }],
    })
  }),
  'change invoice': forRandom(flow.invoices, (invoice) =>
    ask(finance, 'Invoice/editInvoice', { ...invoice, taxmoney: randomItem([20, 100, 200]) }),
  ),
  invoice: forRandom(flow.dispatchProducts, async ({ id: dispatchProductid, dispatchProductCount }) => {
    // The same count goes into the invoice and the notice below, for one piece or the whole
    // dispatched line.
    const count = randomItem([1, dispatchProductCount])
    await ask(finance, 'Invoice/addInvoice', { type: '采购发票', invoiceno: '1', taxmoney: 100 })
    const invoiceid = flow.invoices.rows.at(-1)!.id
    await ask(finance, 'invoice/bindproduct', { invoiceid, invoicedispatchproductlist: [{ dispatchProductid, invoiceCount: count }] }) // prettier-ignore
    const notice = { data: { code: '', remark: '' }, header: { id: 1 }, productlist: [{ dispatchProductid, count }] }
    return ask(buyer, 'invoice/addInvoiceNotice', notice)
  }),
}

/**
 * Splits at a comma with a space, so names of several words stay whole. Repeating a name makes it
 * more frequent: `dispatch` is 3 of the 16 entries in `goods`.
 */
const listed = (names: string) => names.split(', ')
/**
 * Random series of all acts, of those that move goods, and of those that change what shipments charge: there, far more is
 * dispatched or shipped in parts.
 */
export const series = {
  everybody: [
    ...Object.keys(acts),
    ...listed('order, order, order, decide, decide, buy, ship, ship order, dispatch, receive'),
  ],
  goods: listed(
    'order, decide, buy, decide, stock in, stock in, back to supplier, ship order, ship, lock, dispatch, dispatch, dispatch, ' +
      'undo dispatch, goods come back, invoice',
  ),
  discounts: listed('order, change order, decide, decide, ship, ship order, change shipment, delete shipment'),
}

/** Begins a series: acts change only the records that come after the present ones. */
export function begin(seed: string, sender: typeof send) {
  send = sender
  // Copies from an earlier series would bring back ids that may now be missing or belong to other
  // records.
  outdated.clear()
  forms.clear()
  // `flow` is imported as a whole, and the test for objects passes over exports such as functions.
  // `next` is the id that the next new row gets, which makes it the border between examples and
  // added rows.
  for (const kind of [...Object.values(flow), approvals, companies, salaries, messages])
    if (typeof kind === 'object') firstIds.set(kind, kind.next)
  // The same seed repeats the same choices, as long as the records are the same too.
  restartRandom(`laws ${seed}`)
  // The seed must be a number in text form, as it also selects the setting: 1 gives `oaw`, 2 gives
  // `o` and 3 gives `w`.
  orgsets.save({ id: 1, reveiveTarget: (['w', 'oaw', 'o'] as const)[Number(seed) % 3] })
}

/** Does a random act of the series, and returns its name. */
export async function act(kind: keyof typeof series) {
  // The name comes from the same random sequence as the act's own choices, so changing the length
  // of a series changes both.
  const name = randomItem(series[kind])
  await acts[name]()
  return name
}
