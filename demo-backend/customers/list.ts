/*
 * Finds customers by the conditions of a query and turns them into rows of the customer list.
 * companyFilter makes one test out of the conditions but checks no rights; findCompanies adds
 * those. The list then sorts the matches, cuts out a page and builds rows for that page alone,
 * leaving out phone numbers and contacts that the user may not see. Figures drawn from many
 * records, such as the amounts shipped, are gathered once and handed on instead of being gathered
 * again for each customer.
 */
import dayjs from 'dayjs'
import type { CompanyQuery, CompanyRow, CustomerOrder } from '../../src/customers/customers.types'
import { hasId, splitIds } from '../../src/customers/ids'
import { actions, data, type Call } from '../actions'
import { countries } from '../countries'
import { firstDeals } from '../flow/facts'
import { selectedPeople } from '../flow/lists/conditions'
import { offerProducts, offers, productGroups, products } from '../flow/records'
import { groupsOf, holds, normalized, within } from '../lists'
import { mailText } from '../mail/records'
import { lastChatMessage } from '../messaging/records'
import { staffOf, userName } from '../people'
import { idList, pageOf } from '../records'
import { companyLevels, departments, type User } from '../seed/organisation'
import { textIn } from '../texts'
import { maySeeCompany, maySeeContacts, maySeePhone } from './access'
import { matchesSearch } from './companyMatch'
import { areas, companies, contacts, scales, summaries, type StoredCompany, type StoredContact } from './records'
import { firstDeal, lastContact, shippedLastYear } from './times'

/** A customer's size, by the amount shipped to him within a year. */
const scaleOf = (shipped = 0) =>
  scales.find(({ minMoney, maxMoney }) => shipped >= Number(minMoney) && shipped <= Number(maxMoney))?.name ?? ''

/** A customer with the fields that follow from other records. */
export const companyRow = (company: StoredCompany, shipped = shippedLastYear()) => ({
  ...company,
  scale: scaleOf(shipped.get(company.id)),
  levelName: companyLevels.get(company.levelid)?.name ?? '',
  countryName: countries.find(({ id }) => id === company.country_id)?.countryCname ?? '',
  userName: userName(company.user_id || company.formerUser),
  last_contact: lastContact(company.id),
  first_deal_time: firstDeal(company.id),
})

/** A customer without the fields that the caller may not see. */
export const redactedCompany = (call: Pick<Call, 'user'>, company: StoredCompany, shipped?: Map<number, number>) => ({
  ...companyRow(company, shipped),
  ...(!maySeePhone(call, company) && { phone: '' }),
})

/**
 * Sorted by place before grouping, so that the first of each group is the contact that the list
 * shows. The copy is needed because sort works in place.
 */
const contactsByCompany = () =>
  groupsOf(
    [...contacts.rows].sort((one, other) => one.place - other.place),
    ({ company_id }) => company_id,
  )

/**
 * All fields but those named are searched, so a new field of contacts is searchable at once;
 * companyTexts, in contrast, searches only what it lists.
 */
const contactTexts = ({ id, company_id, place, sex, remindme, ...texts }: StoredContact) => Object.values(texts)
const companyTexts = ({
  name,
  brand,
  companyCode,
  phone,
  url,
  address,
  remark,
  other,
  product,
  firstArea,
  formerUser,
}: StoredCompany) => [
  ...[name, brand, companyCode, phone, url, address, remark, other, product, firstArea],
  userName(formerUser),
]

/** A function for the dates of a customer that are compared with a period; none if the period doesn't count. */
function datesBy(kind: CompanyQuery['customertype']): ((company: StoredCompany) => unknown[]) | undefined {
  // Without a function the caller adds no test, so the period is ignored.
  if (kind === 'name' || kind === 'allcount') return
  if (kind === 'lianxi') return ({ id }) => summaries.by('companyid', id).map(({ email_date }) => email_date)
  if (kind !== 'xinchengdan') return ({ gmt_create }) => [gmt_create]
  // Read once for all customers. One without a deal has no dates and so falls outside any period.
  const firsts = firstDeals()
  return ({ id }) => (firsts.has(id) ? [firsts.get(id)] : [])
}

/** Whether a customer is interested in a product, was offered it or has bought it. */
export function buysProduct(company: StoredCompany, word: string) {
  const offered = offers.by('company_id', company.id).flatMap(({ id }) => offerProducts.by('offer_id', id))
  const texts = offered.flatMap(
    ({ product_id, productCname, productEname, productType, specification, materialCode }) => {
      // An offered product that is no longer stored is still found by the words of the offer.
      const { productCode, product_group_id } = products.get(product_id) ?? {}
      const group = productGroups.get(product_group_id)?.name
      return [productCname, productEname, productType, specification, materialCode, productCode, group]
    },
  )
  return holds(word, company.product, ...texts)
}

