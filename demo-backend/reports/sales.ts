/*
 * Compares orders and receipts by organisation, month, industry, area and country, and works out
 * how many opportunities were won. The reports start from facts of the whole company, reduce them
 * to people whose figures the caller may see and to a period, then group and sum. `visibleFacts`
 * does this for people in most places, while the organisation tree filters node by node. The rate
 * of won opportunities also looks at documents of other people, to tell which customers had a
 * quotation and when they last bought.
 */
import dayjs from 'dayjs'
import { monthNames } from '../../src/foundation/util/monthNames'
import { offerTypes } from '../../src/foundation/util/stateCodes'
import { countryName } from '../countries'
import { actions, data } from '../actions'
import { areas, companies } from '../customers/records'
import { cents } from '../flow/amounts'
import { isDeal } from '../flow/books'
import { countOf, factsOfOffers, factsOfReceipts, firstDeals, type Fact } from '../flow/facts'
import { peopleInSums } from '../flow/lists/conditions'
import { offers } from '../flow/records'
import { offerFigures } from '../flow/sums'
import { dayOf, within } from '../lists'
import { departmentOn, may } from '../people'
import { departments, type User } from '../seed/organisation'
import { today } from '../time'
import { inPeriod } from '../workbench/goals'
import { inYear, monthsOf, namedGroups, ofPeople, totalAmount } from './months'
import { orgTree } from './tree'

export const visibleFacts = (user: User, facts: Fact[]) => ofPeople(facts, peopleInSums(user))

/**
 * The same days a year earlier. Days after today are cut off, and a full month stays a full month, also in February.
 */
function yearBefore([start, end]: string[]): string[] {
  // With an end in the future, the part of this year that has passed would be compared with a
  // longer period.
  const last = dayjs(dayOf(end) < today() ? end : today())
  const yearAgo = last.subtract(1, 'year')
  // For February 2025 the end is the 28th, the last day of its month, so it becomes 2024-02-29;
  // the 15th would stay the 15th.
  const days = [dayjs(start).subtract(1, 'year'), last.date() === last.daysInMonth() ? yearAgo.endOf('month') : yearAgo]
  return days.map((day) => day.format('YYYY-MM-DD'))
}

/** The expected profit of each order, which counts once, though an order has several facts. */
const profitsOf = (orders: Fact[]): Fact[] =>
  [...namedGroups(orders, ({ id }) => id)].map(([id, [order]]) => ({
    ...order,
    base: offerFigures(offers.get(id)!).total_profit_order,
  }))

/** A figure, the same figure a year earlier (name + "2") and the growth in percent ("r" + name). */
function compared(name: string, [current, previous]: number[]) {
  // Dividing by the absolute value keeps the sign right after a loss: from -100 to 50 gives 150.
  // If the earlier figure is 0, there is no growth to tell, hence null.
  const growth = previous ? cents((100 * (current - previous)) / Math.abs(previous)) : null
  return { [name]: current, [`${name}2`]: previous, [`r${name}`]: growth }
}

/**
 * Stands for a missing department, industry or area. With an empty name, `namedGroups` would drop
 * the facts and the sums would be too low.
 */
const unnamed = '其他'
/** The department's name; if another department has the same name, the one above stands before it. */
export function departmentOf({ user_id, date }: Pick<Fact, 'user_id'> & Partial<Pick<Fact, 'date'>>) {
  const department = departments.get(departmentOn(user_id, date))
  if (!department) return unnamed
  const { name, parent_id } = department
  // If the department above isn't found, the bare name stays.
  const above = departments.by('name', name).length > 1 && departments.get(parent_id)?.name
  return above ? `${above} / ${name}` : name
}
const industryOf = ({ company_id }: Fact) => companies.get(company_id)?.industry || unnamed
const areaOf = ({ country_id }: Fact) =>
  areas.find(({ countryids }) => countryids.includes(country_id))?.cname ?? unnamed

const receivedBy = (facts: Fact[], nameOf: (fact: Fact) => string) =>
  [...namedGroups(facts, nameOf)].map(([name, group]) => ({ name, offerReceiveMoney: totalAmount(group) }))

