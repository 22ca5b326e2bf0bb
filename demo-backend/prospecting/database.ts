/*
 * Plays a company database: it answers searches with generated companies and keeps each search,
 * with its results, for its user. A request passes from `search` through `runSearch` to
 * `storeSearch`, which stores what `findCompanies` returns; `withMatches` then adds the customer
 * data to the answer only. Results and details come from a random generator that is restarted from
 * the query or the company's `pid`, so they repeat. Opening a company's details or starting the
 * contact task marks companies in the stored search.
 */
import { industryGroups } from '../../src/prospecting/database/industryGroups'
import type { CompanyDetail, DatabaseCompany, DatabaseSearch } from '../../src/prospecting/database/database.api'
import type { DatabaseQuery } from '../../src/prospecting/prospecting.types'
import { actions, data, done, refuse, type Call } from '../actions'
import { countries } from '../countries'
import { companyMatcher, plainName } from '../customers/companyMatch'
import { holds } from '../lists'
import { ownRecord } from '../people'
import { randomBetween, randomBelow, randomItem, pickSome, random, restartRandom } from '../random'
import { collection, pageOf, type Row } from '../records'
import { places } from '../seed/customerNames'
import { mineCompany } from './mining'
import { runSearch } from './searches'
import { siteOf } from './sites'

/** A search with the companies found then. Whether they are customers or leads is looked up whenever it is read. */
interface StoredSearch extends DatabaseSearch, Row {
  user_id: number
}

const databaseSearches = collection<StoredSearch>('databaseSearches')

/** Legal forms, which the database writes in full in a company's local name. */
const legalForms: [short: string, long: string, codes: string][] = [
  ['GmbH', 'Gesellschaft mit beschränkter Haftung', 'DE AT CH'],
  ['SARL', 'Société à responsabilité limitée', 'FR BE LU'],
  ['S.r.l.', 'Società a responsabilità limitata', 'IT'],
  ['S.L.', 'Sociedad Limitada', 'ES MX CL AR PE CO'],
  ['B.V.', 'Besloten Vennootschap', 'NL'],
  ['AB', 'Aktiebolag', 'SE'],
  ['LLC', 'Limited Liability Company', 'US'],
  ['Ltd', 'Limited', ''],
]
/**
 * Countries without a form of their own get the last entry, Ltd: its empty list of codes matches
 * none. `code` mustn't be empty, since every text includes the empty one and GmbH would be found.
 */
const legalFormOf = (code: string) => legalForms.find(([, , codes]) => codes.includes(code)) ?? legalForms.at(-1)!

const firstWords = 'Nordwall Harbour Kestrel Lindau Brightwater Ostheim Fairmont Silverbrook Altmark Redstone Westerly'
const endings = ['', ' Group', ' Trading', ' Europe', ' Supply', ' International']

/**
 * Raises each lower-case letter that has no letter before it: "LED lamps" becomes "LED Lamps". The
 * Unicode classes are there for words such as "épices", which `\b` would split after the accent.
 */
const capitals = (words: string) => words.replace(/(?<!\p{L})\p{Ll}/gu, (letter) => letter.toUpperCase())

const traders = industryGroups.filter(({ code }) => code.startsWith('5'))

/** The same query always finds the same companies: some from the seeded customers, others invented. */
function findCompanies(type: DatabaseSearch['type'], query: Partial<DatabaseQuery>): DatabaseCompany[] {
  const { keyword = '', country = '', sic_code = '', current = 1 } = query
  const group = industryGroups.find(({ code }) => code === sic_code)
  // Everything in the query, with the page, goes into the seed. Status, revenue and employees have
  // no other effect: they change the draws, but filter nothing. The draws below depend on their
  // order, so one more in between changes the companies that follow.
  restartRandom(
    [type, plainName(keyword), country, sic_code, query.status, query.revenue, query.employee, current].join(),
  )
  // Pages after the third are empty, which ends the paging.
  if (current > 3) return []
  // A search by industry has no keyword, so the first capitalised word of the group's English name
  // stands in, or "General" if the code is unknown.
  const word = type === 2 ? (group?.english.match(/[A-Z][a-z]+/)?.[0] ?? 'General') : capitals(keyword.trim())
  // Without a country, a search by name looks in all places, while the other types find no seeded
  // companies and get invented ones only.
  const nearby = places.filter(({ code }) => code === country || (!country && type === 1))
  const stored = nearby.flatMap(({ code, companies }) => companies.map((name) => ({ name, code })))
  const existing = pickSome(type === 1 ? stored.filter(({ name }) => holds(keyword, name)) : stored, 2)
  // Fills the list up to five: beside two seeded companies, three are invented.
  const invented = pickSome(type === 1 ? endings : firstWords.split(' '), 5 - existing.length).map((part, index) => {
    const code = country || (index ? randomItem(places).code : 'DE')
    return { name: type === 1 ? word + part : `${part} ${word}`, code }
  })
  return [...existing, ...invented].map(({ name, code }, index) => {
    // The seeded companies stand first, so the index tells them apart. They keep their names,
    // while invented ones get a legal form, short in one name and in full in the other.
    const isKnown = index < existing.length
    const [short, long] = legalFormOf(code)
    const industry = group ?? randomItem(traders)
    // If this is the same as `industry`, both share one key below and the company has a single
    // code.
    const secondIndustry = randomItem(traders)
    return {
      pid: `${code}${randomBetween(1e8, 1e9 - 1)}`,
      company_name: isKnown ? name : `${name} ${short}`,
      company_local_name: isKnown ? name : `${name} ${long}`,
      country_iso_code: index % 2 ? code : code.toLowerCase(),
      city: places.find((place) => place.code === code)?.city ?? '',
      // The database also has finer codes, which aren't in the list of groups.
      ussic_core_code: {
        [industry.code]: industry.english.toUpperCase(),
        ...(random() < 0.5 && { [secondIndustry.code]: secondIndustry.english.toUpperCase() }),
        ...(index === 2 && { '5999': 'Miscellaneous retail stores, nec' }),
      },
      existDetail: false,
    }
  })
}

