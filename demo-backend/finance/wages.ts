import dayjs from 'dayjs'
import { covered } from '../../src/foundation/util/decimals'
import type { Salary, SalarySettings } from '../../src/finance/commissions/commissions.api'
import { cents, roundFloat, sumOf } from '../flow/amounts'
import { isInForce } from '../flow/books'
import { counterpartsOf, isShipment, partIn, type Document } from '../flow/receipts'
import { claims, collects, offers, orderOf, waybills } from '../flow/records'
import { groupsOf } from '../lists'
import { collection } from '../records'
import { orgset } from '../seed/organisation'
import { now, today } from '../time'
import {
  amountOf,
  measures,
  orderEntry,
  performance,
  rateOf,
  shipmentEntry,
  withAmount,
  worthOf,
  type Entry,
} from './performance'

/**
 * Wages with commission. Each wage keeps the orders, shipments or claims that it has counted, in `allMoneyDetail`: other wages
 * don't count them again, but correct them if they have changed since.
 */

export const salaryForm = {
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
} satisfies Record<keyof SalarySettings | 'userid' | 'year' | 'month', unknown>
export type StoredSalary = typeof salaryForm &
  Omit<Required<Salary>, keyof typeof salaryForm | 'userName'> & {
    /** The base currency in which the wage was reckoned. */
    base?: string
  }
export const salaries = collection<StoredSalary>('salaries')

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

export const monthOf = ({ year, month }: Pick<StoredSalary, 'year' | 'month'>) => year * 12 + month
export function monthOfDay(date: string | number) {
  const day = typeof date === 'number' ? dayjs.unix(date) : dayjs(date)
  return monthOf({ year: day.year(), month: day.month() + 1 })
}

/** Earlier versions have reckoned months of the coming year by mistake: those rows wait for their time. */
export const hasBegun = (salary: Pick<StoredSalary, 'year' | 'month'>) => monthOf(salary) <= monthOfDay(today())

const entriesOf = ({ allMoneyDetail }: StoredSalary): Entry[] => JSON.parse(String(allMoneyDetail))
/** A text for the order, shipment or claim of an entry, such as "order 5". */
const keyOf = (type: number, { id }: Entry) => `${measures[type].kind} ${id}`
const documentKey = (document: Document) => `${isShipment(document) ? 'shipment' : 'order'} ${document.id}`
const countedBy = (salary: StoredSalary) =>
  entriesOf(salary).flatMap((entry) => (entry.isCorrection ? [] : keyOf(salary.type, entry)))

/** The order or shipment of an entry; of a claim, the one that has claimed the money. */
function documentOf(type: number, { id }: Entry): Document {
  const { kind } = measures[type]
  if (kind === 'shipment') return waybills.get(id)!
  if (kind === 'order') return offers.get(id)!
  const claim = claims.get(id)!
  return waybills.get(claim.waybillid) ?? orderOf(claim)!
}

/**
 * If somebody's commission type changes, an order that he was paid for would count again when it is shipped, paid or
 * accounted. This takes the goods of such orders and shipments, whose keys are in `paid`, out of an entry.
 */
function withoutPaid(type: number, entry: Entry, paid: Set<string>): Entry[] {
  const isPaid = (document: Document) => paid.has(documentKey(document))
  const document = documentOf(type, entry)
  if (isPaid(document)) return []
  const excluded = counterpartsOf(document).filter(isPaid).map(documentKey)
  if (!excluded.length) return [entry]
  const part = 1 - partIn(document, isPaid)
  return part ? [{ ...withAmount(type, entry, roundFloat(part * amountOf(type)(entry))), excluded }] : []
}

/** Whether wages of these types can correct each other. */
const isComparable = (one: number, other: number) =>
  one === other || (measures[one].kind === 'claim' && measures[other].kind === 'claim')

/**
 * The same money can be claimed for an order and for its shipment. After somebody's commission type has changed from one to
 * the other, these entries take off what other wages have counted of a receipt.
 */
function receiptDeductions(entries: Entry[], form: typeof salaryForm, own: StoredSalary[]): Entry[] {
  const wages = own.filter(({ type }) => measures[type].kind === 'claim')
  if (measures[form.type].kind !== 'claim' || wages.every(({ type }) => type === form.type)) return []
  const had = wages.flatMap(entriesOf).filter(({ id }) => claims.get(id))
  const claimed = [2, 5].map((type) => performance({ ...form, type }, () => true))
  return [...groupsOf(entries, ({ collectid }) => collectid)].flatMap(([receipt, due]): Entry[] => {
    const moneyIn = (entries: Entry[]) =>
      sumOf(entries, ({ collectid, money }) => (collectid === receipt ? Number(money) : 0))
    const money = moneyIn(due)
    const [most] = claimed.map(moneyIn).sort((one, other) => Math.abs(other) - Math.abs(one))
    const excess = cents(money - covered(money, most - moneyIn(had)))
    return excess ? [{ ...due[0], money: -excess }] : []
  })
}

