/*
 * Answers the reports about customers: follow-ups, new and won customers, levels, sizes, time
 * without contact and orders by month. Most actions first collect the rows that the caller may see
 * and then count them for each person, department or class, so the rights are applied before any
 * grouping. The follow-up counts in the tree and the follow-up lists both start from `followUps`,
 * and the export uses the same list as the screen.
 */
import { offerTypes } from '../../src/foundation/util/stateCodes'
import { actions, data, type Call } from '../actions'
import { leadsOf } from '../customers/leads'
import { companyFilter, companyRow, findCompanies } from '../customers/list'
import { companies, scales, summaries } from '../customers/records'
import { shippedLastYear } from '../customers/times'
import { cents, sumOf } from '../flow/amounts'
import { factsOfOffers } from '../flow/facts'
import { peopleInReports, selectedPeople } from '../flow/lists/conditions'
import { among, within } from '../lists'
import { mailText } from '../mail/records'
import { staffOf, userName } from '../people'
import { companyLevels, type User } from '../seed/organisation'
import { exportSheet } from '../sheets'
import { inYear, monthsOf, namedGroups, totalAmount } from './months'
import { orgTree } from './tree'

/** The follow-ups of the caller and his staff. Bookkeepers see everybody's figures, but not everybody's mails. */
function followUps({ args: { start, end, summaryType }, user }: Pick<Call, 'args' | 'user'>) {
  // The staff set is made once and limits the rows before the conditions of the call apply. A
  // follow-up whose customer no longer exists is dropped, on which `listFollowUps` relies.
  const staff = staffOf(user)
  return summaries.filter(
    ({ type, email_date, companyid, user_id }) =>
      staff.has(user_id) && among(summaryType, type) && within(start, end, email_date) && !!companies.get(companyid),
  )
}

/** The follow-ups of a person or a department, newest first. */
function listFollowUps({ args, user }: Call) {
  // If the selection gives no people, `people?.has` is undefined for each row and the list is
  // empty.
  const people = selectedPeople(args.type, args.typeid, user)
  // The date goes along with the person, as in the tree's count, so both ask about membership in
  // the same way.
  const rows = followUps({ args, user }).filter(({ user_id, email_date }) => people?.has(user_id, email_date))
  // Fetched once for the whole list, because `companyRow` needs it for each row.
  const shipped = shippedLastYear()
  return rows
    .map(({ id, user_id, companyid, type, content, email_date, uniqueValue }) => {
      const { name: company_name, levelName, countryName } = companyRow(companies.get(companyid)!, shipped)
      const customer = { company_id: companyid, company_name, levelName, countryName }
      return { id, userName: userName(user_id), ...customer, type, content: mailText(content), email_date, uniqueValue }
    })
    .sort((one, other) => other.email_date.localeCompare(one.email_date))
}

/** The people whose customers the caller sees, each with these customers. */
function owners(user: User) {
  // The visible customers are found once and then divided among their owners. People without any
  // are left out, so the report has no rows of zeros for them.
  const visible = findCompanies({}, user)
  return peopleInReports(user).flatMap((owner) => {
    const customers = visible.filter(({ user_id }) => user_id === owner.id)
    return customers.length ? [{ ...owner, customers }] : []
  })
}

/**
 * The position is the type's number, so the order must stay and the empty first entry keeps 来信 at
 * 1.
 */
const kinds = ['', '来信', '去信', '手动添加', '系统生成', '邮件代发']

