import { refuse } from '../actions'
import { companies, manualShipments, scales } from '../customers/records'
import { salaries } from '../finance/commissions'
import type { Collection, Row } from '../records'
import { resultOf as orderResult } from '../sales/accounting'
import { orgset, orgsets } from '../seed/organisation'
import { resultOf as waybillResult } from '../shipping/accounting'
import {
  collects,
  offerProducts,
  offers,
  payapplies,
  products,
  purchases,
  rebateWaybills,
  saleTargets,
  warebatches,
  waybillProducts,
  waybills,
} from './records'
import { accountingConfigs, bankRate, currencies, rateAdjustments } from './terms'

type Fields = Record<string, unknown>
const kind = <T extends Row>(records: Collection<T>, ...fields: (keyof T & string)[]) =>
  [records as unknown as Collection<Row & Fields>, fields] as const

/** What a document in the new base currency counted by in the former one, so that the way back finds it again. */
type FormerRate = [base?: string, rate?: number]

/** Documents in currencies of their own, and the field of their rate. */
const rated = [
  [kind(offers, 'currencyEname'), 'exchange_rate'],
  [kind(waybills, 'currencyEname'), 'exchangeRate'],
  [kind(purchases, 'currency'), 'exchangeRate'],
  [kind(collects, 'currencyEname'), 'exchangeRate'],
  [kind(payapplies, 'currency'), 'exchangeRate'],
] as const

const counted = [
  kind(offers, 'accounted'),
  kind(waybills, 'accounted'),
  kind(offerProducts, 'purchase', 'finishedCost', 'accounted'),
  kind(waybillProducts, 'accounted'),
  kind(products, 'production_cost'),
  kind(warebatches, 'price', 'rebatePrice'),
  kind(payapplies, 'requestedRate'),
  kind(rebateWaybills, 'money'),
  kind(saleTargets, 'months'),
  kind(rateAdjustments, 'balance', 'fixValue'),
  kind(companies, 'creditLimit'),
  kind(manualShipments, 'money'),
  kind(scales, 'minMoney', 'maxMoney'),
  kind(salaries, 'baseSalary', 'otherMoney', 'level1Money', 'level2Money'),
  kind(salaries, 'allMoney', 'commissionMoney', 'allSalary'),
  kind(accountingConfigs, 'balance'),
  kind(orgsets, 'orderMoneyLimit', 'offerExemptionLimit'),
]

/** So exact that the way back finds the old figure again; what is shown rounds. */
function divided(value: unknown, unit: number, digits: number) {
  const result = Number(value) / unit
  const short = Number(result.toPrecision(digits - 3))
  const isShort = Math.abs(result - short) <= Math.abs(result) * 10 ** (1 - digits)
  return isShort ? short : Number(result.toPrecision(digits))
}

/** From now on everything counts in another currency, what was done before too. */
export function changeBase(code: string) {
  if (code === orgset().basicCurrency) return
  const unit = bankRate(currencies.find(({ ename }) => ename === code) ?? refuse('参数错误'))
  function inNew(value: unknown): unknown {
    if (Array.isArray(value)) return value.map(inNew)
    if (value && typeof value === 'object')
      return Object.fromEntries(Object.entries(value).map(([key, one]) => [key, key === 'margin' ? one : inNew(one)]))
    return Number(value) ? divided(value, unit, 12) : value
  }

  const former = orgset().basicCurrency
  for (const [[records, [currency]], field] of rated)
    for (const { id, formerRate, ...row } of [...records.rows]) {
      const [base, known] = (formerRate ?? []) as FormerRate
      if (row[currency] === code) records.save({ id, [field]: 1, formerRate: [former, row[field]] })
      else if (row[currency] === former && base === code) records.save({ id, [field]: known, formerRate: undefined })
      else records.save({ id, [field]: divided(row[field], unit, 9) })
    }
  for (const [records, fields] of counted)
    for (const { id, ...row } of [...records.rows])
      records.save({ id, ...Object.fromEntries(fields.map((field) => [field, inNew(row[field])])) })
  // By these rates, the next wage takes off what was undone.
  const inNewRate = (key: string, value: unknown) =>
    ['exchangeRate', 'exchange_rate'].includes(key) ? divided(value, unit, 9) : value
  for (const { id, allMoneyDetail } of [...salaries.rows])
    salaries.save({ id, allMoneyDetail: JSON.stringify(JSON.parse(String(allMoneyDetail)), inNewRate) })
  for (const { id } of [...offerProducts.rows]) offerProducts.save({ id, purchaseCurrency: code })
  // Without a currency of its own, a price counts in the base currency.
  for (const { id, currency, purchaseCurrency } of [...products.rows])
    products.save({ id, currency: currency || former, purchaseCurrency: purchaseCurrency || former })
  orgsets.save({ id: 1, basicCurrency: code })
  closeAnew()
}

/** Rates of the day have taken the place of the documents' own: profits of closed books stay the sums of their lines. */
function closeAnew() {
  const orders = offers.filter(({ accounted }) => !!accounted).map((offer) => ({ id: offer.id, ...orderResult(offer) }))
  const shipments = waybills
    .filter(({ accounted }) => !!accounted)
    .map((waybill) => ({ id: waybill.id, ...waybillResult(waybill) }))
  for (const { id, profit, margin } of orders) offers.save({ id, accounted: { profit, margin: margin ?? 0 } })
  for (const { id, profit, margin } of shipments) waybills.save({ id, accounted: { profit, margin: margin ?? 0 } })
}
