/*
 * Computes the figures of the home page: tiles, receipt goals, rankings and tables about
 * customers. The actions work them out from the records on each call and store nothing here. Money
 * arrives as dated facts or registered receipts, is narrowed to a person or department, and then
 * goes through `goals` or `ranking`, which pick the period and round at the end. Counts that open
 * a list reuse that list's own functions or filters, so the two change together. Days are compared
 * as "YYYY-MM-DD" text throughout.
 */
import dayjs from 'dayjs'
import { offerTypes, paymentStates } from '../../src/foundation/util/stateCodes'
import type {
  LatestSummary,
  LevelCounts,
  QueueCounts,
  ReceiptGoal,
  SalesRank,
} from '../../src/workbench/home/home.types'
import { actions, data, type Call } from '../actions'
import { companyFilter, findCompanies } from '../customers/list'
import { companies, summaries } from '../customers/records'
import { searchCount } from '../customs/log'
import { waitForLetters } from '../devletters/log'
import { cents, sumOf } from '../flow/amounts'
import { openApprovalsOf } from '../flow/approvals'
import { isDeal } from '../flow/books'
import { receiptFigures } from '../flow/cash'
import { factsOfReceipts, factsOfShipments, sumBy, type Fact } from '../flow/facts'
import { listPayments, listReceipts } from '../flow/lists/finance'
import { listOffers } from '../flow/lists/offers'
import { listWaybills } from '../flow/lists/waybills'
import { collects, offers, saleTargets } from '../flow/records'
import { groupsOf } from '../lists'
import { departmentOn, departmentsBelow, isActiveUser, isAdmin, may, staffOf } from '../people'
import { useCount } from '../prospecting/searches'
import { companyLevels, departments, users, type User } from '../seed/organisation'
import { textIn } from '../texts'
import { dateAgo } from '../time'
import { departmentTarget } from './goals'

/**
 * A function, not a constant, so that a service running past midnight moves on to the new month.
 */
export const monthStart = () => dayjs().startOf('month')
/** The current week's first day, a Monday. */
export const weekStart = () =>
  dayjs()
    .startOf('day')
    .subtract((dayjs().day() + 6) % 7, 'day')
/**
 * Months count from 0: in August, 7 / 3 rounds down to 2, and 2 * 3 = 6 is July. Starting from the
 * month's first day makes the result the quarter's first day.
 */
const quarter = () => monthStart().month(Math.floor(dayjs().month() / 3) * 3)
const formatDay = (date: dayjs.Dayjs) => date.format('YYYY-MM-DD')
interface Payment {
  /**
   * Compared as text with formatted days, so it has to be written as "YYYY-MM-DD".
   */
  date: string
  /** The amount, and the claimed part of it, in the base currency. */
  base: number
  /**
   * Missing for salespeople's and departments' receipts, which is how `goals` knows that it has no
   * claimed share to show.
   */
  claimed?: number
}
/**
 * Both end days are included. Without `to`, payments dated after today are left out.
 */
const datedBetween = <T extends Payment>(payments: T[], from: dayjs.Dayjs, to = dayjs()) =>
  payments.filter(({ date }) => date >= formatDay(from) && date <= formatDay(to))

/** The receipts of five periods with their targets. A week's target is its share of the month's. */
function goals({ language }: Call, payments: Payment[], target: (year: number, month: number) => number) {
  const lastMonth = monthStart().subtract(1, 'month')
  // Adding months carries over into other years: in January, last month asks for the target of
  // month 12 of the year before.
  const sumFrom = (firstMonth: dayjs.Dayjs, count: number) =>
    sumOf([...Array(count).keys()], (index) => {
      const month = firstMonth.add(index, 'month')
      return target(month.year(), month.month() + 1)
    })
  const thisMonth = sumFrom(monthStart(), 1)
  // `share` is what the rate is measured against if it differs from the shown target. The week
  // shows a target of 0 but is measured against 7 days of the month's: with 30,000 for a month of
  // 30 days, that is 7,000. Quarter and year use their full targets, though the receipts only
  // reach up to today.
  const periods: [name: string, from: dayjs.Dayjs, to: dayjs.Dayjs, target: number, share?: number][] = [
    ['本周', weekStart(), dayjs(), 0, (thisMonth * 7) / dayjs().daysInMonth()],
    ['本月', monthStart(), dayjs(), thisMonth],
    ['本季度', quarter(), dayjs(), sumFrom(quarter(), 3)],
    ['本年', dayjs().startOf('year'), dayjs(), sumFrom(dayjs().startOf('year'), 12)],
    ['上月', lastMonth, lastMonth.endOf('month'), sumFrom(lastMonth, 1)],
  ]
  return periods.map(([name, from, to, target, share = target]): ReceiptGoal => {
    const received = datedBetween(payments, from, to)
    const money = sumOf(received, ({ base }) => base)
    // Without a target, finance sees how much of the money has been claimed; others see no rate.
    const reached = share ? money / share : sumOf(received, ({ claimed = NaN }) => claimed) / money
    // The rate is rounded down, so 99.9 % shows as 99 and 100 means that the target is really
    // reached. It is null if there is neither target nor claimed amount, or neither target nor
    // money, as both end in NaN.
    return {
      name: textIn(language, name),
      daterange: `${from.format('MM-DD')} ~ ${to.format('MM-DD')}`,
      money: cents(money),
      target: cents(target),
      rate: Number.isNaN(reached) ? null : Math.floor(100 * reached),
    }
  })
}

