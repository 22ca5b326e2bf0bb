import { refuse } from '../actions'
import { companies, manualShipments, scales } from '../customers/records'
import { salaries } from '../finance/wages'
import type { Collection, Row } from '../records'
import { resultOf as orderResult } from '../sales/accounting'
import { orgset, orgsets } from '../seed/organisation'
import { resultOf as waybillResult } from '../shipping/accounting'
import { divided } from './amounts'
import { blank } from './forms'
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
const fieldsOf = <T extends Row>(records: Collection<T>, ...fields: (keyof T & string)[]) =>
  [records as unknown as Collection<Row & Fields>, fields] as const

type FigureOf<T> = { [Field in keyof T]-?: number extends T[Field] ? Field : never }[Exclude<keyof T, 'id'>]
/** The amounts of money in a setting. `isAmount` has all figures of the setting, so that no new amount is left out. */
const amountsOf = <T extends Row>(records: Collection<T>, isAmount: { [Field in FigureOf<T>]: boolean }) =>
  fieldsOf(records, ...(Object.keys(isAmount) as (FigureOf<T> & string)[]).filter((field) => isAmount[field]))

/** The rate that a document had before its currency became the base currency. Changing back restores it. */
type FormerRate = [base?: string, rate?: number]

/** Documents with the fields of their currency and their exchange rate. */
const rated = [
  [fieldsOf(offers, 'currencyEname'), 'exchange_rate'],
  [fieldsOf(waybills, 'currencyEname'), 'exchangeRate'],
  [fieldsOf(purchases, 'currency'), 'exchangeRate'],
  [fieldsOf(collects, 'currencyEname'), 'exchangeRate'],
  [fieldsOf(payapplies, 'currency'), 'exchangeRate'],
] as const

/** Records with amounts in the base currency. */
const baseAmounts = [
  fieldsOf(offers, 'accounted'),
  fieldsOf(waybills, 'accounted'),
  fieldsOf(offerProducts, 'purchase', 'finishedCost', 'accounted'),
  fieldsOf(waybillProducts, 'accounted'),
  fieldsOf(products, 'production_cost'),
  fieldsOf(warebatches, 'price', 'rebatePrice'),
  fieldsOf(payapplies, 'requestedRate'),
  fieldsOf(rebateWaybills, 'money'),
  fieldsOf(saleTargets, 'months'),
  amountsOf(rateAdjustments, { balance: true, fixValue: true }),
  fieldsOf(companies, 'creditLimit'),
  fieldsOf(manualShipments, 'money'),
  amountsOf(scales, { minMoney: true, maxMoney: true }),
  amountsOf(salaries, {
    ...blank(true, 'baseSalary otherMoney level1Money level2Money allMoney commissionMoney allSalary'),
    ...blank(false, 'userid year month type level1Rate level2Rate level3Rate'),
  }),
  amountsOf(accountingConfigs, {
    ...blank(true, 'balance'),
    ...blank(false, 'balance_percent purchase_allow freight_allow'),
  }),
  amountsOf(orgsets, {
    ...blank(true, 'orderMoneyLimit offerExemptionLimit'),
    ...blank(false, 'orderValidday commendPricePlace orderReveiveOverdue paymentRemindDay devletterMaxSend'),
  }),
]

/** Changes the base currency, and converts all stored amounts and rates to it. */
export function changeBase(code: string) {
  if (code === orgset().basicCurrency) return
  const unit = bankRate(currencies.find(({ ename }) => ename === code) ?? refuse('参数错误'))
  function convert(value: unknown): unknown {
    if (Array.isArray(value)) return value.map(convert)
    if (value && typeof value === 'object')
      return Object.fromEntries(
        Object.entries(value).map(([key, part]) => [key, key === 'margin' ? part : convert(part)]),
      )
    return Number(value) ? divided(value, unit) : value
  }

  const formerBase = orgset().basicCurrency
  for (const [[records, [currency]], field] of rated)
    for (const { id, formerRate, ...row } of [...records.rows]) {
      const [base, rate] = (formerRate ?? []) as FormerRate
      if (row[currency] === code) records.save({ id, [field]: 1, formerRate: [formerBase, row[field]] })
      else if (row[currency] === formerBase && base === code) records.save({ id, [field]: rate, formerRate: undefined })
      else records.save({ id, [field]: divided(row[field], unit, 9) })
    }
  for (const [records, fields] of baseAmounts)
    for (const { id, ...row } of [...records.rows])
      records.save({ id, ...Object.fromEntries(fields.map((field) => [field, convert(row[field])])) })
  // Wages keep the rates and profits that they have counted: if a claim or order is undone later, the next wage deducts them.
  const convertRate = (key: string, value: unknown) =>
    ['exchangeRate', 'exchange_rate', 'profit', 'total_profit_order'].includes(key) ? divided(value, unit, 9) : value
  for (const { id, allMoneyDetail } of [...salaries.rows])
    salaries.save({ id, allMoneyDetail: JSON.stringify(JSON.parse(String(allMoneyDetail)), convertRate) })
  for (const { id } of [...offerProducts.rows]) offerProducts.save({ id, purchaseCurrency: code })
  // Prices without a currency are in the former base currency: name it now.
  for (const { id, currency, purchaseCurrency } of [...products.rows])
    products.save({ id, currency: currency || formerBase, purchaseCurrency: purchaseCurrency || formerBase })
  orgsets.save({ id: 1, basicCurrency: code })
  recalculateProfits()
}

/**
 * Calculates the profits of closed books again. The amounts were converted at the day's rate and not at the documents'
 * own, so that a converted profit might no longer be the sum of its lines.
 */
function recalculateProfits() {
  const orders = offers.filter(({ accounted }) => !!accounted).map((offer) => ({ id: offer.id, ...orderResult(offer) }))
  const shipments = waybills
    .filter(({ accounted }) => !!accounted)
    .map((waybill) => ({ id: waybill.id, ...waybillResult(waybill) }))
  for (const { id, profit, margin } of orders) offers.save({ id, accounted: { profit, margin: margin ?? 0 } })
  for (const { id, profit, margin } of shipments) waybills.save({ id, accounted: { profit, margin: margin ?? 0 } })
}