function withMatches(call: Call, searches: StoredSearch[]): DatabaseSearch[] {
  const findCompany = companyMatcher(call)
  // The matches go into copies, so the stored search stays without them. `user_id` is left out of
  // the answer.
  return searches.map(({ id, type, param, datas }) => {
    const companies = datas.map((company) => ({ ...company, ...findCompany({ name: company.company_name }) }))
    return { id, type, param, datas: companies }
  })
}

export const storeSearch = (userId: number, type: DatabaseSearch['type'], param: Partial<DatabaseQuery>) =>
  databaseSearches.add({ user_id: userId, type, param, datas: findCompanies(type, param) })

const search = (type: DatabaseSearch['type']) => async (call: Call) => {
  const { keyword, country, status, sic_code, revenue, employee } = call.args
  const param = { keyword, country, status, sic_code, revenue, employee, current: Number(call.args.current) || 1 }
  // Type 2 searches by industry code, the others by keyword; a country alone isn't enough.
  if (!(type === 2 ? sic_code : keyword)) refuse('参数错误')
  const found = await runSearch(call, 'hangye', () => storeSearch(call.user.id, type, param))
  return data(withMatches(call, [found])[0])
}

/** A company's contact details, of which some are missing. */
function detailOf({ pid, company_name, company_local_name, country_iso_code, city }: DatabaseCompany): CompanyDetail {
  // Every other result has its code in lower case, such as "de", but places and countries are
  // looked up in upper case.
  const code = country_iso_code.toUpperCase()
  const website = siteOf(company_name, code)
  // Restarting after `siteOf` makes the draws below depend on the `pid` alone, so a company shows
  // the same phone and address each time.
  restartRandom(pid)
  const short = website.split('.')[0]
  const dial = places.find((place) => place.code === code)?.dial ?? '+1'
  const networks = pickSome(['facebook', 'instagram', 'linkedin', 'twitter', 'youtube'], randomBelow(6))
  return {
    company_name,
    company_local_name,
    city,
    website,
    country: countries.find((country) => country.code === code)?.countryEname,
    address: random() < 0.8 ? `${randomBetween(1, 240)} Station Road` : '',
    phone: `${dial} ${randomBetween(200, 899)} ${randomBetween(1000, 9999)}`,
    email: `info@${website}`,
    ...Object.fromEntries(networks.map((network) => [network, `https://www.${network}.com/${short}`])),
    fax: random() < 0.5 ? [`${dial} ${randomBetween(200, 899)} ${randomBetween(1000, 9999)}`] : [],
  }
}

/** Marks one company of a search, or all, as searched for contacts. */
function markSearched(search: StoredSearch, pid?: string) {
  const datas = search.datas.map((company) =>
    !pid || company.pid === pid ? { ...company, existDetail: true } : company,
  )
  databaseSearches.save({ id: search.id, datas })
}

actions({
  'CustomerDevelop/getQuarnCompanySearch': search(1),
  'QuarnRequest/searchCompanyByParameter': search(2),
  'QuarnRequest/searchCompanyByGoodsName': search(3),

  /** Type 2 also lists the searches by goods. */
  'QuarnRequest/getQuarnCompanySearchList'(call) {
    const byKeyword = Number(call.args.type) === 1
    // Compares two yes-or-no answers: for a request of type 2, searches of types 2 and 3 both give
    // false on each side and are kept.
    const ownSearches = databaseSearches.by('user_id', call.user.id).filter(({ type }) => (type === 1) === byKeyword)
    // Reversed before the page is cut, so that the first page has the latest searches. Matches are
    // then looked up for that page only.
    const { list, total } = pageOf(ownSearches.toReversed(), call.args)
    return data({ list: withMatches(call, list), total })
  },

  'CustomerDevelop/getQuarnCompanyDetail'(call) {
    const search = ownRecord(call, databaseSearches, call.id)
    const company = search.datas.find(({ pid }) => pid === call.args.pid) ?? refuse('参数错误')
    markSearched(search, company.pid)
    return data({
      data: detailOf(company),
      existCompany: !!companyMatcher(call)({ name: company.company_name }).company,
    })
  },

  'CustomerDevelop/addInduistryCompanyNameTask'(call) {
    const search = ownRecord(call, databaseSearches, call.id)
    for (const { company_name, country_iso_code } of search.datas)
      mineCompany(call.user, { companyName: company_name, country: country_iso_code })
    // Without a `pid`, all companies of the search are marked, as each has just been passed to
    // `mineCompany`.
    markSearched(search)
    return done()
  },
})
