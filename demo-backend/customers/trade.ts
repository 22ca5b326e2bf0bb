import dayjs from 'dayjs'
import type { CompanyQuery } from '../../src/customers/customers.types'
import { actions, data, done, refuse } from '../actions'
import { products } from '../flow/records'
import { isAdmin, isManager, userName } from '../people'
import { idList, pageOf } from '../records'
import { ownCompany, seenCompany } from './access'
import { chosenCompanies } from './list'
import { ownCompanies } from './pool'
import {
  companies,
  companyProducts,
  manualShipments,
  offers,
  waybillReceives,
  waybills,
  type CompanyProduct,
  type Offer,
  type Waybill,
} from './records'

const rounded = (amount: number, digits = 2) => Number(amount.toFixed(digits))
const sum = <T>(rows: T[], amount: (row: T) => number) => rounded(rows.reduce((total, row) => total + amount(row), 0))
const growth = (now: number, before: number) => (before ? rounded((now - before) / before, 4) : null)
const months = Array.from({ length: 12 }, (_, index) => index + 1)

const ordersOf = (companyId: number) => offers.filter(({ company_id, type }) => company_id === companyId && type === 3)
const waybillsOf = (companyId: number) => waybills.filter(({ company_id }) => company_id === companyId)

/** Customer id → amount shipped in the last twelve months, in the base currency. */
export function shippedLastYear(): Map<number, number> {
  const since = dayjs().subtract(1, 'year')
  const sums = new Map<number, number>()
  const add = (id: number, money: number) => sums.set(id, rounded((sums.get(id) ?? 0) + money))
  for (const { company_id, createTime, totalPrice, rate } of waybills.rows) {
    if (createTime >= since.unix()) add(company_id, totalPrice * rate)
  }
  for (const { company_id, createTime, money } of manualShipments.rows) {
    if (createTime >= since.format('YYYY-MM-DD')) add(company_id, money)
  }
  return sums
}

/** One row a month: each figure, the one of a year before (name + "2") and its growth ("r" + name). */
function monthRows<T>(
  rows: T[],
  dateOf: (row: T) => dayjs.Dayjs,
  year: number,
  figures: Record<string, (row: T) => number>,
) {
  const within = (wanted: number, month: number) =>
    rows.filter((row) => dateOf(row).year() === wanted && dateOf(row).month() + 1 === month)
  return months.map((month) => {
    const fields = Object.entries(figures).flatMap(([name, amount]) => {
      const [now, before] = [year, year - 1].map((wanted) => sum(within(wanted, month), amount))
      return [[name, now], [name + '2', before], ['r' + name, growth(now, before)]] // prettier-ignore
    })
    return { month, ...Object.fromEntries(fields) }
  })
}

const newestFirst = (one: { createTime: number }, other: { createTime: number }) => other.createTime - one.createTime
const offerDate = ({ gmt_create }: Offer) => dayjs(gmt_create)
const waybillDate = ({ createTime }: Waybill) => dayjs.unix(createTime)
const yearOf = (year: unknown) => Number(year) || dayjs().year()

/** The money should have come after the delivery and the days of credit. */
const isLate = ({ total_money, receiveMoney, gmt_create, delivery, payday }: Offer) =>
  receiveMoney < total_money &&
  dayjs(gmt_create)
    .add(delivery + payday, 'day')
    .isBefore(dayjs())
const isWaybillLate = ({ receiveState, createTime, payday }: Waybill) =>
  receiveState < 2 &&
  dayjs
    .unix(createTime)
    .add(payday || 30, 'day')
    .isBefore(dayjs())

function creditLimit(id: number) {
  const since = dayjs().subtract(1, 'year').format('YYYY-MM-DD')
  const orders = ordersOf(id)
  const onCredit = orders.filter(({ payday }) => payday > 0)
  const lastYear = (list: Offer[]) => list.filter(({ gmt_create }) => gmt_create >= since)
  const money = (list: Offer[]) => sum(list, ({ total_money, rate }) => total_money * rate)
  const received = sum(onCredit, ({ receiveMoney, rate }) => receiveMoney * rate)
  const limit = companies.get(id)!.creditLimit
  const usedCreditLimit = rounded(money(onCredit) - received)
  return {
    id,
    creditLimit: limit,
    usedCreditLimit,
    remainingCreditLimit: rounded(limit - usedCreditLimit),
    offerAmount: money(onCredit),
    offerReceived: received,
    lastYearPayDayOfferAmount: money(lastYear(onCredit)),
    lastYearOfferAmount: money(lastYear(orders)),
    offerPaymentExceptionCount: orders.filter(isLate).length,
    offerList: lastYear(onCredit)
      .sort((one, other) => other.gmt_create.localeCompare(one.gmt_create))
      .map((offer) => ({ ...offer, userName: userName(offer.user_id) })),
    waybillList: waybillsOf(id)
      .filter(isWaybillLate)
      .map((waybill) => ({ ...waybill, currencyEname: waybill.currency, userName: userName(waybill.user_id) })),
  }
}