/** The salespeople whom a manager leads. `keep` can include people who have left or no longer sell. */
const sellersOf = (manager: User, keep: (userId: number) => boolean = () => false) => {
  const staff = staffOf(manager)
  // `keep` only lifts the conditions of being active and selling; the user must still belong to
  // the manager's staff.
  return users.filter((user) => staff.has(user.id) && ((isActiveUser(user.id) && may(user, 'sell')) || keep(user.id)))
}

/**
 * Ranks this month's sums up to today. Someone who has left stays as long as he has a sum, active
 * sellers without one are listed with 0, and the manager himself is left out.
 */
export function ranking({ user }: Pick<Call, 'user'>, facts: Fact[]): SalesRank[] {
  const sums = sumBy(datedBetween(facts, monthStart()), 'user_id')
  return sellersOf(user, (id) => !!sums.get(id))
    .filter(({ id }) => id !== user.id)
    .map(({ id, cname }) => ({ id, name: cname, receiveMoney: cents(sums.get(id) ?? 0) }))
    .sort((a, b) => b.receiveMoney - a.receiveMoney)
}

/** How often a user used each way of finding customers in a month. */
function uses(userId: number, year: number, month: number) {
  const text = `${year}-${String(month).padStart(2, '0')}`
  const ways = (['chanpinming', 'hangye', 'gongsiming', 'yuming'] as const).map((way) => useCount(userId, text, way))
  // The order matters: 'data/getNumberofWajue' takes these six numbers apart by their position.
  return [searchCount(userId, text), ...ways, waitForLetters(userId, year, month)]
}

