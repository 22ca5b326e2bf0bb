import dayjs from 'dayjs'
import { covered } from '../../src/foundation/util/decimals'
import { offerTypes } from '../../src/foundation/util/stateCodes'
import type { Salary } from '../../src/finance/commissions/commissions.api'
import { actions, data, done, refuse } from '../actions'
import { cents, roundFloat, sumOf } from '../flow/amounts'
import { isInForce } from '../flow/books'
import { claimRow, sharedPart } from '../flow/cash'
import { parseForm } from '../flow/forms'
import {
  claims,
  offers,
  orderOf,
  receivedTime,
  sellerOn,
  waybills,
  type StoredOffer,
  type StoredWaybill,
} from '../flow/records'
import { waybillRow } from '../flow/shipments'
import { offerRow } from '../flow/sums'
import { groupsOf } from '../lists'
import { notify } from '../messages'
import { userName } from '../people'
import { collection, type Row } from '../records'
import { users } from '../seed/organisation'
import { exportSheet, type CellValue } from '../sheets'
import { now, today } from '../time'

const salaryForm = {
  userid: 0,
  year: 0,
  month: 0,
  type: 0,
  baseSalary: 0,
  otherMoney: 0,
  otherMoneyDetail: '',
  level1Rate: 0,
  level2Rate: 0,
  level3Rate: 0,
  level1Money: 0,
  level2Money: 0,
}
type StoredSalary = typeof salaryForm &
  Row &
  Pick<Salary, 'allMoney' | 'allMoneyDetail' | 'commissionMoney' | 'allSalary'> &
  Record<'createTime' | 'createUser' | 'updateTime' | 'updateUser', string>
export const salaries = collection<StoredSalary>('salaries')

/** A row of the performance details: a document, or a claim. */
interface Entry extends Row {
  collectid?: number
  money?: number
  exchangeRate?: number
  profit?: number
  total_profit_order?: number
  [shown: string]: unknown
}

/** Such a row with its amount in the base currency. */
type Counted = [worth: number, entry: Entry]

/** Shipments and orders with closed books, and their profit. */
function shipmentProfit(shipment: StoredWaybill): Counted {
  const { id, waybillCode, accountingQueryDate, profit } = waybillRow(shipment)
  return [profit, { id, waybillCode, accountingQueryDate, profit }]
}
function orderProfit(order: StoredOffer): Counted {
  const { id, offer_number, accountingQueryDate, total_profit_order } = offerRow(order)
  return [total_profit_order, { id, offer_number, accountingQueryDate, total_profit_order }]
}

/**
 * A salesperson's sales, receipts or profits that count for the commission type, from the days that `isDue` accepts.
 * Profits count only once the books are closed.
 */
function performance({ type, userid }: typeof salaryForm, isDue: (time: string | number) => boolean): Counted[] {
  const isOwn = (document: StoredOffer | StoredWaybill | undefined, time: string | number, soldAt = time) =>
    !!document && !!time && isDue(time) && sellerOn(document, soldAt) === userid
  const orders = (timeOf: (order: StoredOffer) => string) =>
    offers.by('type', offerTypes.order).filter((order) => isInForce(order) && isOwn(order, timeOf(order)))
  switch (type) {
    case 1:
      return waybills
        .filter((shipment) => !!shipment.accountDate && isOwn(shipment, shipment.accountingQueryDate))
        .map(shipmentProfit)
    case 3:
      return waybills
        .filter((shipment) => isOwn(shipment, shipment.createTime))
        .map((shipment) => {
          const { id, waybillCode, createTime, totalPrice, exchangeRate } = waybillRow(shipment)
          return [totalPrice * exchangeRate, { id, waybillCode, createTime, totalPrice, exchangeRate }]
        })
    case 4:
      return orders(({ check_date, accountingQueryDate }) => check_date && accountingQueryDate).map(orderProfit)
    case 2:
    case 5:
      return claims.rows.flatMap((claim): Counted[] => {
        // Where only orders or only shipments claim receipts, their claims count for both types.
        const part = !!claim.waybillid === (type === 2) ? 1 : sharedPart(claim)
        const order = orderOf(claim)
        const isRefused = !!order && !isInForce(order) && !!offers.get(order.id)
        const document = waybills.get(claim.waybillid) ?? order
        if (!part || isRefused || !isOwn(document, claim.createTime, receivedTime(claim))) return []
        const { id, collectid, offer_number, waybillCode, createTime, exchangeRate } = claimRow(claim)
        const money = roundFloat(part * claim.money)
        const number = { [type === 2 ? 'waybillCode' : 'offer_number']: waybillCode || offer_number }
        return [[money * exchangeRate, { id, collectid, ...number, createTime, money, exchangeRate }]]
      })
    default:
      return orders(({ gmt_create }) => gmt_create).map((order) => {
        const { id, offer_number, gmt_create, total_money, exchange_rate } = offerRow(order)
        return [total_money * exchange_rate, { id, offer_number, gmt_create, total_money, exchange_rate }]
      })
  }
}

