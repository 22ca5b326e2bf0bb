/*
 * Builds the demo's sales history, from quotations to closed accounts, out of seeded random
 * numbers and ages in days. `seedFlow` has `addDeal` make the offers; for orders, `playOrder` then
 * adds purchases, shipment, payments and invoices, stopping at the first stage the order is too
 * young for. Orders with fixed figures, open receipts and stock come next. Customer data has to be
 * last, because it is collected from the orders of the earlier steps.
 */
import dayjs from 'dayjs'
import { approvalStates, isOrder, offerStates, offerTypes, paymentStates } from '../../src/foundation/util/stateCodes'
import { companies, companyProducts, consignees, contactsOf, type StoredCompany } from '../customers/records'
import { cents, sumOf } from '../flow/amounts'
import {
  offers,
  products,
  purchases,
  waybills,
  type StoredDispatchLine,
  type StoredOffer,
  type StoredOfferLine,
  type StoredPurchase,
  type StoredPurchaseLine,
  type StoredWaybill,
} from '../flow/records'
import { offerFigures } from '../flow/sums'
import { countries } from '../countries'
import { pickSome, random, randomBelow, randomItem, restartRandom, timeOfDay } from '../random'
import { daysAgo } from '../time'
import {
  addApproval,
  addArrival,
  addDispatch,
  addInvoice,
  addOrder,
  addPayment,
  addPurchase,
  addRebate,
  addReceipt,
  addStock,
  addWaybill,
  after,
  boughtOf,
  closeBooks,
  day,
  linesOf,
  neededFor,
  shippedOf,
  unix,
} from './documents'
import { goods } from './products'
import { forwarder, supplierOf } from './suppliers'
import { groupsOf } from '../lists'

/**
 * User ids of those who approve offers, purchases and payments; they stand second in the pairs
 * given to `addApproval`.
 */
const [manager, purchasingManager, financeManager] = [2, 9, 10]

/**
 * Two years of business with all customers, the second year with larger orders. Some orders are older: they were
 * shipped and paid in the first year. How far an order has come follows from its age.
 */
export function seedFlow() {
  for (const company of companies.filter(({ isOpen }) => !isOpen)) {
    restartRandom(`deals of ${company.companyCode}`)
    // Company 1 has a fixed number. For the others, `levelid` 1 to 4 picks 4 to 7 deals, 2 to 4, 1
    // or 2, or 0 to 2. Without a level the entry is undefined, the loop condition is false and no
    // deal is added.
    const count =
      company.id === 1
        ? 12
        : [4 + randomBelow(4), 2 + randomBelow(3), 1 + randomBelow(2), randomBelow(3)][company.levelid! - 1]
    for (let deal = 0; deal < count; deal++) {
      const key = `${company.companyCode}/${deal}`
      // The three calls share one seed, so they give similar deals a year apart.
      for (const yearsAgo of [0, 1, 2]) addDeal(company, key, yearsAgo)
    }
  }
  addSpecialOrders()
  addOpenReceipts()
  addStocks()
  for (const company of companies.rows.slice()) addCustomerData(company)
}

const costOf = (money: number) => [{ salemoney: money, saleremark: '' }]

/**
 * Adds a quotation, PI or order, and all that has happened to it. The random numbers depend on `deal` only: other deals
 * stay the same if this one changes.
 */
