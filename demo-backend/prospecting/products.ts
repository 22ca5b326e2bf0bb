/*
 * Answers searches for goods with invented company sites, and keeps the searches and each user's
 * list of competitors. A search is stored with all its sites; `searchRow` filters them and adds
 * the mined numbers whenever the search is read. Thus a competitor that is added or deleted, a
 * reported site or a finished mining also changes what old searches show.
 */
import type { FoundSite } from '../../src/prospecting/prospecting.types'
import type { ProductSearch, Rival } from '../../src/prospecting/products/products.api'
import { readParams } from '../../src/prospecting/shared/readParams'
import { actions, data, done, refuse } from '../actions'
import { countryByCode } from '../countries'
import { holds } from '../lists'
import { ownRecord } from '../people'
import { randomItem, restartRandom } from '../random'
import { collection, pageOf, type Row } from '../records'
import { places } from '../seed/customerNames'
import { trimmed } from '../texts'
import { now } from '../time'
import { minedCount } from './mining'
import { isInvalid } from './names'
import { runSearch } from './searches'
import { siteOf } from './sites'

interface StoredSearch extends Row {
  user_id: number
  keyword: string
  sites: FoundSite[]
  /** Unix seconds. */
  createTime: number
}

/**
 * The domain is stored next to the JSON in `rival`, so that sites can be compared with it without
 * parsing.
 */
interface StoredRival extends Rival, Row {
  user_id: number
  domain: string
}

export const productSearches = collection<StoredSearch>('productSearches')
const rivals = collection<StoredRival>('rivalSites')

const pageCount = 4
const trades = [
  ['Supply', 'Wholesaler of'],
  ['Import', 'We import'],
  ['Store', 'Buy'],
  ['Trading', 'Your partner for'],
  ['Depot', 'Large selection of'],
]

/** One page of a web search for goods. */
function sitesFor(goods: string, country: string, page: number, onlyCompanies: boolean): FoundSite[] {
  // Pages after the fourth are empty, without even the directory. Such a search is stored all the
  // same.
  if (page > pageCount) return []
  restartRandom(`${goods} ${country} ${page}`.toLowerCase())
  const found = Array.from({ length: 10 }, (_, index): FoundSite => {
    // If no place has the country's code, a place is drawn for each result, so one page can mix
    // several countries.
    const place = places.find(({ code }) => code === country) ?? randomItem(places)
    // The page shifts the start of the list: page 1 begins with "Import", page 2 with "Store".
    const [trade, begin] = trades[(index + page) % trades.length]
    const first = place.lastNames[index % place.lastNames.length]
    // Ten results share five trades, so the second five add the city to tell the names apart. For
    // "LED lamps" on page 1, results 0 and 5 both end in "lamps Import", the latter followed by
    // the city.
    const name = `${first} ${goods.split(' ').at(-1)} ${index < 5 ? trade : trade + ' ' + place.city}`
    // `siteOf` also stores the site under this name and country, so mining it later finds the same
    // company.
    const domain = siteOf(name, country || place.code)
    return {
      domain,
      url: `https://www.${domain}/products`,
      title: name,
      description: `${begin} <em>${goods}</em> in ${countryByCode(country || place.code).countryEname}: for retailers and projects.`,
    }
  })
  if (onlyCompanies) return found
  // The directory comes on top of the ten companies, so a page without the company filter has
  // eleven results.
  const listing = {
    domain: 'trade-register.example',
    url: `https://trade-register.example/search?${new URLSearchParams({ goods })}`,
    title: `${goods}: 1,240 suppliers and buyers`,
    description: `Companies that deal in <em>${goods}</em>, by country.`,
  }
  return [listing, ...found]
}

export function searchGoods(user_id: number, goods: string, country: string, page: number, onlyCompanies: boolean) {
  return productSearches.add({
    user_id,
    keyword: `q=${goods}${country && `&gl=${country}`}&index=${page}&filterWeb=${onlyCompanies ? 'True' : 'False'}`,
    sites: sitesFor(goods, country, page, onlyCompanies),
    createTime: Math.floor(Date.now() / 1000),
  })
}

/** A stored search without the sites of competitors, and with the numbers of contacts that were mined since. */
function searchRow({ sites, user_id, ...search }: StoredSearch): ProductSearch {
  // Competitors are hidden only for the user who listed them, invalid sites for everybody.
  const competitors = new Set(rivals.by('user_id', user_id).map(({ domain }) => domain))
  const items = sites
    .filter(({ domain }) => !competitors.has(domain) && !isInvalid(domain))
    .map((site) => ({ ...site, emailcount: minedCount(user_id, site.domain) }))
  // Null means that a site wasn't mined, while 0 means that mining found nothing. Three sites with
  // null, 0 and 5 give a `webcount` of 3 and a `domaincount` of 2.
  const domaincount = items.filter(({ emailcount }) => emailcount !== null).length
  return { ...search, items, webcount: items.length, domaincount }
}

actions({
  async 'CustomerDevelop/getProductNameSearch'(call) {
    const { q, gl, index, filterWeb } = call.args
    const goods = trimmed(q) || refuse('产品搜索关键词无效')
    // Anything that isn't a page number becomes page 1: "abc", 0 and -3 give 1, and 2.7 gives 2.
    const page = Math.max(1, Math.floor(Number(index)) || 1)
    // Codes of places are in capitals and are compared exactly, so "de" has to become "DE" first.
    const find = () => searchGoods(call.user.id, goods, String(gl ?? '').toUpperCase(), page, !!filterWeb)
    return data(searchRow(await runSearch(call, 'chanpinming', find, 'goodsSearch')))
  },
  'CustomerDevelop/getProductNameSearchDetail': (call) => data(searchRow(ownRecord(call, productSearches, call.id))),

  'CustomerDevelop/getProductNameSearchList'({ user, args }) {
    const found = productSearches
      .by('user_id', user.id)
      .filter(({ keyword }) => holds(args.keyword, readParams(keyword).q))
    const { list, total } = pageOf(found.toReversed(), args)
    return data({ list: list.map(searchRow), total })
  },
  'CustomerDevelop/delProductNameSearchRecord'(call) {
    productSearches.remove(ownRecord(call, productSearches, call.id).id)
    return done()
  },

  'CustomerDevelop/set2rival'(call) {
    const { domain } = call.args.data ?? {}
    // The site has to be among the results of the stored search, and its stored copy is what gets
    // saved, not the data in the request.
    const site =
      ownRecord(call, productSearches, call.id).sites.find((result) => result.domain === domain) ?? refuse('参数错误')
    const user_id = call.user.id
    // Marking a site twice keeps one entry and still succeeds.
    const listed = rivals.by('user_id', user_id).some((rival) => rival.domain === domain)
    if (!listed) rivals.add({ user_id, domain, rival: JSON.stringify(site), createTime: now() })
    return done()
  },
  'CustomerDevelop/getRivalList': ({ user }) => data(rivals.by('user_id', user.id).toReversed()),
  'CustomerDevelop/delRival'(call) {
    rivals.remove(ownRecord(call, rivals, call.id).id)
    return done()
  },
})