actions({
  'report/getDepSummaryCount'({ args, user }) {
    // Collected before the tree is built; the function below only selects from these rows for each
    // group of people.
    const found = followUps({ args, user })
    return data(
      orgTree(user, (people) => ({
        summaryCount: found.filter(({ user_id, email_date }) => people.has(user_id, email_date)).length,
      })),
    )
  },
  'report/getDepSummaryList': (call) => data(listFollowUps(call)),
  'report/exportDepSummaryList'(call) {
    // The cells of each row below follow this order. The content gets a wider column than the
    // rest.
    const names = ['销售', '公司名', '级别', '国家地区', '动态类型', '内容', '日期']
    return exportSheet(
      call,
      '客户动态',
      names.map((name) => ({ title: name, width: name === '内容' ? 60 : 18 })),
      listFollowUps(call).map((row) => [
        ...[row.userName, row.company_name, row.levelName, row.countryName],
        ...[kinds[row.type], row.content, row.email_date.slice(0, 10)],
      ]),
    )
  },

  /** Counted by the same conditions as the lists that a click on these figures opens. */
  'data/getMuitCustomerCountByUser'({ args: { start, end }, user }) {
    // Gives one owner id for each customer, with repetitions: an owner of three new customers
    // appears three times. Counting the ids that belong to a group therefore counts its customers.
    const ownersOf = (customertype: 'xinzeng' | 'lianxi' | 'xinchengdan') =>
      findCompanies({ customertype, startdate: start, enddate: end }, user).map(({ user_id }) => user_id)
    const [added, followed, won] = [ownersOf('xinzeng'), ownersOf('lianxi'), ownersOf('xinchengdan')]
    // Selects the leads by their creation date and takes their owner in one step, so that they can
    // be counted like the customers.
    const leads = leadsOf(user).flatMap((lead) => (within(start, end, lead.gmt_create) ? [lead.user_id] : []))
    return data(
      orgTree(user, (people) => {
        const count = (ids: number[]) => ids.filter((id) => people.has(id)).length
        return { xinzeng: count(added), xinzengmosheng: count(leads), lianxi: count(followed), xinchengdan: count(won) }
      }),
    )
  },
  'report/getUserCustomerCreateData'({ args: { year }, user }) {
    // Only the caller's own customers count here, not those of his staff. One without a creation
    // date becomes an empty text, which gives quarter 0 and so falls into none of the four.
    const added = findCompanies({ uids: String(user.id) }, user).map(({ gmt_create = '' }) => gmt_create)
    // The month stands at positions 5 and 6 of the date: `05` gives 5 / 3, rounded up to quarter
    // 2, and `12` gives 4.
    const quarterOf = (date: string) => Math.ceil(Number(date.slice(5, 7)) / 3)
    return data(
      [1, 2, 3, 4].map(
        (quarter) => added.filter((date) => date.startsWith(year) && quarterOf(date) === quarter).length,
      ),
    )
  },

  'company/levelCount'({ args, user }) {
    const chosen = findCompanies({ startdate: args.startTime, enddate: args.endTime }, user)
    // Only people with a chosen customer remain. Their order is that of the names in `m_Item1` and
    // of the numbers in each series, so the two match by position.
    const people = peopleInReports(user).filter(({ id }) => chosen.some(({ user_id }) => user_id === id))
    // Called without a level, it counts the customers that have none: a `levelid` of 0 or null is
    // turned into undefined for the comparison.
    const counts = (level?: number) =>
      people.map(
        ({ id }) => chosen.filter(({ user_id, levelid }) => user_id === id && (levelid || undefined) === level).length,
      )
    const series = [
      ...companyLevels.rows.map(({ id, name }) => [name, counts(id)] as const),
      ['未定级', counts()] as const,
    ]
    // Levels without a single customer are left out, while a person with 0 at some level keeps the
    // place in the list.
    return data({
      m_Item1: people.map(({ cname }) => cname),
      m_Item2: Object.fromEntries(series.filter(([, numbers]) => numbers.some(Boolean))),
    })
  },

  'report/getCompanyCount'({ user }) {
    // The three tests are built once and then applied to the customers of each owner. Their order
    // is that of `day30`, `day60` and `day90` below.
    const withoutContact = [30, 60, 90].map((days) =>
      companyFilter({ recent_contact: String(days), recentContactInvert: '1' }, user),
    )
    return data(
      owners(user).map(({ id, cname, customers }) => {
        const [day30, day60, day90] = withoutContact.map((test) => customers.filter(test).length)
        return { userid: id, cname, allcount: customers.length, day30, day60, day90 }
      }),
    )
  },

  'report/getCompanyScaleStat'({ args: { uid }, user }) {
    const shipped = shippedLastYear()
    // Shared customers count for their owners.
    const staff = staffOf(user)
    const chosen = findCompanies({ uids: uid === 'all' ? '' : uid }, user)
      .filter(({ user_id }) => staff.has(user_id))
      .map((company) => companyRow(company, shipped))
    // Each size has a row, even without customers, in the order of the records. Sizes are compared
    // by name, because `companyRow` gives the name.
    return data(
      scales.rows.map(({ name }) => {
        const customers = chosen.filter(({ scale }) => scale === name)
        // A customer without an entry in the shipment totals adds 0 but still counts in
        // `companyCount`.
        const waybillMoney = cents(sumOf(customers, ({ id }) => shipped.get(id) ?? 0))
        return { scaleName: name, waybillMoney, companyCount: customers.length }
      }),
    )
  },

  'report/getCompanySalebyYear'({ args: { year }, user }) {
    // This map supplies the names and also limits the report to customers whom the caller sees.
    const names = new Map(findCompanies({}, user).map(({ id, name }) => [id, name]))
    // Orders of other customers get the key 0 in place of their id, so they form no group under
    // the customer's own id.
    const ordered = namedGroups(inYear(factsOfOffers(offerTypes.order), year), ({ company_id }) =>
      names.has(company_id) ? company_id : 0,
    )
    return data(
      [...ordered].map(([id, orders]) => ({
        companyName: names.get(id),
        months: monthsOf(orders).map((month) => ({ money: totalAmount(month) })),
      })),
    )
  },
})