function addDeal(company: StoredCompany, deal: string, yearsAgo: number) {
  restartRandom(deal)
  const customerAge = dayjs().startOf('day').diff(company.gmt_create, 'day')
  // The exponent favours recent dates: a draw of 0.25 becomes 0.125, which makes 1 + floor(0.125 ×
  // 364) = 46 days for a long-standing customer, and 411 for the year before.
  const age = 1 + Math.floor(random() ** 1.5 * Math.min(customerAge - 1, 364)) + 365 * yearsAgo
  // Drops deals from before the customer existed. Two years back, only those whose age within the
  // year is at most 140 days stay within 870.
  if (age >= customerAge || age > 870) return
  // The suffix keeps the documents of the years apart, while the seed above stays the plain
  // `deal`.
  const key = deal + ' before'.repeat(yearsAgo)
  // Prospects only have quotations.
  const type = company.levelid === 4 ? 1 : randomItem([3, 3, 3, 1, 2] as const)
  // One year back the factor lies between 0.72 and 1.07, and two years back it is squared: 0.72
  // becomes 0.5184. Where `id % 6` is 5, the earlier orders are slightly larger. For the current
  // year it is 1.
  const share = (0.72 + 0.07 * (company.id % 6)) ** yearsAgo
  const chosen = pickSome(products.rows.slice(0, goods.length), 1 + randomBelow(3))
  const lines = chosen.map(({ id, packNum, price }) => {
    // Goods above a price of 15 are ordered in twenties, others in hundreds: five hundreds at a
    // share of 0.72 are 360. The number is drawn even if the line is then sold in cartons.
    const amount = Math.round((price! > 15 ? 20 : 100) * (2 + randomBelow(20)) * share)
    // Every sixth line is sold in cartons.
    return randomBelow(6) || !packNum || packNum === 1
      ? { product_id: id, amount }
      : { product_id: id, amount: Math.round((10 + randomBelow(40)) * share), beishu: packNum }
  })
  // Company 1 gets no random credit, because `addSpecialOrders` brings its credit to an exact sum.
  const onCredit = company.id !== 1 && !!company.allowDebt && !randomBelow(2)
  const costs = randomBelow(3) ? [] : costOf(50 * (3 + randomBelow(9)))
  const { costsWait, draft, costless, autoPassed, passed } = offerStates
  // The object is built before its entry is picked, so the random item is drawn whatever the type
  // is. Drawing it for orders only would shift the numbers that follow.
  const state = { 1: passed, 2: passed, 3: randomItem([autoPassed, passed, passed]) }[type]
  // The first approval state that fits wins: waiting costs while an order is under 3 days old or
  // another type under 60, then an unfinished state for other types under 4 days, and `state` for
  // the rest.
  const offer = addOrder(
    key,
    {
      type,
      company_id: company.id,
      gmt_create: daysAgo(age, timeOfDay()),
      paymentCname: onCredit ? randomItem(['放账30天', '放账60天']) : '电汇30%定金',
      delivery: randomItem([30, 45, 60]),
      currencyEname: randomItem(['USD', 'USD', 'USD', 'USD', 'EUR']),
      approve_state:
        costs.length && age < (type === offerTypes.order ? 3 : 60)
          ? costsWait
          : type !== offerTypes.order && age < 4
            ? randomItem([draft, costless])
            : state,
      label: randomBelow(9) ? '' : randomItem(['样品单', '首单']),
    },
    lines,
    costs,
  )
  // Automatically passed orders get no approval entry, yet they are played below like the others.
  if (offer.approve_state === offerStates.passed)
    addApproval('offer', offer.id, [offer.user_id, manager], offer.gmt_create)
  if (type === offerTypes.order && offer.approve_state !== offerStates.costsWait) playOrder(offer, key, age)
}

/**
 * Adds purchase, arrival, shipment, dispatch, payments, invoices and accounts of an order, as far as its age allows.
 */