/** Each rate holds for the part of the amount within its tier; a tier without a bound has no end. */
export function commissionOf(
  amount: number,
  salary: Pick<StoredSalary, `level${1 | 2 | 3}Rate` | `level${1 | 2}Money`>,
) {
  const { level1Rate, level2Rate, level3Rate } = salary
  const second = salary.level1Money || Infinity
  const third = Math.max(salary.level2Money || Infinity, second)
  const partBetween = (from: number, to: number) => Math.max(0, Math.min(amount, to) - from)
  const parts = [
    partBetween(0, second) * level1Rate,
    partBetween(second, third) * level2Rate,
    partBetween(third, Infinity) * level3Rate,
  ]
  return cents(sumOf(parts, (part) => part) / 100)
}

const withName = (salary: StoredSalary) => ({ ...salary, userName: userName(salary.userid) })
const monthOf = ({ year, month }: Pick<StoredSalary, 'year' | 'month'>) => year * 12 + month
function monthOfDay(date: string | number) {
  const day = typeof date === 'number' ? dayjs.unix(date) : dayjs(date)
  return monthOf({ year: day.year(), month: day.month() + 1 })
}

/** Earlier versions have reckoned months of the coming year by mistake: those rows wait for their time. */
const hasBegun = (salary: Pick<StoredSalary, 'year' | 'month'>) => monthOf(salary) <= monthOfDay(today())

/** The records that each commission type counts: no record is counted twice. */
const counts = ['', 'shipment', 'claim', 'shipment', 'order', 'claim', 'order']
const entriesOf = ({ allMoneyDetail }: StoredSalary): Entry[] => JSON.parse(String(allMoneyDetail))
const countedBy = (salary: StoredSalary) => entriesOf(salary).map(({ id }) => `${counts[salary.type]} ${id}`)

/**
 * Takes back what other wages have had for claims that were undone since. A wage gives back no more than it has; the
 * next ones give the rest.
 */
function undone(others: StoredSalary[], most: number): Counted[] {
  const gone = others.flatMap(entriesOf).filter(({ id, collectid }) => collectid && !claims.get(id))
  let left = Math.max(0, most)
  return [...groupsOf(gone, ({ id }) => id).values()].flatMap((had): Counted[] => {
    const [{ exchangeRate = 1 }] = had
    const rest = sumOf(had, ({ money = 0 }) => money)
    const money = Math.min(rest, Math.floor(roundFloat((left * 100) / exchangeRate)) / 100)
    if (!money) return []
    left -= money * exchangeRate
    return [[-money * exchangeRate, { ...had[0], money: -money }]]
  })
}

/**
 * The same money can be claimed for an order and for its shipment. After somebody's commission type has changed from one to
 * the other, this takes off what other wages have counted of a receipt.
 */