/** A test with all conditions of a query. Absent or empty conditions don't filter. */
export function companyFilter(
  query: Partial<CompanyQuery>,
  user: User,
  contactsOf = contactsByCompany(),
): (company: StoredCompany) => boolean {
  // All tests must pass; with none, every customer does.
  const tests: ((company: StoredCompany) => boolean)[] = []
  // Adds a test only if something is left of the value after normalizing, so that no test gets an
  // empty word.
  const text = (value: unknown, test: (company: StoredCompany, word: string) => boolean) => {
    const word = normalized(value)
    if (word) tests.push((company) => test(company, word))
  }
  // The flag may be a text or a number: both '1' and 1 reverse the test.
  const inverted = (flag: unknown, test: (company: StoredCompany) => boolean) =>
    tests.push(String(flag) === '1' ? (company) => !test(company) : test)
  // Searches each contact by itself, whereas the keyword is looked for in the texts of the company
  // and all its contacts together.
  const anyContact = (company: StoredCompany, word: string) =>
    (contactsOf.get(company.id) ?? []).some((contact) => matchesSearch(word, ...contactTexts(contact)))

  text(query.keyword, (company, word) =>
    matchesSearch(word, ...companyTexts(company), ...(contactsOf.get(company.id) ?? []).flatMap(contactTexts)),
  )
  text(query.companyInfo, ({ brand, phone, url, address, remark }, word) =>
    matchesSearch(word, brand, phone, url, address, remark),
  )
  text(query.contactInfo, anyContact)
  text(query.companyCode, (company, word) => normalized(company.companyCode) === word)
  for (const field of ['jinzhan', 'type', 'industry'] as const) {
    text(query[field], (company, word) => normalized(company[field]) === word)
  }
  // Amounts are gathered only if a scale is asked for. The test below is added only in that case
  // too, so `shipped!` holds.
  const shipped = query.scale ? shippedLastYear() : undefined
  text(query.scale, ({ id }, word) => normalized(scaleOf(shipped!.get(id))) === word)
  text(query.source_detail, (company, word) => holds(word, company.source_detail))
  text(query.domain, (company, word) => holds(word, company.url))
  text(query.product, buysProduct)

  const days = Number(query.recent_contact)
  // Number('') is 0, so the value itself is tested as well. With '7', on the 10th of a month,
  // contacts from the 3rd on count.
  if (query.recent_contact && days >= 0) {
    const since = dayjs().subtract(days, 'day').format('YYYY-MM-DD')
    inverted(query.recentContactInvert, ({ id }) => lastContact(id) >= since)
  }
  const levels = idList(query.level)
  if (levels.length) inverted(query.levelInvert, ({ levelid }) => levels.includes(levelid ?? 0))
  const country = Number(query.country_id)
  if (country) inverted(query.countryInvert, ({ country_id }) => country_id === country)

  const owners = idList(query.uids)
  // A customer without an owner is found under the former one here, while the choice of people
  // below looks at the present owner only.
  if (owners.length) tests.push(({ user_id, formerUser = 0 }) => owners.includes(user_id || formerUser))
  const people = selectedPeople(query.belongtype, query.belongid, user)
  if (people) tests.push(({ user_id }) => people.has(user_id))
  // Accepts a single source as well as a list.
  const sources = [query.source ?? []].flat().filter(Boolean)
  if (sources.length) tests.push(({ source }) => sources.includes(source ?? ''))
  // The region of a saved condition may have been deleted: no customer belongs to it.
  const { countryids = [] } = areas.get(query.area_id) ?? {}
  if (query.area_id) tests.push(({ country_id }) => countryids.includes(country_id ?? 0))
  if (query.label) tests.push(({ labelids }) => hasId(labelids, query.label!))

  const { startdate, enddate, customertype } = query
  // One end of the period is enough. If a customer has several dates, one inside the period
  // suffices.
  const datesOf = (startdate || enddate) && datesBy(customertype)
  if (datesOf) tests.push((company) => datesOf(company).some((date) => within(startdate, enddate, date)))

  return (company) => tests.every((test) => test(company))
}

/** The customers that match a query and that the user may see, not sorted. */
export function findCompanies(query: Partial<CompanyQuery>, user: User): StoredCompany[] {
  const staff = staffOf(user)
  const matches = companyFilter(query, user)
  return companies.filter((company) => {
    // Both sides are turned into booleans, so a missing isOpen equals 0. Open customers appear
    // only if they are asked for, and then no others do.
    if (!query.isOpen !== !company.isOpen || !maySeeCompany(user, company, staff)) return false
    if (query.owner === 'wode' && company.user_id !== user.id) return false
    if (query.guanzhu && !hasId(company.fouceids, user.id)) return false
    return matches(company)
  })
}