export function playOrder(offer: StoredOffer, key: string, age: number) {
  const at = (days: number) => after(offer.gmt_create, days)
  // Stays empty until the order is older than `days`. Planned dates in the waybill use `at`
  // directly and are filled from the start.
  const reached = (days: number) => (age > days ? day(at(days)) : '')
  // Days after the order. A delivery of 30 gives 18 and 31: arrival on day 18, waybill on 21,
  // dispatch on 28, freight on 37, invoices on 45, rebate on 81 and closing on 103.
  const [ready, sailing] = [offer.delivery - 12, offer.delivery + 1]
  // `turn` is drawn once for the whole order, because the grouping and the purchase below must get
  // the same answer from `supplierOf`.
  const [turn, throughStock] = [randomBelow(2), !randomBelow(7)]
  if (age <= 5) return

  const bought: StoredPurchaseLine[] = []
  for (const lines of groupsOf(linesOf(offer), (line) => supplierOf(line.product_id, turn)).values()) {
    bought.push(...buy(lines, supplierOf(lines[0].product_id, turn), key, at, age, sailing))
  }
  if (age <= ready) return

  for (const lines of groupsOf(bought, ({ purchaseid }) => purchaseid).values()) {
    addArrival(`${key}/${lines[0].product_id}`, lines, at(ready), { result: age > ready + 2 ? 1 : undefined })
  }
  if (age <= ready + 3) return

  const waybill = addWaybill(
    key,
    {
      created: at(ready + 3),
      deliveryDate: day(at(sailing)),
      yujidingcang: day(at(ready + 4)),
      dingcangDate: reached(ready + 4),
      etdDate: day(at(sailing)),
      etaDate: day(at(sailing + 28)),
      huodainame: forwarder().name,
      fahuoDate: reached(sailing - 3),
      fangxingDate: reached(sailing - 1),
      bgdCode: reached(sailing - 1) && `3104${day(at(sailing)).replaceAll('-', '')}${100 + randomBelow(900)}`,
      sjzyDate: reached(sailing),
      receivetidanDate: reached(sailing + 4),
      tidanleixing: reached(sailing + 4) && '电放提单',
      jiaodanDate: reached(sailing + 8),
      daogangDate: reached(sailing + 28),
      wanchengDate: reached(sailing + 35),
    },
    linesOf(offer).map((line) => ({ line })),
  )
  const total = offerFigures(offer).total_money
  // The deposit's share, and the days from sailing to the balance. Without credit that is 30 % and
  // 10 days; with a `payday` of 60 there is no deposit and the whole sum comes after 70 days.
  const [share, paidAfter] = offer.paymentCname === '付款交单' ? [0, 0] : [offer.payday ? 0 : 0.3, 10 + offer.payday]
  const deposit = cents(total * share)
  const receive = (money: number, days: number) =>
    addReceipt(`${key}/${days}`, { money, registrationDate: day(at(days)) }, [{ offer }, { waybill }])
  if (deposit) receive(deposit, ready + 3)
  if (age <= sailing - 3) return

  const shipped = shippedOf(waybill)
  // Runs parallel to `shipped`. It holds the purchase lines even if the goods pass through stock,
  // since the invoices find their supplier by `purchaseid`.
  const sources = shipped.map((line) => bought.find(({ offerProductid }) => offerProductid === line.offerProductid)!)
  const dispatched = addDispatch(
    key,
    { createTime: at(sailing - 3) },
    shipped.map((line, index) => ({
      line,
      from: throughStock ? addStock(sources[index], at(ready + 3)) : sources[index],
    })),
  )
  if (age > sailing + 6) payCosts(offer, waybill, key, at(sailing + 6))
  // The balance is the total less the rounded deposit, not a rounded 70 %, so that both receipts
  // add up to the total.
  if (age > sailing + paidAfter) receive(cents(total - deposit), sailing + paidAfter)
  if (age > sailing + 14) {
    // Looks the line up by identity and uses its position in `sources`, so `dispatched` must hold
    // its lines in the order of `shipped`.
    const supplierFor = (line: StoredDispatchLine) =>
      purchases.get(sources[dispatched.indexOf(line)].purchaseid)!.supplierid
    for (const lines of groupsOf(dispatched, supplierFor).values()) {
      addInvoice(`${key}/${supplierFor(lines[0])}`, supplierFor(lines[0]), at(sailing + 14), lines)
    }
  }
  if (age > sailing + 50) addRebate(key, at(sailing + 50), age > sailing + 80 ? 1 : 0, [waybill])
  if (age > sailing + 72) closeBooks(offer, waybill, at(sailing + 72))
}

/** Buys order lines from their supplier, and pays a deposit and the rest. */
function buy(
  lines: StoredOfferLine[],
  supplierid: number,
  key: string,
  at: (days: number) => string,
  age: number,
  sailing: number,
): StoredPurchaseLine[] {
  const purchaseKey = `${key}/${supplierid}`
  const isWaiting = age < 8
  const purchase = addPurchase(
    purchaseKey,
    { supplierid, created: at(5), approveState: approvalStates[isWaiting ? 'waits' : 'passed'] },
    lines.map((line) => ({ ...neededFor(line), deliveryDate: day(at(sailing - 6)) })),
  )
  if (isWaiting) addApproval('purchase', purchase.id, [6, purchasingManager], at(5), 'waits')
  const bought = boughtOf(purchase)
  const total = sumOf(bought, ({ count, price }) => count * price)
  // Shares of the purchase total and the days they fall due. A purchase that still waits is under
  // 8 days old, so it has no payment yet.
  for (const [share, days] of [
    [0.3, 8],
    [0.7, sailing + 15],
  ]) {
    if (age > days) payPurchase(purchase, cents(total * share), `${purchaseKey}/${days}`, at(days), age - days)
  }
  return bought
}