actions({
  /** The numbers on the tiles. Each one equals the number of rows in the list that the tile opens. */
  'user/getEventsCount'(call) {
    const { user } = call
    // An approval whose offer can't be found gets no type and so counts on none of the three offer
    // tiles.
    const offerType = ({ targetid }: { targetid: number }) => offers.get(targetid)?.type
    const waitingTypes = openApprovalsOf(user, 'offer').map(offerType)
    const countOf = (type: number) => waitingTypes.filter((waiting) => waiting === type).length
    const sells = may(user, 'sell')
    // Tiles for lists outside the user's work show 0. `satisfies` makes the compiler report a tile
    // that is missing or misspelt.
    return data({
      daifukuan: may(user, 'account') ? listPayments({ payState: paymentStates.open }, call).length : 0,
      xinshoukuan: sells ? listReceipts({ role: 'sale' }, call).length : 0,
      yichangdingdan: sells ? listOffers({ type: offerTypes.order, label: '异常' }, call).length : 0,
      yichangchuyundan: sells ? listWaybills({ sysLabel: '异常' }, call).length : 0,
      daishenhebaojia: countOf(offerTypes.quotation),
      daishenhepi: countOf(offerTypes.pi),
      daishenhedingdan: countOf(offerTypes.order),
      daishenhefukuanshenqing: openApprovalsOf(user, 'payapply').length,
      daishenhecaigou: openApprovalsOf(user, 'purchase').length,
    } satisfies QueueCounts)
  },

  /** For managers, the receipts of their department; for finance and administrators, those of the whole organisation. */
  'Report/getDepReceiveReports'(call) {
    const { user, need } = call
    need('manageSales', 'account')
    // The first department stands for the whole organisation, so its row has to stay first and
    // above the others.
    const top = isAdmin(user) || may(user, 'account') ? departments.rows[0].id : user.depid
    const led = departmentsBelow(top)
    // The department on the day of the receipt counts: money stays with the old team when a
    // salesperson moves. The target below is the one entered for `top` itself, not a sum over its
    // teams.
    const isLed = ({ user_id, date }: Fact) => led.includes(departmentOn(user_id, date))
    return data(
      goals(call, factsOfReceipts('offer_id').filter(isLed), (year, month) => departmentTarget(top, year, month)),
    )
  },
  /** For salespeople, the payments of their customers; for finance, the receipts that the user has registered. */
  'Report/getPersonalReceiveReports'(call) {
    const { id } = call.user
    const payments = may(call.user, 'sell')
      ? factsOfReceipts('offer_id').filter(({ user_id }) => user_id === id)
      : collects.by('user_id', id).map((receipt) => {
          // Both amounts use the receipt's own rate. Of 1,000 at a rate of 7 with 400 claimed,
          // 2,800 of 7,000 count as claimed, which shows as 40 without a target.
          const { registrationDate: date, money, exchangeRate: rate } = receipt
          return { date, base: money * rate, claimed: receiptFigures(receipt).offerReceiveMoney * rate }
        })
    // A year or month without an entry counts as 0, which makes `goals` fall back to the claimed
    // share.
    const target = (year: number, month: number) =>
      saleTargets.by('user_id', id).find(({ age }) => age === year)?.months[month - 1] ?? 0
    return data(goals(call, payments, target))
  },

  'report/getSubsalesRanking'(call) {
    call.need('manageSales')
    return data(ranking(call, factsOfReceipts('offer_id')))
  },
  'report/getSubsalesRanking2'(call) {
    call.need('manageSales')
    // The same ranking by shipments; `receiveMoney` then holds the sums of the shipments.
    return data(ranking(call, factsOfShipments()))
  },

  'report/getCompanyCountbyLevel'({ user }) {
    const customersBySeller = groupsOf(findCompanies({}, user), ({ user_id }) => user_id)
    const since = dateAgo(90)
    // A set of customers, so that several orders of one customer within the 90 days count once.
    const buyers = new Set(
      offers.filter((offer) => offer.gmt_create >= since && isDeal(offer)).map(({ company_id }) => company_id),
    )
    // Closed accounts stay in the table while customers still belong to them; otherwise those
    // customers would be in no row.
    return data(
      sellersOf(user, (id) => customersBySeller.has(id)).map(({ id, cname }): LevelCounts => {
        const customers = customersBySeller.get(id) ?? []
        const datas = companyLevels.rows.map((level) => {
          // A level without a usable number of days, be it empty, 0 or text, is counted with 30.
          // The table gets this `day` too, so that the list can be opened with the same number.
          const day = Number(level.contact2Remind) || 30
          const ofLevel = customers.filter(({ levelid }) => levelid === level.id)
          return {
            id: level.id,
            name: level.name,
            contact2Remind: level.contact2Remind,
            day,
            allcount: ofLevel.length,
            contactCount: ofLevel.filter(companyFilter({ recent_contact: String(day) }, user)).length,
          }
        })
        return { userid: id, cname, datas, orderCount: customers.filter((company) => buyers.has(company.id)).length }
      }),
    )
  },

  /** The newest summaries of customers' mails. */
  'company/getNewCompanySummary'({ user }) {
    // The map also serves as the filter: summaries of customers that the user doesn't find are
    // dropped, so each remaining one has a name.
    const names = new Map(findCompanies({}, user).map(({ id, name }) => [id, name]))
    return data(
      summaries
        .filter(({ companyid }) => names.has(companyid))
        .sort((a, b) => b.email_date.localeCompare(a.email_date))
        .slice(0, 20)
        .map(({ companyid, content, type, email_date }): LatestSummary => {
          return { company_id: companyid, company_name: names.get(companyid)!, content, type, email_date }
        }),
    )
  },

  'report/getNewlyCustomer'({ user }) {
    const count = (from: dayjs.Dayjs, to = dayjs()) =>
      findCompanies({ startdate: formatDay(from), enddate: formatDay(to) }, user).length
    // On Wednesday, 17 June 2026, this week starts on the 15th and last week runs from the 8th to
    // the 14th.
    return data({
      lw_count: count(weekStart().subtract(7, 'day'), weekStart().subtract(1, 'day')),
      w_count: count(weekStart()),
      m_count: count(monthStart()),
    })
  },

  /** By the departments in which the customers' owners work. */
  'data/getNumberofNewcustomers'({ user, args, need }) {
    need('manageSales')
    const staff = staffOf(user)
    const start = dayjs(`${args.year}-01-01`).month(args.qua > 1 ? (args.qua - 1) * 3 : 0)
    // `to` is the first day after the period and is excluded. Quarter 2 runs from 04-01 to before
    // 07-01; with 0 as the quarter, the period is the whole year.
    const [from, to] = [formatDay(start), formatDay(start.add(args.qua > 0 ? 3 : 12, 'month'))]
    // A customer without a creation date gets an empty text, which sorts before `from` and so
    // isn't counted.
    const added = companies.filter(
      ({ gmt_create = '', isOpen, user_id }) => !isOpen && staff.has(user_id) && gmt_create >= from && gmt_create < to,
    )
    // Each department gets a row, even with 0, and counts only its own people, not those of
    // departments below it.
    return data(
      departments.rows.map(({ id, name }) => ({
        name,
        count: added.filter(({ user_id, gmt_create }) => departmentOn(user_id, gmt_create) === id).length,
      })),
    )
  },

  'data/getNumberofWajue'({ user, args }) {
    // Without a month, or with 0, the twelve months of the year are added up.
    const months = Number(args.month) ? [Number(args.month)] : Array.from({ length: 12 }, (_, index) => index + 1)
    return data(
      sellersOf(user).map(({ id, cname: name }) => {
        const counts = months.map((month) => uses(id, Number(args.year), month))
        // `counts` has a row for each month and a column for each way; the first row only supplies
        // the columns to sum. Months with 2 and 3 searches give 5. There is at least one month, so
        // `counts[0]` exists.
        const [haiguanshuju, chanpinming, hangye, gongsiming, yuming, kaifaxin] = counts[0].map((_, way) =>
          sumOf(counts, (ofMonth) => ofMonth[way]),
        )
        return { name, haiguanshuju, chanpinming, hangye, gongsiming, yuming, kaifaxin }
      }),
    )
  },
})
