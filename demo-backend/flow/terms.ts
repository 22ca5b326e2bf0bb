import type { UnitEntry } from '../../src/products/settings/settings.api'
import type {
  AccountingConfig,
  Bank,
  DayRate,
  DocTemplate,
  Letterhead,
  HsCode,
  OrgCost,
  OrgShipper,
  PaymentTerm,
  PayType,
  RateAdjustment,
} from '../../src/settings/settings.types'
import { numAddArr, round } from '../../src/foundation/util/decimals'
import type { TemplateType } from '../../src/foundation/util/stateCodes'
import { refuse } from '../actions'
import { collection, type Row } from '../records'
import { orgset, type User } from '../seed/organisation'
import { today } from '../time'
import { offers, purchases, waybills } from './records'

/** Lists from which documents choose. */
export const currencies = collection<DayRate & Row>('currencies')
export const rateAdjustments = collection<Omit<RateAdjustment, (typeof rateColumns)[number]>>('rateAdjustments')
export const paymentTerms = collection<PaymentTerm>('paymentTerms')
export const orgCosts = collection<OrgCost>('orgCosts')
/** Has a single row. */
export const accountingConfigs = collection<AccountingConfig>('accountingConfigs')
export const payTypes = collection<PayType>('payTypes')
export const banks = collection<Bank>('banks')
export const heads = collection<Letterhead>('heads')
export const shippers = collection<OrgShipper>('shippers')
export const units = collection<Required<UnitEntry>>('units')
export const hsCodes = collection<HsCode & Row>('hsCodes')
export const templates = collection<DocTemplate>('templates')
/** Templates that the service provides. The client gets all of them with the id -1. */
export const systemTemplates = collection<Omit<DocTemplate, 'id'> & Row>('systemTemplates')

export const templateList = (type: TemplateType): DocTemplate[] => [
  ...systemTemplates.filter((template) => template.type === type).map((template) => ({ ...template, id: -1 })),
  ...templates.filter((template) => template.type === type),
]

export const defaultHead = () => heads.find((head) => head.is_default === 1) ?? heads.rows[0]

export const rateColumns = [
  'buying_rate',
  'selling_rate',
  'buying_price_of_banknote',
  'china_bank_discount_price',
] as const
const benchmark = () => (orgset().benchmarkRate === '现钞买入价' ? 'buying_price_of_banknote' : 'buying_rate')
/** The bank's rate for a currency, converted from yuan to the base currency. */
export function bankRate(currency: DayRate, column: (typeof rateColumns)[number] = benchmark()) {
  const base = currencies.find(({ ename }) => ename === orgset().basicCurrency)?.[column] || 1
  return currency[column] / base
}

/** Currencies with the day's rate in the base currency, and what quotations and PIs add to it. */
export function currencyList() {
  const { basicCurrency } = orgset()
  return currencies.rows.map((currency) => {
    const { id, ename } = currency
    const exchangeRate = round(bankRate(currency), 6)
    const ownAdjustment = rateAdjustments.find((adjustment) => adjustment.ename === ename && ename !== basicCurrency)
    const balance = ownAdjustment?.fixValue
      ? numAddArr([ownAdjustment.fixValue, -exchangeRate])
      : Number(ownAdjustment?.balance) || 0
    return { id, ename, exchangeRate, balance }
  })
}

/** Units of the base currency for one of this currency. */
export const rateOf = (ename: string) =>
  currencyList().find((currency) => currency.ename === ename)?.exchangeRate ?? refuse('参数错误')

/** How many numbers a series has given out. */
const series = collection<{ name: string; count: number } & Row>('series')

function nextOf(name: string) {
  const { id, count } = series.find((row) => row.name === name) ?? series.add({ name, count: 0 })
  return series.save({ id, count: count + 1 }).count
}

type Document = 'offer1' | 'offer2' | 'offer3' | 'waybill' | 'purchase'

/** The next number that no document has yet: users may have typed it before the series came to it. */
function unusedNumber(kind: Document, next: () => string): string {
  const number = next()
  const others = {
    purchase: () => purchases.by('purchaseCode', number),
    waybill: () => waybills.by('waybillCode', number),
    offer: () => offers.by('offer_number', number),
  }
  return others[kind.replace(/\d/, '') as keyof typeof others]().length ? unusedNumber(kind, next) : number
}

interface Numbered {
  user: Pick<User, 'ab'>
  /** Where the goods go, by ISO code. */
  country?: string
  supplier?: string
  /** Numbers of the orders that a shipment or purchase comes from. */
  orders?: string[]
  date?: string
}

/**
 * The next number of a quotation (offer1), PI (offer2), order (offer3), shipment or purchase, by the organisation's
 * pattern.
 */
export function documentNumber(
  kind: Document,
  { user, country = '', supplier = '', orders = [], date = today() }: Numbered,
): string {
  const rules = orgset()
  const byOrder = { waybill: rules.waybillCustomCode2 === '1', purchase: rules.purchaseCustomCode2 === 'yes' }
  if (orders.length && byOrder[kind as keyof typeof byOrder]) {
    return unusedNumber(kind, () => orders.map((order) => `${order}-${nextOf(`${kind} ${order}`)}`).join('_'))
  }
  const values: Record<string, string> = {
    公司简称: defaultHead()?.sname ?? '',
    年: date.slice(2, 4),
    月: date.slice(5, 7),
    日: date.slice(8, 10),
    目的国简称: country,
    供应商简称: supplier,
    人员简称: user.ab,
  }
  // Variables of a pattern stay untranslated.
  const serial = '{序号}'
  const pattern = rules[`${kind}CustomCode`] || serial
  const text = pattern.replace(/\{(.+?)\}/g, (variable, name) => values[name] ?? variable)
  // A pattern without a serial number would name two documents alike.
  const numbered = text.includes(serial) ? text : `${text}-${serial}`
  return unusedNumber(kind, () => numbered.replaceAll(serial, String(nextOf(`${kind} ${text}`)).padStart(3, '0')))
}