/** Adds a payment for a purchase order: approved after three days, paid after eight. */
function payPurchase(
  { id, supplierid, purchaseCode }: StoredPurchase,
  money: number,
  key: string,
  created: string,
  age: number,
) {
  // `age` is that of the payment, not of the order: ten days after the order, the deposit of day 8
  // is two days old and still waits.
  const isWaiting = age < 3
  const request = addPayment(
    key,
    {
      supplierid,
      money,
      created,
      approveState: approvalStates[isWaiting ? 'waits' : 'passed'],
      payState: paymentStates[age < 8 ? 'open' : 'paid'],
    },
    [{ type: '采购单', id, code: purchaseCode, money }],
  )
  addApproval('payapply', request.id, [6, financeManager], created, isWaiting ? 'waits' : 'passed')
}

/** Pays the freight. The same amount is charged to the order and to its shipment. */
function payCosts(offer: StoredOffer, waybill: StoredWaybill, key: string, created: string) {
  const money = cents(waybill.freight * waybill.exchangeRate * 0.92)
  // Without freight there is no payment, and `costFinish` is left as it was.
  if (!money) return
  // Both lines carry the full amount, so together they come to twice the `money` of the payment.
  // They are not a split.
  const request = addPayment(
    `${key}/freight`,
    { supplierid: forwarder().id, money, created, payType: '海运费', user_id: 5 },
    [
      { type: '订单', id: offer.id, code: offer.offer_number, money },
      { type: '出运单', id: waybill.id, code: waybill.waybillCode, money },
    ],
  )
  addApproval('payapply', request.id, [5, financeManager], created)
  offers.save({ id: offer.id, costFinish: 1 })
  waybills.save({ id: waybill.id, costFinish: 1 })
}

/** Orders whose number and amounts the tests rely on. */
function addSpecialOrders() {
  const ofUser = (owner: number) =>
    companies.filter(({ user_id, isOpen, id }) => user_id === owner && !isOpen && id !== 1)
  const waiting = (key: string, company: StoredCompany, approver: number, type: 1 | 2 | 3 = 3) => {
    const fields = { type, company_id: company.id, gmt_create: daysAgo(1, '16:10'), approve_state: offerStates.waits }
    const offer = addOrder(key, fields, [{ product_id: 1 + (company.id % 8), amount: 600 }])
    addApproval('offer', offer.id, [company.user_id, approver], offer.gmt_create, 'waits')
  }
  const [first, second] = ofUser(3)
  for (const [index, company] of [first, second, ofUser(4)[0]].entries()) waiting(`waits/${index}`, company, manager)
  // The type also serves as the index, so this user's first customer is skipped and there must be
  // at least four.
  for (const type of [1, 2, 3] as const) waiting(`waits for the administrator/${type}`, ofUser(manager)[type], 1, type)

  // 37,000 dollars of the first customer's credit are in use, and not due yet; goods for 12,000 have left.
  for (const [days, delivery, amount] of [
    [20, 45, 400],
    [70, 30, 192],
  ]) {
    const credit = { company_id: 1, gmt_create: daysAgo(days, '10:30'), paymentCname: '放账60天', delivery }
    // At a price of 62.5 these are 25,000 and 12,000. The order of 20 days is bought but not ready
    // before day 33. That of 70 days left on day 28, and its payment falls on day 101 with a
    // `payday` of 60.
    playOrder(addOrder(`credit/${days}`, credit, [{ product_id: 2, amount, price: 62.5 }]), `credit/${days}`, days)
  }

  // Fifteen cartons of four tables, which still have to be bought.
  const cartons = { company_id: ofUser(4)[1].id, gmt_create: daysAgo(3, '10:20') }
  // Not passed to `playOrder`, which leaves all 60 pieces without a purchase.
  addOrder('cartons', cartons, [{ product_id: 4, amount: 15, beishu: 4 }])

  // The only abnormal order, with its shipment: paid in part, and long overdue.
  const late = { company_id: ofUser(1)[0].id, gmt_create: daysAgo(150, '09:40'), label: '售后异常' }
  // Put together by hand, because `playOrder` would also add the balance once it is due.
  const offer = addOrder('late', { ...late, paymentCname: '放账30天' }, [{ product_id: 7, amount: 240 }])
  const created = daysAgo(118, '10:00')
  const [deliveryDate, sjzyDate] = [day(after(created, 6)), day(after(created, 7))]
  const shipped = { created, deliveryDate, dingcangDate: day(created), fahuoDate: deliveryDate, sjzyDate }
  const waybill = addWaybill(
    'late',
    shipped,
    linesOf(offer).map((line) => ({ line })),
  )
  addReceipt('late', { money: 3000, registrationDate: day(daysAgo(60)) }, [{ offer }, { waybill }])
}