actions({
  'report/getOfferTreeData'({ args: { daterange }, user }) {
    // The order matters: `compared` takes the first figure as the current one and the second as
    // the earlier one.
    const periods = [daterange, yearBefore(daterange)]
    const compare = (facts: Fact[]) =>
      periods.map(([start, end]) => facts.filter(({ date }) => within(start, end, date)))
    const [orders, receipts] = [compare(factsOfOffers(offerTypes.order)), compare(factsOfReceipts('offer_id'))]
    // Without the right, `profits` stays undefined and the nodes lack the profit fields
    // altogether.
    const profits = may(user, 'seeProfits') ? orders.map(profitsOf) : undefined
    return data(
      orgTree(
        user,
        (people) => {
          const sums = (both: Fact[][], sum: (facts: Fact[]) => number = totalAmount) =>
            both.map((facts) => sum(ofPeople(facts, people)))
          return {
            ...compared('count', sums(orders, countOf)),
            ...compared('money', sums(orders)),
            ...compared('receiveMoney', sums(receipts)),
            ...(profits && compared('preProfit', sums(profits))),
          }
        },
        peopleInSums(user),
      ),
    )
  },

  'report/getOrdersReveiveDatabyYear'({ args: { year, type }, user }) {
    // Type 2 asks for the caller's own figures. A plain set of ids does for that, as its `has`
    // ignores the date that `ofPeople` passes.
    const chosen = (facts: Fact[]) =>
      Number(type) === 2 ? ofPeople(facts, new Set([user.id])) : visibleFacts(user, facts)
    const [ordered, paid] = [factsOfOffers(offerTypes.order), factsOfReceipts('offer_id')].map((facts) =>
      monthsOf(inYear(chosen(facts), year)),
    )
    const firsts = firstDeals()
    // A customer is new during the whole year of his first deal, so his second order in that year
    // counts as new, too.
    const isNew = ({ company_id }: Fact) => !!firsts.get(company_id)?.startsWith(`${year}-`)
    return data(
      ordered.map((orders, month) => {
        const receipts = paid[month]
        const [newOrders, newReceipts] = [orders.filter(isNew), receipts.filter(isNew)]
        return {
          month: monthNames[month],
          orderCount: countOf(orders),
          orderMoney: totalAmount(orders),
          reveiveCount: countOf(receipts),
          receiveMoney: totalAmount(receipts),
          newCompanyorderCount: countOf(newOrders),
          newCompanyorderMoney: totalAmount(newOrders),
          newCompanyreceiveCount: countOf(newReceipts),
          newCompanyreceiveMoney: totalAmount(newReceipts),
        }
      }),
    )
  },

  'data/compareSalesMoney': ({ args: { age }, user }) =>
    data(
      monthsOf(inYear(visibleFacts(user, factsOfReceipts('offer_id')), age)).map((month) => ({
        bumen: receivedBy(month, departmentOf),
        hangye: receivedBy(month, industryOf),
        quyu: receivedBy(month, areaOf),
      })),
    ),

  'report/getOfferAmountByCountry'({ args: { startDate, endDate, type }, user }) {
    const found = visibleFacts(user, factsOfOffers(type)).filter(({ date }) => within(startDate, endDate, date))
    return data(
      [...namedGroups(found, ({ country_id }) => country_id)]
        .map(([id, facts]) => ({ name: countryName(id), value: totalAmount(facts) }))
        .sort((one, other) => other.value - one.value),
    )
  },

  /**
   * Opportunities are the quotations, and the PIs of customers without a quotation. An opportunity is won if the
   * customer buys something later. Orders can also come from customers without an opportunity.
   */
  'data/getzhuanhualv'({ args, user }) {
    const quoted = new Set(factsOfOffers(offerTypes.quotation).map(({ company_id }) => company_id))
    // Quotations are looked up before people and period are filtered, so a PI is no opportunity of
    // its own if a colleague quoted, or if the quotation is from another year.
    const direct = factsOfOffers(offerTypes.pi).filter(({ company_id }) => !quoted.has(company_id))
    const [opportunities, orders] = [
      [...factsOfOffers(offerTypes.quotation), ...direct],
      factsOfOffers(offerTypes.order),
    ].map((facts) => namedGroups(inPeriod(visibleFacts(user, facts), args), departmentOf))
    // Later entries overwrite earlier ones in a map, so the ascending sort leaves each customer's
    // last deal.
    const lastDeals = new Map(
      offers
        .filter(isDeal)
        .sort((one, other) => one.gmt_create.localeCompare(other.gmt_create))
        .map(({ company_id, gmt_create }) => [company_id, gmt_create.slice(0, 10)]),
    )
    // A deal on the very day of the quotation counts. Without a deal, the empty string sorts
    // before the date.
    const isWon = ({ company_id, date }: Fact) => (lastDeals.get(company_id) ?? '') >= date
    return data(
      [...new Set([...opportunities.keys(), ...orders.keys()])].map((department_name) => {
        // A department that has only orders still gets a row, with 0 opportunities.
        const quotes = opportunities.get(department_name) ?? []
        const offer_count = countOf(quotes)
        // A fraction with four decimals: 1 won of 3 gives 0.3333. With 0 opportunities the result
        // is 0 without a division.
        const zhuanhualv = offer_count && Math.round((10000 * countOf(quotes.filter(isWon))) / offer_count) / 10000
        return { department_name, offer_count, order_count: countOf(orders.get(department_name) ?? []), zhuanhualv }
      }),
    )
  },
})
