/*
 * Reports how much of each product was shipped in a year, by month and in total, and what profit
 * the accounted shipments made. Both narrow the shipped lines to sellers whom the caller may see
 * and to a product group, then let `byProduct` form the rows. Sales go by the date of the shipment
 * facts, profits by the accounting day, so one shipment can fall into different years. The
 * spreadsheet only lays out rows that the request brings along.
 */
import { roundPrice } from '../../src/foundation/util/decimals'
import { monthNames } from '../../src/foundation/util/monthNames'
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import { actions, data, type Call } from '../actions'
import { piecesOf, sumOf } from '../flow/amounts'
import { factsOfShipments, type Fact } from '../flow/facts'
import { groupsBelow } from '../flow/goods'
import { keepsBooks } from '../flow/access'
import { peopleInReports } from '../flow/lists/conditions'
import { products, sellerOn, waybillProducts, waybills } from '../flow/records'
import { costsOfShipmentLine } from '../flow/shipments'
import { profitOf } from '../flow/sums'
import { groupsOf } from '../lists'
import { may } from '../people'
import type { User } from '../seed/organisation'
import { exportSheet } from '../sheets'
import { textIn } from '../texts'
import { inYear, monthsOf, namedGroups, totalAmount, totalQuantity } from './months'

/** Users who manage the products or keep the books see everybody's sales, others those of their own people. */
function salesSeenBy(user: User): (seller: number) => boolean {
  if (keepsBooks(user) || may(user, 'manageProducts')) return () => true
  // The returned check runs for each line, so the people are collected once and kept in a set.
  const people = new Set(peopleInReports(user).map(({ id }) => id))
  return (seller) => people.has(seller)
}

function inGroup(groupid: unknown): (product: number) => boolean {
  // A group id of 0, or none, sets no limit.
  const groups = Number(groupid) ? groupsBelow(Number(groupid)) : undefined
  // Lines without a product don't pass, even if no group was chosen. A product that isn't found is
  // treated as being in group 0.
  return (product) => !!product && (!groups || groups.includes(products.get(product)?.product_group_id ?? 0))
}

/**
 * Groups rows by their product or, if `merged`, by its name, and names each group. Products of one name that are counted in different
 * units stay apart.
 */
function byProduct<Row>(rows: Row[], idOf: (row: Row) => number, merged: boolean, language: Call['language']) {
  const productOf = (row: Row) => products.get(idOf(row))
  if (!merged)
    return [...groupsOf(rows, productOf)].map(([product = {}, group]) => ({ name: nameWithCode(product), group }))
  // Lines whose product is unknown or has no name are dropped here, so `productOf` finds a product
  // for those that follow.
  return [...namedGroups(rows, (row) => productOf(row)?.cname)].flatMap(([name = '', namesakes]) => {
    const units = groupsOf(namesakes, (row) => productOf(row)!.unitCname)
    return [...units].map(([unitCname, group]) => {
      // An empty English unit name falls through to the translation of the Chinese one.
      const unit = (language === 'en' && productOf(group[0])!.unitEname) || textIn(language, unitCname)
      // A name counted in 个 and 捆 gives two rows with the unit in brackets; with a single unit the
      // name stands alone.
      return { name: units.size > 1 ? `${name} (${unit})` : name, group }
    })
  })
}

/** The quantity, the amount and the average price. */
function sales(facts: Fact[]) {
  const [count, money] = [totalQuantity(facts), totalAmount(facts)]
  // An amount of 90 for a quantity of 4 gives 22.5. A quantity of 0 can't be divided by, so its
  // price is 0.
  return { count, money, price: count ? roundPrice(money / count, 2) : 0 }
}

/** The quantity and amount of each product that were shipped in a year, in total and by month. */
function monthlySales({ args, user, language }: Call, merged: boolean) {
  const [isVisible, isInGroup] = [salesSeenBy(user), inGroup(args.groupid)]
  const lines = factsOfShipments().filter(({ user_id, product_id }) => isVisible(user_id) && isInGroup(product_id))
  const groups = byProduct(inYear(lines, args.year), ({ product_id }) => product_id, merged, language)
  return groups.map(({ name: productCname, group }) => {
    const { count: yearCount, money: yearMoney, price: yearPrice } = sales(group)
    return { productCname, yearCount, yearMoney, yearPrice, months: monthsOf(group).map(sales) }
  })
}

/** The profit of each product in a year's accounted shipments. */
function profits({ args, user, language }: Call) {
  const [isVisible, isInGroup] = [salesSeenBy(user), inGroup(args.groupid)]
  const closed = waybills.filter((waybill) => {
    // The seller is looked up for the accounting day, which also decides the year.
    const { accountDate, accountingQueryDate: day } = waybill
    return !!accountDate && day.startsWith(args.year) && isVisible(sellerOn(waybill, day))
  })
  const lines = closed.flatMap((waybill) =>
    waybillProducts
      .by('waybillid', waybill.id)
      .filter(({ product_id }) => isInGroup(product_id))
      .map((line) => ({
        line,
        sold: costsOfShipmentLine(line, waybill),
        money: line.price * line.count * waybill.exchangeRate,
      })),
  )
  const groups = byProduct(lines, ({ line }) => line.product_id, !!Number(args.mergename), language)
  return groups.map(({ name: productCname, group }) => {
    // The first line can speak for the unit of all: a group holds one product, or products with
    // the same `unitCname`.
    const [{ line }] = group
    const { unitCname = '', unitEname = '' } = products.get(line.product_id) ?? {}
    const { profit, margin } = profitOf(
      sumOf(group, ({ money }) => money),
      0,
      group.map(({ sold }) => sold),
    )
    const count = sumOf(group, ({ line }) => piecesOf(line))
    return { productCname, lirun: profit, lirunlv: margin ?? 0, count, unitCname, unitEname }
  })
}

type MonthlySales = ReturnType<typeof monthlySales>[number]

actions({
  'report/getProductSalebyYear': (call) => data(monthlySales(call, true)),
  'report/getProductSalebyYear2': (call) => data(monthlySales(call, false)),
  'report/exportProductSalebyYear'(call) {
    const text = (name: string) => textIn(call.language, name)
    const groups = [text('总计'), ...monthNames.map(text)]
    // Thirteen groups, the total and twelve months, with three columns each: 39 titles after the
    // product name.
    const titles = groups.flatMap((group) => ['数量', '金额', '单价'].map((name) => `${group} ${text(name)}`))
    // A month with quantity 0 fills its three cells with null, so later months stay under their
    // titles.
    return exportSheet(
      call,
      '产品月度销售情况',
      [text('产品名'), ...titles].map((title, index) => ({ title, width: index ? 12 : 36 })),
      (call.args.data as MonthlySales[]).map(({ productCname, yearCount, yearMoney, yearPrice, months }) => [
        ...[productCname, yearCount, yearMoney, yearPrice],
        ...months.flatMap(({ count, money, price }) => (count ? [count, money, price] : [null, null, null])),
      ]),
      call.args.year,
    )
  },

  'report/getProductLirunbyYear'(call) {
    // Comes first, so that a user without the right is turned away before profits are worked out.
    call.need('seeProfits')
    return data(profits(call))
  },
})