/** What a customer bought of one product, with the date of the order. */
const purchases = (companyId: number, productId: number) =>
  ordersOf(companyId).flatMap(({ gmt_create, rate, products: lines }) =>
    lines
      .filter(({ product_id }) => product_id === productId)
      .map((line) => ({ ...line, gmt_create, money: line.quantity * line.price * rate })),
  )

function followedProduct(link: CompanyProduct) {
  const product = products.get(link.productid)
  const lines = purchases(link.company_id, link.productid)
  const since = dayjs().subtract(2, 'year').format('YYYY-MM-DD')
  const recent = lines.filter(({ gmt_create }) => gmt_create >= since)
  const productcount = sum(recent, ({ quantity }) => quantity)
  const allmoney = sum(recent, ({ money }) => money)
  return {
    ...link,
    cname: product?.cname ?? lines[0]?.name ?? '',
    productCode: product?.productCode ?? '',
    model_number: product?.model_number ?? lines[0]?.model ?? '',
    standard: product?.standard ?? lines[0]?.spec ?? '',
    productcount,
    ordercount: recent.length,
    allmoney,
    price: productcount ? rounded(allmoney / productcount) : 0,
  }
}

const ownLink = (id: unknown) => companyProducts.get(id) ?? refuse('关联产品不存在或已被删除')

/** The customers of a query: all, and those with at least one, or several, offers of some types. */
function dealing(query: CompanyQuery, user: Parameters<typeof chosenCompanies>[1]) {
  const chosen = chosenCompanies(query, user)
  const having = (least: number, test: (offer: Offer) => boolean) => {
    const counts = new Map<number, number>()
    for (const { company_id } of offers.filter(test)) counts.set(company_id, (counts.get(company_id) ?? 0) + 1)
    return chosen.filter(({ id }) => (counts.get(id) ?? 0) >= least).length
  }
  return { all: chosen.length, having }
}