/** The entry that an order, shipment or claim would have now; none after it was deleted or refused. */
function entriesNow(type: number, had: Entry[]): Entry[] {
  const [first] = had
  const [shipment, order, claim] = [waybills.get(first.id), offers.get(first.id), claims.get(first.id)]
  switch (measures[type].kind) {
    case 'shipment':
      return shipment ? withoutPaid(type, shipmentEntry(type, shipment), new Set(first.excluded)) : []
    case 'order':
      return order && isInForce(order) ? withoutPaid(type, orderEntry(type, order), new Set(first.excluded)) : []
    case 'claim': {
      const { exchangeRate } = collects.get(claim?.collectid) ?? {}
      return claim ? [{ ...withAmount(type, first, sumOf(had, amountOf(type))), exchangeRate }] : []
    }
  }
}
/** Profits are unknown while the books are open. */
const hasOpenBooks = (type: number, id: number) =>
  (type === 1 && waybills.get(id)?.accountDate === '') || (type === 4 && offers.get(id)?.check_date === '')

/**
 * What was cancelled, reduced or raised since a person's other wages have counted it: for each record the entries that
 * correct these wages.
 */
function changesSince(type: number, others: StoredSalary[]): Entry[][] {
  const amount = amountOf(type)
  const alike = others.filter((salary) => isComparable(salary.type, type))
  // Rates and profits differ a little after a change of the base currency: then only deleted records are corrected.
  const { basicCurrency } = orgset()
  const converted = alike.filter(({ base = basicCurrency }) => base !== basicCurrency).flatMap(entriesOf)
  const convertedIds = new Set(converted.map(({ id }) => id))
  return [...groupsOf(alike.flatMap(entriesOf), ({ id }) => id)].map(([id, had]) => {
    // The wage that had counted the record may have another commission type by now.
    const now = had.every(({ isCorrection }) => isCorrection) ? [] : entriesNow(type, had)
    if (hasOpenBooks(type, id) || (now.length && convertedIds.has(id))) return []
    const undone = had.map((entry) => withAmount(type, entry, -amount(entry)))
    return [...groupsOf([...now, ...undone], rateOf(type)).values()]
      .map((entries): Entry => ({ ...withAmount(type, entries[0], sumOf(entries, amount)), isCorrection: true }))
      .filter(amount)
  })
}

/** Limits corrections to what a wage has `earned` otherwise: the next wages give back the rest. */
function limitChanges(type: number, changes: Entry[][], earned: number): Entry[] {
  const amount = amountOf(type)
  let left = earned
  return changes
    .map((entries) => ({ entries, worth: worthOf(type, entries) }))
    .filter(({ worth }) => cents(worth))
    .sort((one, other) => other.worth - one.worth)
    .flatMap(({ entries, worth }) => {
      const part = worth < 0 ? Math.min(1, Math.max(0, left) / -worth) : 1
      left += part * worth
      if (part === 1) return entries
      const partOf = (entry: Entry) => Math.ceil(roundFloat(amount(entry) * part * 100)) / 100
      return entries.map((entry) => withAmount(type, entry, partOf(entry))).filter(amount)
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
export function saveSalary(form: typeof salaryForm, author: string, time = now()) {
  const { type } = form
  const wages = salaries.by('userid', form.userid).filter(hasBegun)
  const previous = wages.find((salary) => monthOf(salary) === monthOf(form))
  // Wages that were reckoned after this one have corrected it already: it keeps its entries and only gets new ones.
  const isCorrected = wages.some(
    (salary) => previous?.type === type && salary.id > previous.id && isComparable(salary.type, type),
  )
  const kept = isCorrected ? previous : undefined
  const others = salaries.filter((salary) => (kept || salary.id !== previous?.id) && hasBegun(salary))
  const counted = new Set(others.flatMap(countedBy))
  const own = others.filter(({ userid }) => userid === form.userid)
  const paid = new Set(own.filter((salary) => monthOf(salary) < monthOf(form)).flatMap(countedBy))
  const entries = performance(form, dueIn(form, own))
    .filter((entry) => !counted.has(keyOf(type, entry)))
    .flatMap((entry) => withoutPaid(type, entry, paid))
  entries.push(...receiptDeductions(entries, form, own))
  if (!kept) entries.push(...limitChanges(type, changesSince(type, own), worthOf(type, entries)))
  const allMoney = cents((kept?.allMoney ?? 0) + worthOf(type, entries))
  const commissionMoney = commissionOf(allMoney, form)
  return salaries.save({
    createTime: time,
    createUser: author,
    ...previous,
    ...form,
    base: kept ? kept.base : orgset().basicCurrency,
    allMoney,
    allMoneyDetail: JSON.stringify([...(kept ? entriesOf(kept) : []), ...entries]),
    commissionMoney,
    allSalary: cents(form.baseSalary + form.otherMoney + commissionMoney),
    updateTime: time,
    updateUser: author,
  })
}

/** Whether somebody had a wage in the last two months: who has left is still paid for his last one. */
export const paidLately = (userid: number) =>
  salaries.by('userid', userid).some((salary) => monthOf(salary) >= monthOfDay(today()) - 2)
