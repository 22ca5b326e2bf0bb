/*
 * Works out what a customer has ordered, received, paid and still owes, and keeps the data entered
 * by hand for it: credit limits, shipments made elsewhere and followed products. Most yearly
 * reports take the facts of one customer and pass them to monthRows, which sums or counts them by
 * month and compares them with the year before. Amounts in foreign currency are multiplied by
 * their exchange rate before they are added. Handlers for a single customer first check that the
 * caller may see or edit it, and only then use its id.
 */
import dayjs from 'dayjs'
import { percent, roundPrice } from '../../src/foundation/util/decimals'
import { isOrder, offerTypes, unfinished } from '../../src/foundation/util/stateCodes'
import type { CompanyQuery } from '../../src/customers/customers.types'
import { actions, data, done, refuse } from '../actions'
import { sumOf } from '../flow/amounts'
import { isDeal, isInForce } from '../flow/books'
import { claimRow } from '../flow/cash'
import { claimsFor, receiptsOf, owedFor } from '../flow/receipts'
import { countOf, factsOfAccounts, factsOfOffers, factsOfReceipts, factsOfShipments, type Fact } from '../flow/facts'
import { redactFigures } from '../flow/goods'
import { listWaybills } from '../flow/lists/waybills'
import { offers, products, waybills, type StoredOffer } from '../flow/records'
import { waybillRow } from '../flow/shipments'
import { offerRow } from '../flow/sums'
import { isAdmin, isManager } from '../people'
import { idList } from '../records'
import { thisYear, today } from '../time'
import { editableCompanies, editableCompany, visibleCompany } from './access'
import { findCompanies } from './list'
import { companies, companyProducts, manualShipments, type CompanyProduct } from './records'
import { shippedLastYear, yearAgo } from './times'

/**
 * Goes through text to cut the digits, then back to a number, so that sums don't show the tails of
 * binary fractions.
 */
const rounded = (amount: number, digits = 2) => Number(amount.toFixed(digits))
/**
 * A share, not a percentage: 150 after 120 gives 0.25. Without an earlier amount there is nothing
 * to divide by, and the answer is null.
 */
const growth = (now: number, before: number) => (before ? rounded((now - before) / before, 4) : null)
const ofCompany = <One extends Fact>(facts: One[], id: number) => facts.filter(({ company_id }) => company_id === id)

/** The facts of a figure, and the field to sum up. Without a field, the documents are counted. */
type Figure = [facts: Fact[], field?: 'base' | 'quantity']

/**
 * A row for each month, with each figure, last year's figure (name + "2") and the growth ("r" + name). A month has no growth before
 * it is over.
 */
function monthRows(year: number, figures: Record<string, Figure>) {
  const amount = ([facts, field]: Figure, month: string) => {
    // Dates are text, so a month such as 2024-03 is matched by its beginning.
    const ofMonth = facts.filter(({ date }) => date.startsWith(month))
    // Facts can be lines of the same document. Counting distinct ids makes an order with three
    // lines one order, while sums take all three lines.
    return field
      ? rounded(ofMonth.reduce((sum, fact) => sum + fact[field], 0))
      : new Set(ofMonth.map(({ id }) => id)).size
  }
  return Array.from({ length: 12 }, (_, index) => {
    // The same month in both years: for March 2024 these are 2024-03 and 2023-03. The padding is
    // needed for the match with the dates and for the comparison with today.
    const [month, yearEarlier] = [year, year - 1].map(
      (figureYear) => `${figureYear}-${String(index + 1).padStart(2, '0')}`,
    )
    // The current month isn't over yet; its growth stays null, as a part of a month would be
    // compared with a full one.
    const isOver = month < today().slice(0, 7)
    const fields = Object.entries(figures).flatMap(([name, figure]) => {
      const [now, before] = [amount(figure, month), amount(figure, yearEarlier)]
      // A figure named money thus becomes money, money2 and rmoney.
      return [[name, now], [name + '2', before], ['r' + name, isOver ? growth(now, before) : null]] // prettier-ignore
    })
    return { month: index + 1, ...Object.fromEntries(fields) }
  })
}
/**
 * A missing, zero or unreadable year means the current one.
 */
const yearOf = (year: unknown) => Number(year) || thisYear()

/**
 * Cancelled or otherwise invalid orders are left out by isInForce, and offerRow adds the computed
 * fields that the credit figures need.
 */