type SortValue = (company: StoredCompany) => string | number

/** The value to sort by. `column` is a name of the column settings or a field of the list. */
function sortValue(column: string): SortValue {
  // Gathered before the sort, as the returned function runs for each customer.
  const shipped = shippedLastYear()
  const levelNames = new Map(companyLevels.rows.map(({ id, name }) => [id, name]))
  const values: [words: string[], value: SortValue][] = [
    [['最后联系', 'last_contact'], (company) => lastContact(company.id) || company.gmt_create || ''],
    [['公司名', 'name'], (company) => company.name],
    [['级别', 'levelName'], (company) => levelNames.get(company.levelid ?? 0) ?? ''],
    [['负责人', 'userName'], (company) => userName(company.user_id)],
    [['近12月出运额', 'totalOrderMoney'], (company) => shipped.get(company.id) ?? 0],
  ]
  // 添加时间 has no entry above, because any other name sorts by the creation time.
  return values.find(([words]) => words.includes(column))?.[1] ?? ((company) => company.gmt_create ?? '')
}

export const sortableColumns: CustomerOrder[] = ['最后联系', '添加时间', '公司名', '级别', '负责人', '近12月出运额']

function sorted(rows: StoredCompany[], { order_col, order_type }: Partial<CompanyQuery>) {
  // Without a direction the column is ignored and the newest customers come first.
  const value = sortValue(order_type ? (order_col ?? '') : '')
  const direction = order_type?.startsWith('asc') ? 1 : -1
  // Keys are worked out once per customer, not at each comparison.
  const keyed = rows.map((company) => ({ company, key: value(company) }))
  // A column gives either numbers or texts, so the type of one key decides for both.
  const compare = (one: string | number, other: string | number) =>
    typeof one === 'number' ? one - Number(other) : one.localeCompare(String(other), 'zh')
  // Equal keys are ordered by id, so that the order doesn't depend on that of the stored rows.
  return keyed
    .sort((one, other) => direction * (compare(one.key, other.key) || one.company.id - other.company.id))
    .map(({ company }) => company)
}

function shareInfo(company: StoredCompany, user: User, language: 'zh' | 'en') {
  if (!company.shareids) return ''
  // A user with whom the customer is shared reads who shares it; others read with whom it is
  // shared.
  if (hasId(company.shareids, user.id)) return textIn(language, '{}共享给您', userName(company.user_id))
  return textIn(
    language,
    '已共享给{}',
    splitIds(company.shareids)
      .map((id) => userName(Number(id)))
      .join(', '),
  )
}

/** The text of the last follow-up, or of a later chat with `staff`, without the formatting of mails. */
function latestSummary(companyId: number, staff: Set<number>) {
  const all = summaries.by('companyid', companyId)
  // Of follow-ups with the same date, the one further back in the list wins. Without any, all[0]
  // is undefined and so is `last`.
  const last = all.reduce((last, next) => (next.email_date >= last.email_date ? next : last), all[0])
  const chat = lastChatMessage(companyId, staff)
  // A chat counts only if it is later than the last follow-up, or if there is none. unix() gives
  // seconds, the unit of the comparison.
  if (chat && (!last || chat.timestamp > dayjs(last.email_date).unix())) return chat.body
  return mailText(last?.content ?? '')
}

actions({
  'company/getCompanyList'({ args, user, language }) {
    const query = args as Partial<CompanyQuery>
    const { list, total } = pageOf(sorted(findCompanies(query, user), query), query)
    const contactsOf = contactsByCompany()
    const shipped = shippedLastYear()
    const staff = staffOf(user)
    const rows = list.map((company): CompanyRow => {
      // Name and address of the first contact stay empty if the user may not see the contacts.
      const first = maySeeContacts({ user }, company) ? contactsOf.get(company.id)?.[0] : undefined
      return {
        ...redactedCompany({ user }, company, shipped),
        customer_name: first?.name ?? '',
        email: first?.email ?? '',
        totalOrderMoney: shipped.get(company.id) ?? 0,
        ...(company.isOpen && { depname: departments.get(company.poolDep)?.name }),
        ...(query.getSummary && { summary: latestSummary(company.id, staff) }),
        ...(query.getShareInfo && { shareInfo: shareInfo(company, user, language) }),
      }
    })
    return data({ list: rows, total })
  },
})
