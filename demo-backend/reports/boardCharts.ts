/*
 * Brings figures from sales, goals, customers and mail into one shape, rows of horizontal bars,
 * for the cards of a board. `boardCharts` picks a function by chart code, and this function passes
 * the owner and the suitable facts to a helper that groups and adds them. Nothing is kept between
 * calls, so a chart shows the records as they are when it is drawn.
 */
import dayjs from 'dayjs'
import { monthNames } from '../../src/foundation/util/monthNames'
import { offerTypes } from '../../src/foundation/util/stateCodes'
import type { ChartCode } from '../../src/reports/board/cards'
import { findCompanies } from '../customers/list'
import { countryName } from '../countries'
import { sumOf } from '../flow/amounts'
import { factsOfDispatches, factsOfOffers, factsOfReceipts, factsOfShipments, type Fact } from '../flow/facts'
import { within } from '../lists'
import { orgset, users, type User } from '../seed/organisation'
import { completion } from '../workbench/goals'
import { monthStart, ranking, weekStart } from '../workbench/home'
import { mailCounts } from './mail'
import { inYear, monthsOf, namedGroups, totalAmount } from './months'
import { departmentOf, visibleFacts } from './sales'
import { thisYear } from '../time'

/** A chart of horizontal bars: each row has a name and one or two bars. */
export interface BoardChart {
  /**
   * All rows of a chart have the same number of values, in the order of `series`.
   */
  rows: { name: string; values: number[] }[]
  /**
   * The unit `%` also changes the scale: the board then measures the bars against at least 100.
   */
  unit?: string
  /** The legend, if a row has two bars. */
  series?: string[]
  /** The period, if the chart's name doesn't tell it. */
  period?: string
}

/**
 * `rest` is spread last, so it can add a legend or replace the currency.
 */
const money = (rows: BoardChart['rows'], rest?: Partial<BoardChart>): BoardChart => ({
  rows,
  unit: orgset().basicCurrency,
  ...rest,
})
/**
 * Sorts by the first bar alone and leaves the given array as it is.
 */
const descending = (rows: BoardChart['rows']) => rows.toSorted((one, other) => other.values[0] - one.values[0])

/**
 * Calls `valueOf` once for each of four periods, with the first and last day as texts. The periods
 * overlap, as this week usually lies in this month, so the bars aren't parts of one total.
 */
function byPeriod(valueOf: (start: string, end: string) => number): BoardChart['rows'] {
  const [monday, first] = [weekStart(), monthStart()]
  // Each period ends with its own last day, not with the first day after it. If Monday is the
  // 15th, this week is 15 to 21 and last week 8 to 14. The day before the first of this month ends
  // last month whatever its length. The dayjs objects don't change, so `monday` and `first` can be
  // used repeatedly.
  const periods = [
    ['本周', monday, monday.add(6, 'day')],
    ['上周', monday.subtract(7, 'day'), monday.subtract(1, 'day')],
    ['本月', first, first.endOf('month')],
    ['上月', first.subtract(1, 'month'), first.subtract(1, 'day')],
  ] as const
  return periods.map(([name, ...days]) => {
    const [start, end] = days.map((day) => day.format('YYYY-MM-DD'))
    return { name, values: [valueOf(start, end)] }
  })
}
const weekAndMonth = (user: User, facts: Fact[]) => {
  // The owner's rights are applied once, before the four periods are cut from the result.
  const visible = visibleFacts(user, facts)
  return money(byPeriod((start, end) => totalAmount(visible.filter(({ date }) => within(start, end, date)))))
}

/**
 * Day.js counts months from 0, so January needs the 1 added here.
 */
const thisMonth = (user: User, facts: Fact[]) =>
  completion({ user, args: { year: thisYear(), month: dayjs().month() + 1 } }, facts)

const byDepartment = (user: User, facts: Fact[]) =>
  money(thisMonth(user, facts).map(({ name, money }) => ({ name, values: [money] })))
/**
 * The rows stay in the order of the ranking. `Number` is needed because the board calculates bar
 * widths from the values.
 */