const ordersOf = (companyId: number) =>
  offers
    .by('company_id', companyId)
    .filter((offer) => isOrder(offer) && isInForce(offer))
    .map((order) => offerRow(order))
const isLate = (labels: string) => labels.includes('收款异常')

/**
 * The customer's credit limit, and how much of it is used. An order that is checked (`judged`) doesn't count itself.
 */
export function creditLimit(id: number, judged?: number) {
  // Without `judged` all orders stay, since no order has an undefined id.
  const orders = ordersOf(id).filter((order) => order.id !== judged)
  // Orders with days for payment are the ones on credit; the others don't use up the limit.
  const onCredit = orders.filter(({ payday }) => payday > 0)
  // Compares text: a time on the first day is longer than the bare date and therefore counts as
  // later, so that day is included.
  const recent = (list: typeof orders) => list.filter(({ gmt_create }) => gmt_create >= yearAgo())
  // Adds up in the base currency: 1000 at a rate of 7 counts as 7000.
  const money = (list: typeof orders) =>
    rounded(list.reduce((sum, { total_money, exchange_rate }) => sum + total_money * exchange_rate, 0))
  const offerReceived = rounded(
    onCredit.reduce((sum, { receiveMoney, exchange_rate }) => sum + receiveMoney * exchange_rate, 0),
  )
  // The customer must exist; the id is expected to come from a check such as visibleCompany.
  const limit = companies.get(id)!.creditLimit
  // Uses what is still owed, on credit orders of any age, while the list below shows only those of
  // the last year. The remainder can be negative: a limit of 50000 with 62000 used leaves -12000.
  const usedCreditLimit = rounded(onCredit.reduce((sum, order) => sum + owedFor(order) * order.exchange_rate, 0))
  return {
    id,
    creditLimit: limit,
    usedCreditLimit,
    remainingCreditLimit: rounded(limit - usedCreditLimit),
    offerAmount: money(onCredit),
    offerReceived,
    lastYearPayDayOfferAmount: money(recent(onCredit)),
    lastYearOfferAmount: money(recent(orders)),
    offerPaymentExceptionCount: orders.filter(({ label }) => isLate(label)).length,
    offerList: recent(onCredit).sort((one, other) => other.gmt_create.localeCompare(one.gmt_create)),
    waybillList: waybills
      .by('companyid', id)
      .map((waybill) => waybillRow(waybill))
      .filter(({ sysLabel }) => isLate(sysLabel)),
  }
}

/** A customer's order lines of one product. */
const orderedLines = (companyId: number, productId: number) =>
  ofCompany(factsOfOffers(offerTypes.order), companyId).filter(({ product_id }) => product_id === productId)

/**
 * Adds to a link the product's names and what the customer has ordered of it in the last two
 * years. If the product no longer exists, its texts are empty and the link is still listed.
 */
function followedProduct(link: CompanyProduct) {
  const { cname = '', productCode = '', model_number = '', standard = '' } = products.get(link.productid) ?? {}
  const since = dayjs().subtract(2, 'year').format('YYYY-MM-DD')
  const recent = orderedLines(link.company_id, link.productid).filter(({ date }) => date >= since)
  const productcount = rounded(recent.reduce((sum, { quantity }) => sum + quantity, 0))
  // The price in the answer is the average over all these lines: 3000 for 200 pieces gives 15.
  // With no quantity it is 0, which avoids a division by zero.
  const allmoney = rounded(recent.reduce((sum, { base }) => sum + base, 0))
  return {
    ...link,
    cname,
    productCode,
    model_number,
    standard,
    productcount,
    allmoney,
    ordercount: countOf(recent),
    price: productcount ? roundPrice(allmoney / productcount, 2) : 0,
  }
}

const existingLink = (id: unknown) => companyProducts.get(id) ?? refuse('关联产品不存在或已被删除')

/** Counts the customers of a query: `all`, and those `having` at least a number of offers that pass a test. */
function countCustomers(query: CompanyQuery, user: Parameters<typeof findCompanies>[1]) {
  // The query is run once, and each test then counts within the same customers.
  const chosen = findCompanies(query, user)
  const having = (least: number, test: (offer: StoredOffer) => boolean) => {
    const counts = new Map<number, number>()
    // Counts the offers of all customers in one pass; the selection is applied afterwards, when
    // the chosen customers look up their number.
    for (const { company_id } of offers.filter(test)) counts.set(company_id, (counts.get(company_id) ?? 0) + 1)
    return chosen.filter(({ id }) => (counts.get(id) ?? 0) >= least).length
  }
  return { all: chosen.length, having }
}