/**
 * Receipts that wait to be claimed: with the one in `receipts.ts`, there are twelve. Half of one is claimed already.
 */
function addOpenReceipts() {
  // Ten payers, one for each amount below. A longer slice would read past the end of `amounts`.
  const payers = companies.filter(({ user_id, isOpen }) => [3, 4].includes(user_id) && !isOpen).slice(4, 14)
  const amounts = [2400, 3750.5, 12600, 1920, 8325, 5640.5, 4275, 16980, 3462.5, 9150]
  payers.forEach(({ name: payName, country_id }, index) => {
    // Relies on `countries` being ordered by id, from 1 and without gaps.
    const country = countries[country_id! - 1]
    const from = { payName, countryid: country.id, countryName: country.countryCname }
    addReceipt(`open/${index}`, { ...from, money: amounts[index], registrationDate: day(daysAgo(1 + index)) })
  })
  const company = companies.find(({ user_id, id }) => user_id === 3 && id !== 1)!
  const fields = { company_id: company.id, gmt_create: daysAgo(4, '11:00') }
  const offer = addOrder('deposit', fields, [{ product_id: 4, amount: 400 }])
  // Links 2,100 of the 4,200 to the order and leaves the other half open. With the ten above, this
  // makes eleven receipts.
  addReceipt('deposit', { money: 4200, registrationDate: day(daysAgo(2)) }, [{ offer, money: 2100 }])
}

/** Goods that were bought for stock. */
function addStocks() {
  for (const { id, cname } of products.rows.slice(0, 8)) {
    const purchaseKey = `stock/${cname}`
    const created = daysAgo(80 + id * 9, '10:15')
    // Picked by id, so the first eight products must have the ids 1 to 8.
    const count = [900, 60, 1200, 150, 2400, 300, 80, 500][id - 1]
    const purchase = addPurchase(purchaseKey, { supplierid: supplierOf(id), created }, [{ product_id: id, count }])
    const [line] = boughtOf(purchase)
    // One payment over the full sum. The fixed age of 60 makes it a paid one; the youngest of
    // these purchases is 89 days old.
    payPurchase(purchase, cents(count * line.price), purchaseKey, after(created, 3), 60)
    addStock(line, after(created, 24))
  }
}

/** Adds a customer's products and delivery address, which follow from the orders. */
function addCustomerData(company: StoredCompany) {
  // A seed of its own keeps the product codes independent of how many numbers were drawn before.
  restartRandom(`after the deals of ${company.companyCode}`)
  const { id, name, address = '', phone = '' } = company
  const ordered = offers.by('company_id', id).filter(isOrder)
  // Sorted as text, which puts the earliest order first as long as the times start with the year,
  // then month and day.
  const times = ordered.map(({ gmt_create }) => gmt_create).sort()
  const [first = ''] = times
  // The set gives one entry per product, however often it was ordered. Without orders it is empty,
  // so `unix` never gets the empty default of `first`.
  for (const productid of new Set(ordered.flatMap((offer) => linesOf(offer).map((line) => line.product_id)))) {
    const customerProductCode = randomBelow(2) ? `${name.slice(0, 2).toUpperCase()}-${1000 + randomBelow(9000)}` : ''
    companyProducts.add({ company_id: id, productid, customerProductCode, createTime: unix(first) })
  }
  if (first) {
    const [contact] = contactsOf(id)
    consignees.add({
      companyid: id,
      consignee: name,
      address,
      contacts: contact?.name ?? '',
      phone,
      updateTime: unix(first),
    })
  }
}