const byRank = (user: User, facts: Fact[]) =>
  money(ranking({ user }, facts).map(({ name, receiveMoney }) => ({ name, values: [Number(receiveMoney)] })))

/** Each month of this year beside the same month of last year. */
function byMonth(user: User, facts: Fact[]) {
  // This year comes first here, in the values and in the legend; the three orders must agree.
  const years = [thisYear(), thisYear() - 1]
  const [current, previous] = years.map((year) => monthsOf(inYear(visibleFacts(user, facts), year)).map(totalAmount))
  return money(
    current.map((value, index) => ({ name: monthNames[index], values: [value, previous[index]] })),
    { series: years.map(String) },
  )
}

/** This year's sum for each name, the largest first. */
const byYear = (user: User, facts: Fact[], nameOf: (fact: Fact) => string) =>
  money(
    descending(
      [...namedGroups(inYear(visibleFacts(user, facts), thisYear()), nameOf)].map(([name, group]) => ({
        name,
        values: [totalAmount(group)],
      })),
    ),
  )

function newCustomers(user: User): BoardChart {
  // There is no end date, so the count runs from 1 January on. The rows count customers, not
  // money, and therefore have no unit.
  const added = findCompanies({ startdate: `${thisYear()}-01-01` }, user)
  const rows = [...namedGroups(added, departmentOf)].map(([name, customers]) => ({ name, values: [customers.length] }))
  return { rows: descending(rows), period: '本年' }
}

function mails(user: User): BoardChart {
  const counts = mailCounts(user)
  // The first field of each period belongs to the first name of the legend, the second to the
  // second.
  const periods = [
    ['今天', 'd1r', 'd1s'],
    ['近7天', 'd7r', 'd7s'],
    ['近30天', 'd30r', 'd30s'],
  ] as const
  const rows = periods.map(([name, ...fields]) => ({
    name,
    values: fields.map((field) => sumOf(counts, (mailbox) => mailbox[field])),
  }))
  return { rows, series: ['收件', '发件'] }
}

/** The data of each kind of chart, from the people whose figures the board's owner may see. */
export const boardCharts: Record<ChartCode, (owner: User) => BoardChart> = {
  // The facts are fetched inside the function, so they are read at each drawing and not when the
  // module loads.
  11: (owner) => weekAndMonth(owner, factsOfReceipts('offer_id')),
  12: (owner) => weekAndMonth(owner, factsOfShipments()),
  13: (owner) => weekAndMonth(owner, factsOfOffers(offerTypes.order)),
  14: (owner) => weekAndMonth(owner, factsOfDispatches()),
  21: (owner) => byDepartment(owner, factsOfReceipts('offer_id')),
  22: (owner) => byDepartment(owner, factsOfShipments()),
  31: (owner) => byRank(owner, factsOfReceipts('offer_id')),
  32: (owner) => byRank(owner, factsOfShipments()),
  41: newCustomers,
  51: (owner) => ({
    rows: byPeriod((startdate, enddate) => findCompanies({ startdate, enddate }, owner).length),
  }),
  61: mails,
  71: (owner) => byMonth(owner, factsOfOffers(offerTypes.order)),
  72: (owner) => byMonth(owner, factsOfReceipts('offer_id')),
  // The groups go by name, so people with the same `cname` share a bar.
  81: (owner) => byYear(owner, factsOfReceipts('offer_id'), ({ user_id }) => users.get(user_id)?.cname ?? ''),
  // Rows without a target are left out, as they would divide by zero. Rounding down shows 100 only
  // when the target is reached: 4500 of 6000 gives 75, and 5999 of 6000 gives 99.
  91: (owner) => ({
    rows: thisMonth(owner, factsOfReceipts('offer_id'))
      .filter(({ target }) => target)
      .map(({ name, money, target }) => ({ name, values: [Math.floor((100 * money) / target)] })),
    unit: '%',
    period: '本月',
  }),
  101: (owner) => byYear(owner, factsOfShipments(), ({ country_id }) => countryName(country_id)),
}