actions({
  'company/getSaleDatabyYear'(call) {
    const { id } = visibleCompany(call, call.id)
    const orders = ofCompany(factsOfOffers(offerTypes.order), id)
    return data(
      monthRows(yearOf(call.args.year), {
        offerCount: [orders],
        offerMoney: [orders, 'base'],
        offerReceiveMoney: [ofCompany(factsOfReceipts('offer_id'), id), 'base'],
      }),
    )
  },

  /** Each shipment counts on the day that finance has chosen for its books. */
  'company/getLirunDatabyYear'(call) {
    const { id } = visibleCompany(call, call.id)
    const closed = ofCompany(factsOfAccounts('waybillid'), id)
    // monthRows can only sum `base` or `quantity`. Receipts and profit are therefore put into
    // `base` on copies of the accounts, which leaves the accounts themselves unchanged.
    const months = monthRows(yearOf(call.args.year), {
      waybillCount: [closed],
      waybillMoney: [closed, 'base'],
      waybillReceiveMoney: [closed.map((account) => ({ ...account, base: account.receipts })), 'base'],
      lirun: [closed.map((account) => ({ ...account, base: account.profit })), 'base'],
    })
    return data(redactFigures(call.user, months))
  },

  'report/getWaybillMonthStat'(call) {
    const shipments = ofCompany(factsOfShipments(), visibleCompany(call, call.args.companyid).id)
    // Only years with a shipment appear in the answer, each with twelve amounts, zeros included.
    const years = [...new Set(shipments.map(({ date }) => Number(date.slice(0, 4))))]
    const amounts = (year: number) => monthRows(year, { money: [shipments, 'base'] }).map(({ money }) => money)
    return data(Object.fromEntries(years.map((year) => [year, amounts(year)])))
  },

  'company/receiveStat'(call) {
    const companyid = visibleCompany(call, call.id).id
    // Only the shipments of the list below this sum: users who see a shared customer may not see all of his shipments.
    const due = listWaybills({ companyid, receiveStates: [...unfinished] }, call)
    // The debt is in the currency of the shipment and needs the rate; the receipts below are
    // summed in the base currency already.
    const duePay = due.reduce((sum, waybill) => sum + owedFor(waybill) * waybill.exchangeRate, 0)
    const payed = sumOf(waybills.by('companyid', companyid), (waybill) => receiptsOf(waybill).inBase)
    return data({ duePay: rounded(duePay), payed: rounded(payed) })
  },

  'collect/getWaybillReceiveList'(call) {
    const { id } = visibleCompany(call, call.args.companyid)
    // Each claim gets the code of its shipment, because the combined list no longer shows where it
    // belongs.
    const claims = waybills
      .by('companyid', id)
      .flatMap((waybill) =>
        claimsFor(waybill).map((claim) => ({ ...claimRow(claim), waybillCode: waybill.waybillCode })),
      )
    // These times are numbers, so they can be subtracted; the newest claim comes first.
    return data(claims.sort((one, other) => other.createTime - one.createTime))
  },

  'company/getCreditLimit': (call) => data(redactFigures(call.user, creditLimit(visibleCompany(call, call.id).id))),

  'company/editCreditLimit'(call) {
    if (!isManager(call.user) && !isAdmin(call.user)) refuse('您没有权限执行此操作')
    const value = Number(call.args.value)
    // Written as a negation so that text which is no number is refused too: NaN isn't greater than
    // 0. Zero and infinity are refused as well.
    if (!(value > 0) || !isFinite(value)) refuse('请输入正确的金额')
    // The right to edit is checked for the whole selection before the first limit is saved.
    for (const { id } of editableCompanies(call, call.args.ids)) companies.save({ id, creditLimit: value })
    return done()
  },

  /** Shipments that were made outside the system; the answer is the customer's new total. */
  'company/updateCompanySalemoney'(call) {
    const { id } = editableCompany(call, call.id)
    const money = Number(call.args.money)
    // Zero and anything that isn't a finite number are refused. A negative amount is accepted and
    // lowers the total.
    if (!money || !isFinite(money)) refuse('请输入正确的金额')
    // An empty date has to become undefined, which dayjs takes as now; null or an empty text would
    // give an invalid date.
    const createTime = dayjs(call.args.createTime || undefined).format('YYYY-MM-DD')
    manualShipments.add({ company_id: id, money, createTime, remark: String(call.args.remark ?? '') })
    // A shipment dated more than a year ago is stored but doesn't change this total. A customer
    // without any gets 0.
    return data(shippedLastYear().get(id) ?? 0)
  },

  'company/getComapnyWaybill'(call) {
    const listOf = (id: number) => manualShipments.filter(({ company_id }) => company_id === id).reverse()
    // Each customer is checked on its own before its shipments are listed.
    const chosen = idList(call.args.ids).map((id) => visibleCompany(call, id))
    return data(chosen.map(({ id, name }) => ({ id, name, list: listOf(id) })))
  },

  'company/getCompanyProducts'(call) {
    const { id } = visibleCompany(call, call.id)
    return data(companyProducts.filter(({ company_id }) => company_id === id).map(followedProduct))
  },

  'company/addCompanyProduct'(call) {
    const company_id = editableCompany(call, call.id).id
    // Converted because the comparison below is strict: the text "12" would never match a stored
    // 12, and the product could be linked twice.
    const productid = Number(call.args.productid)
    const linked = companyProducts.find((link) => link.company_id === company_id && link.productid === productid)
    if (linked) refuse('此产品已关联')
    return data(companyProducts.add({ company_id, productid, customerProductCode: '', createTime: dayjs().unix() }))
  },

  'company/delCompanyProduct'(call) {
    // The customer is taken from the stored link and not from the call, so the right is checked
    // for the one it really belongs to.
    const { id, company_id } = existingLink(call.id)
    editableCompany(call, company_id)
    companyProducts.remove(id)
    return done()
  },

  'company/updateCustomerProductCode'(call) {
    const { id, company_id } = existingLink(call.id)
    editableCompany(call, company_id)
    // A missing code is stored as an empty text, which also serves to clear it.
    companyProducts.save({ id, customerProductCode: String(call.args.customerProductCode ?? '') })
    return done()
  },

  'report/getCompanyProductYearReport'(call) {
    const { companyid, productid, year } = call.args
    const lines = orderedLines(visibleCompany(call, companyid).id, Number(productid))
    const rows = monthRows(yearOf(year), { count: [lines, 'quantity'], amount: [lines, 'base'] })
    // Null is passed on as it is. Otherwise the share becomes a percentage, rounded again because
    // 0.07 * 100 gives 7.000000000000001.
    const text = (rate: number | null) => percent(rate && rounded(rate * 100))
    return data(
      rows.map(({ month, count, count2, rcount, amount, amount2, ramount }) => {
        const counts = { thisCount: count, lastCount: count2, rateCount: text(rcount) }
        return { month, ...counts, thisAmount: amount, lastAmount: amount2, rateAmount: text(ramount) }
      }),
    )
  },

  /** Stable customers have ordered at least three times within a year. */
  'report/getCompanyTypeCount'({ args, user }) {
    const { all, having } = countCustomers(args as CompanyQuery, user)
    const since = dayjs().subtract(1, 'year').format('YYYY-MM-DD')
    // The stages aren't exclusive: a stable customer is also counted under order and offer, so the
    // numbers don't add up to `all`.
    const counts = {
      all,
      offer: having(1, () => true),
      order: having(1, isDeal),
      stable: having(3, (offer) => offer.gmt_create >= since && isDeal(offer)),
    }
    // Each stage yields a count and its share of all chosen customers: 30 of 80 give 37.5. With no
    // customers the share is 0.
    const fields = Object.entries(counts).flatMap(([stage, count]) => [
      [stage + '_count', count],
      [stage + '_percent', all ? rounded((100 * count) / all) : 0],
    ])
    return data(Object.fromEntries(fields))
  },

  'report/getCompany2OrderRate'({ args, user }) {
    const { all, having } = countCustomers(args as CompanyQuery, user)
    // Counts customers with at least one deal, not the deals themselves; the rate is left to the
    // receiver of the answer.
    return data({ all_count: all, order_count: having(1, isDeal) })
  },
})
