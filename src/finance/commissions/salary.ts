/*
 * Supplies the commission sheet's labels, blank rows and defaults, and turns the documents behind
 * an amount into text. The type number links the parts: it is the option's value and also selects
 * the functions that `detailText` applies to each document.
 */
import { formatDate, utils, type Numeric } from '@/foundation/util'
import type { Salary, SalarySettings } from './commissions.api'

/**
 * The position gives the number, 出运毛利 being 1 and 销售金额 6. These must match `CommissionType` and
 * the keys of `entries`, so a label inserted in between would shift the later ones.
 */
export const commissionTypes = ['出运毛利', '出运收款', '出运金额', '销售毛利', '销售收款', '销售金额'].map(
  (label, index) => ({ label, value: index + 1 }),
)

/** The settings' column headings. */
export const salaryNames: Record<keyof SalarySettings, string> = {
  baseSalary: '基本工资',
  type: '提成类型',
  otherMoney: '其他工资',
  otherMoneyDetail: '其他工资明细',
  level1Rate: '一档提成比例',
  level2Rate: '二档提成比例',
  level3Rate: '三档提成比例',
  level1Money: '二档提成金额下限',
  level2Money: '三档提成金额下限',
}

const empty: SalarySettings = {
  baseSalary: null,
  type: null,
  otherMoney: null,
  otherMoneyDetail: '',
  level1Rate: null,
  level2Rate: null,
  level3Rate: null,
  level1Money: null,
  level2Money: null,
}
/**
 * Taken from the keys of `empty`, whose type demands every setting: a new setting thus reaches
 * `missingSettings` by itself.
 */
const settings = Object.keys(empty) as (keyof SalarySettings)[]

/**
 * Spreading makes a new object each time, so editing one row leaves `empty` and other rows alone.
 */
export const newSalary = (userid: number | null = null): Salary => ({ userid, ...empty })

/** Settings that are empty in this row, from the person's last one. */
export const missingSettings = (salary: Salary, last: SalarySettings): Partial<SalarySettings> =>
  Object.fromEntries(settings.flatMap((name) => (salary[name] ? [] : [[name, last[name]]])))

/** Leaves out the fields that the service reckons: they are no change of the user's. */
export const unreckoned = {
  allMoney: undefined,
  commissionMoney: undefined,
  allSalary: undefined,
  allMoneyDetail: undefined,
}

type Entry = Record<string, Numeric>
const product = (...factors: Numeric[]) => utils.numMul(factors)
const ofShipment = ({ waybillCode }: Entry) => waybillCode
const ofOrder = ({ offer_number }: Entry) => offer_number
const accounted = ({ accountingQueryDate }: Entry) => formatDate(accountingQueryDate)
const created = ({ createTime }: Entry) => formatDate(createTime)
/**
 * In the currency of the rate: 100 at 6.5 gives 650.
 */
const received = ({ money, exchangeRate }: Entry) => product(money, exchangeRate)

/** By commission type: which document, on which day, with which amount. */
const entries: Record<number, ((entry: Entry) => unknown)[]> = {
  1: [ofShipment, accounted, ({ profit }) => profit],
  2: [ofShipment, created, received],
  3: [ofShipment, created, ({ totalPrice, exchangeRate }) => product(totalPrice, exchangeRate)],
  4: [ofOrder, accounted, ({ total_profit_order }) => total_profit_order],
  5: [ofOrder, created, received],
  6: [
    ofOrder,
    ({ gmt_create }) => formatDate(gmt_create),
    ({ total_money, exchange_rate }) => product(total_money, exchange_rate),
  ],
}

/** "(W001,2024-05-01,1200),(W002,2024-05-03,800)": the documents that the amount comes from. */
export function detailText({ type, allMoneyDetail }: Salary): string {
  // A type of null becomes 0, which has no functions, so the text is empty.
  const parts = entries[Number(type)]
  if (!parts || !allMoneyDetail) return ''
  try {
    const list: Entry[] = typeof allMoneyDetail === 'string' ? JSON.parse(allMoneyDetail) : allMoneyDetail
    // `join()` puts commas both within and between the parentheses; a part that is null or
    // undefined leaves its place blank.
    return list.map((entry) => `(${parts.map((part) => part(entry)).join()})`).join()
  } catch {
    // Reached by broken JSON, but also by JSON that isn't a list, as `map` then throws. One entry
    // that fails empties the whole text.
    return ''
  }
}