actions({
  'company/getSaleDatabyYear'(call) {
    return data(
      monthRows(ordersOf(seenCompany(call, call.id).id), offerDate, yearOf(call.args.year), {
        offerCount: () => 1,
        offerMoney: ({ total_money, rate }) => total_money * rate,
        offerReceiveMoney: ({ receiveMoney, rate }) => receiveMoney * rate,
      }),
    )
  },

  'company/getLirunDatabyYear'(call) {
    return data(
      monthRows(waybillsOf(seenCompany(call, call.id).id), waybillDate, yearOf(call.args.year), {
        waybillCount: () => 1,
        waybillMoney: ({ totalPrice, rate }) => totalPrice * rate,
        waybillReceiveMoney: ({ receiveMoney, rate }) => receiveMoney * rate,
        lirun: ({ lirun }) => lirun,
      }),
    )
  },

  'report/getWaybillMonthStat'(call) {
    const own = waybillsOf(seenCompany(call, call.args.companyid).id)
    const years = [...new Set(own.map((waybill) => waybillDate(waybill).year()))]
    const amounts = (year: number) =>
      monthRows(own, waybillDate, year, { money: ({ totalPrice, rate }) => totalPrice * rate }).map((row) => row.money)
    return data(Object.fromEntries(years.map((year) => [year, amounts(year)])))
  },

  'company/receiveStat'(call) {
    const own = waybillsOf(seenCompany(call, call.id).id)
    const payed = sum(own, ({ receiveMoney, rate }) => receiveMoney * rate)
    return data({ duePay: rounded(sum(own, ({ totalPrice, rate }) => totalPrice * rate) - payed), payed })
  },

  'waybill/getWaybillList'(call) {
    const { id } = seenCompany(call, call.args.companyid)
    const states: number[] = call.args.receiveStates ?? [0, 1, 2]
    const own = waybillsOf(id).filter(({ receiveState }) => states.includes(receiveState))
    const rows = own.toSorted(newestFirst).map((waybill) => ({ ...waybill, userName: userName(waybill.user_id) }))
    return data(pageOf(rows, { index: call.args.index, size: call.args.size ?? rows.length }))
  },

  'collect/getWaybillReceiveList'(call) {
    const { id } = seenCompany(call, call.args.companyid)
    const own = waybillReceives.filter(({ company_id }) => company_id === id).sort(newestFirst)
    return data(own.map((receive) => ({ ...receive, userName: userName(receive.user_id) })))
  },

  'company/getCreditLimit': (call) => data(creditLimit(seenCompany(call, call.id).id)),

  'company/editCreditLimit'(call) {
    if (!isManager(call.user) && !isAdmin(call.user)) refuse('您没有权限执行此操作')
    const value = Number(call.args.value)
    if (!(value > 0) || !isFinite(value)) refuse('请输入正确的金额')
    for (const { id } of ownCompanies(call, call.args.ids)) companies.save({ id, creditLimit: value })
    return done()
  },

  /** Shipments that were made outside the system; the answer is the customer's new total. */
  'company/updateCompanySalemoney'(call) {
    const { id } = ownCompany(call, call.id)
    const money = Number(call.args.money)
    if (!money || !isFinite(money)) refuse('请输入正确的金额')
    const createTime = dayjs(call.args.createTime || undefined).format('YYYY-MM-DD')
    manualShipments.add({ company_id: id, money, createTime, remark: String(call.args.remark ?? '') })
    return data(shippedLastYear().get(id) ?? 0)
  },

  'company/getComapnyWaybill'(call) {
    const listOf = (id: number) => manualShipments.filter(({ company_id }) => company_id === id).reverse()
    const chosen = idList(call.args.ids).map((id) => seenCompany(call, id))
    return data(chosen.map(({ id, name }) => ({ id, name, list: listOf(id) })))
  },

  'company/getCompanyProducts'(call) {
    const { id } = seenCompany(call, call.id)
    return data(companyProducts.filter(({ company_id }) => company_id === id).map(followedProduct))
  },

  'company/addCompanyProduct'(call) {
    const company_id = ownCompany(call, call.id).id
    const productid = Number(call.args.productid)
    const linked = companyProducts.find((link) => link.company_id === company_id && link.productid === productid)
    if (linked) refuse('此产品已关联')
    return data(companyProducts.add({ company_id, productid, customerProductCode: '', createTime: dayjs().unix() }))
  },

  'company/delCompanyProduct'(call) {
    const { id, company_id } = ownLink(call.id)
    ownCompany(call, company_id)
    companyProducts.remove(id)
    return done()
  },

  'company/updateCustomerProductCode'(call) {
    const { id, company_id } = ownLink(call.id)
    ownCompany(call, company_id)
    companyProducts.save({ id, customerProductCode: String(call.args.customerProductCode ?? '') })
    return done()
  },

  'report/getCompanyProductYearReport'(call) {
    const { companyid, productid, year } = call.args
    const lines = purchases(seenCompany(call, companyid).id, Number(productid))
    const rows = monthRows(lines, ({ gmt_create }) => dayjs(gmt_create), yearOf(year), {
      count: ({ quantity }) => quantity,
      amount: ({ money }) => money,
    })
    const percent = (rate: number | null) => (rate === null ? '' : `${rounded(rate * 100)}%`)
    return data(
      rows.map(({ month, count, count2, rcount, amount, amount2, ramount }) => {
        const counts = { thisCount: count, lastCount: count2, rateCount: percent(rcount) }
        return { month, ...counts, thisAmount: amount, lastAmount: amount2, rateAmount: percent(ramount) }
      }),
    )
  },

  /** Stable customers have ordered at least three times within a year. */
  'report/getCompanyTypeCount'({ args, user }) {
    const { all, having } = dealing(args as CompanyQuery, user)
    const since = dayjs().subtract(1, 'year').format('YYYY-MM-DD')
    const counts = {
      all,
      offer: having(1, () => true),
      order: having(1, ({ type }) => type === 3),
      stable: having(3, ({ type, gmt_create }) => type === 3 && gmt_create >= since),
    }
    const fields = Object.entries(counts).flatMap(([stage, count]) => [
      [stage + '_count', count],
      [stage + '_percent', all ? rounded((100 * count) / all) : 0],
    ])
    return data(Object.fromEntries(fields))
  },

  'report/getCompany2OrderRate'({ args, user }) {
    const { all, having } = dealing(args as CompanyQuery, user)
    return data({ all_count: all, order_count: having(1, ({ type }) => type === 3) })
  },
})
