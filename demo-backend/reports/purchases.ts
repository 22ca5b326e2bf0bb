/*
 * Sums a year's purchases by month, together or for each supplier. `boughtFor` decides what counts
 * in both reports; the export only lays out the supplier rows that the request sends back in
 * `list`, with a total at the end.
 */
import { monthNames } from '../../src/foundation/util/monthNames'
import { actions, data } from '../actions'
import { seesPurchase } from '../flow/access'
import { factsOfPurchases } from '../flow/facts'
import { purchases, suppliers } from '../flow/records'
import type { User } from '../seed/organisation'
import { exportSheet } from '../sheets'
import { inYear, monthsOf, namedGroups, totalAmount, totalQuantity } from './months'

/** Approved purchase orders, by the day on which they were written. */
const boughtFor = (user: User) => factsOfPurchases().filter(seesPurchase(user))

interface SupplierMonths {
  supplierName: string
  months: { money: number }[]
}

actions({
  'report/getPurchaseStatisticsbyYear'({ args: { year }, user }) {
    return data(
      monthsOf(inYear(boughtFor(user), year)).map((month, index) => ({
        month: monthNames[index],
        money: totalAmount(month),
        count: totalQuantity(month),
      })),
    )
  },
  'report/getSupplierPurchasebyYear'({ args: { year }, user }) {
    // Grouping goes by id, so two suppliers of the same name stay two rows; purchases without a
    // supplier are left out.
    const groups = namedGroups(inYear(boughtFor(user), year), ({ id }) => purchases.get(id)!.supplierid)
    return data(
      [...groups].map(([id, facts]): SupplierMonths => ({
        supplierName: suppliers.get(id)?.companyName ?? '',
        months: monthsOf(facts).map((month) => ({ money: totalAmount(month) })),
      })),
    )
  },
  'report/exportSupplierPurchasebyYear'(call) {
    const { list = [], year } = call.args
    return exportSheet(
      call,
      '供应商采购金额',
      ['供应商', ...monthNames, '总计'].map((title, index) => ({ title, width: index ? 14 : 36 })),
      (list as SupplierMonths[]).map(({ supplierName, months }) => {
        const amounts = months.map(({ money }) => Number(money))
        // Adding decimals leaves remainders, such as 0.1 + 0.2 = 0.30000000000000004. `toFixed`
        // rounds them away and `Number` turns the text back into a number for the cell.
        return [supplierName, ...amounts, Number(amounts.reduce((sum, money) => sum + money, 0).toFixed(2))]
      }),
      year,
    )
  },
})