function countedOtherwise(documents: Counted[], form: typeof salaryForm, own: StoredSalary[]): Counted[] {
  const wages = own.filter(({ type }) => counts[type] === 'claim')
  if (counts[form.type] !== 'claim' || wages.every(({ type }) => type === form.type)) return []
  const had = wages.flatMap(entriesOf).filter(({ id }) => claims.get(id))
  const claimed = [2, 5].map((type) => performance({ ...form, type }, () => true).map(([, entry]) => entry))
  return [...groupsOf(documents, ([, { collectid }]) => collectid)].flatMap(([receipt, due]): Counted[] => {
    const moneyIn = (entries: Entry[]) =>
      sumOf(entries, ({ collectid, money = 0 }) => (collectid === receipt ? money : 0))
    const money = moneyIn(due.map(([, entry]) => entry))
    const [most] = claimed.map(moneyIn).sort((one, other) => Math.abs(other) - Math.abs(one))
    const excess = cents(money - covered(money, most - moneyIn(had)))
    const [, entry] = due[0]
    return excess ? [[-excess * entry.exchangeRate!, { ...entry, money: -excess }]] : []
  })
}

/** The profit of a shipment or order now: 0 after its deletion, undefined while its books are open again. */
function profitNow(type: number, id: number): number | undefined {
  const [shipment, order] = [type === 1 && waybills.get(id), type === 4 && offers.get(id)]
  if (shipment) return shipment.accountDate ? shipmentProfit(shipment)[0] : undefined
  if (order) return order.check_date ? orderProfit(order)[0] : undefined
  return 0
}

/**
 * Corrections of profits that earlier wages have counted, when the books were opened and closed again since. A higher
 * profit is added to this wage, a lower one taken off it, but never below 0: later wages lose the rest.
 */
function closedAnew(form: typeof salaryForm, others: StoredSalary[], previous: StoredSalary | undefined, most: number) {
  if (![1, 4].includes(form.type)) return []
  const field = form.type === 1 ? 'profit' : 'total_profit_order'
  const profitIn = (entry: Entry) => entry[field] ?? 0
  // A change of the base currency converts a wage's sum, but not the profits behind it: they can't be compared then.
  const alike = others.filter(
    (salary) => salary.type === form.type && cents(sumOf(entriesOf(salary), profitIn)) === cents(salary.allMoney ?? 0),
  )
  const earlier = [...alike.filter((salary) => monthOf(salary) < monthOf(form)), ...(previous ? [previous] : [])]
  const wanted = new Set(earlier.flatMap(entriesOf).map(({ id }) => id))
  let left = Math.max(0, most)
  return [...groupsOf(alike.flatMap(entriesOf), ({ id }) => id)].flatMap(([id, had]): Counted[] => {
    const profit = wanted.has(id) ? profitNow(form.type, id) : undefined
    if (profit === undefined) return []
    const difference = Math.max(-left, cents(profit - sumOf(had, profitIn)))
    left += Math.min(0, difference)
    return difference ? [[difference, { ...had[0], [field]: difference }]] : []
  })
}

/**
 * Tells which deals a wage counts by their month: its own, and those between the person's first and last earlier wages,
 * as money may be claimed late. Months since the last wage wait for wages of their own.
 */
function dueIn(form: typeof salaryForm, own: StoredSalary[]) {
  const ofType = own.filter(({ type }) => type === form.type).map(monthOf)
  const otherwise = own.map(monthOf).filter((month) => !ofType.includes(month))
  const earlier = ofType.filter((month) => month < monthOf(form))
  const [first, last] = [Math.min(...earlier), Math.max(...earlier)]
  return (time: string | number) => {
    const month = monthOfDay(time)
    return month === monthOf(form) || (month >= first && month <= last && !otherwise.includes(month))
  }
}

/**
 * Computes a person's wage for a month and replaces the stored one. An order or receipt that another wage has counted
 * stays there, even if it has another seller or date by now.
 */
export function computeSalary(form: typeof salaryForm, author: string, time = now()) {
  const previous = salaries.by('userid', form.userid).find((salary) => monthOf(salary) === monthOf(form))
  const others = salaries.filter((salary) => salary.id !== previous?.id && hasBegun(salary))
  const counted = new Set(others.flatMap(countedBy))
  const own = others.filter(({ userid }) => userid === form.userid)
  const documents = performance(form, dueIn(form, own)).filter(
    ([, { id }]) => !counted.has(`${counts[form.type]} ${id}`),
  )
  documents.push(...countedOtherwise(documents, form, own))
  const worthOf = () => sumOf(documents, ([worth]) => worth)
  const alike = own.filter(({ type }) => counts[type] === counts[form.type])
  documents.push(...undone(alike, worthOf()), ...closedAnew(form, own, previous, worthOf()))
  const allMoney = cents(worthOf())
  const commissionMoney = commissionOf(allMoney, form)
  return salaries.save({
    createTime: time,
    createUser: author,
    ...previous,
    ...form,
    allMoney,
    allMoneyDetail: JSON.stringify(documents.map(([, entry]) => entry)),
    commissionMoney,
    allSalary: cents(form.baseSalary + form.otherMoney + commissionMoney),
    updateTime: time,
    updateUser: author,
  })
}

/** Whether somebody had a wage in the last two months: who has left is still paid for his last one. */
export const paidLately = (userid: number) =>
  salaries.by('userid', userid).some((salary) => monthOf(salary) >= monthOfDay(today()) - 2)

actions({
  'Salary/gets'({ args, need }) {
    need('account')
    const wanted = monthOf({ year: Number(args.year), month: Number(args.month) })
    return data(salaries.filter((salary) => monthOf(salary) === wanted).map(withName))
  },
  'salary/getLastRecord'({ args, need }) {
    need('account')
    const paid = salaries.by('userid', Number(args.userid)).filter(hasBegun)
    const wages = paid.toSorted((one, other) => monthOf(other) - monthOf(one))
    const [last] = wages
    if (!last) return done()
    // After the month in which somebody left, only commission is paid.
    const { state, leftOn = '', absence } = users.get(last.userid)!
    const isGone = !state && !(leftOn && monthOf(last) < monthOfDay(leftOn))
    if (isGone) return data(withName({ ...last, baseSalary: 0, otherMoney: 0, otherMoneyDetail: '' }))
    // After a return, the basic pay from before the absence is proposed again.
    const isOfAbsence = (salary: StoredSalary) =>
      !!absence && monthOf(salary) > monthOfDay(absence.from) && salary.updateTime < absence.to
    const { baseSalary, otherMoney, otherMoneyDetail } = wages.find((salary) => !isOfAbsence(salary)) ?? last
    return data(withName({ ...last, baseSalary, otherMoney, otherMoneyDetail }))
  },
  'Salary/add'({ args, need, user }) {
    need('account')
    const form = parseForm(salaryForm, args)
    if (!userName(form.userid)) refuse('请选择销售')
    if (!form.type) refuse('请选择提成类型')
    if (!hasBegun(form)) refuse('{}年{}月还没有开始，请检查年份', form.year, form.month)
    const previous = salaries.by('userid', form.userid).find((salary) => monthOf(salary) === monthOf(form))
    const salary = computeSalary(form, user.cname)
    const { id: sourceid, year, month, userid } = salary
    if (salary.allSalary !== previous?.allSalary)
      notify('commission', userid, {
        text: '您{}年{}月的提成已核算',
        values: [`${year}`, `${month}`],
        keyword: '',
        sourceid,
      })
    return data(withName(salary))
  },
  'Salary/export'(call) {
    call.need('account')
    const rows: Salary[] = call.args.data
    // Only rows that were reckoned have a month.
    const { year, month } = rows.find((row) => row.month) ?? {}
    const period = month ? `${year}-${String(month).padStart(2, '0')}` : ''
    const columns: [string, (row: Salary) => CellValue][] = [
      ['月份', () => period],
      ['销售', ({ userid }) => userName(userid ?? 0)],
      ['基本工资', ({ baseSalary }) => baseSalary],
      ['其他工资', ({ otherMoney }) => otherMoney],
      ['提成工资', ({ commissionMoney }) => commissionMoney],
      ['总工资', ({ allSalary }) => allSalary],
      ['业绩金额', ({ allMoney }) => allMoney],
      ['其他工资明细', ({ otherMoneyDetail }) => otherMoneyDetail],
    ]
    return exportSheet(
      call,
      '提成核算',
      columns.map(([title]) => title),
      rows.map((row) => columns.map(([, value]) => value(row))),
      period || undefined,
    )
  },
})
