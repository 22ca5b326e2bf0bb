/*
 * Seeds the customs data of the demo: trades, product tags, a blacklist entry, subscriptions and a
 * log of searches. The exported function runs the steps in sequence, with the trades before the
 * searches, because the latest searches go through the registered actions and meet whatever
 * records exist by then. Older log rows are made up directly, with random values that restart for
 * each user. Records belong to users by fixed ids, so users and companies have to be seeded
 * beforehand.
 */
import dayjs from 'dayjs'
import type { SearchKind } from '../../src/customs/customs.types'
import { findAction, type Call } from '../actions'
import { companies, leads } from '../customers/records'
import { searches } from '../customs/log'
import { blacklist, productTags } from '../customs/records'
import { subscriptionRuns, subscriptions } from '../customs/subscriptions'
import { randomBelow, randomItem, restartRandom, timeOfDay } from '../random'
import { dateAgo, daysAgo } from '../time'
import { users } from './organisation'
import { addBambooTrades, addCustomerTrades, addStrangersTrades, addTrade, cargo } from './tradeRecords'

const [admin, manager, sales, sales2, buyer] = [1, 2, 3, 4, 6]

/** Leads that are found in customs records, and one that has become a customer. */
function addLeadTrades() {
  // The lead copies this company's name, which makes it the one that became a customer. Sales must
  // own at least one company, or the next step throws.
  const customer = companies.find(({ user_id }) => user_id === sales)!
  leads.add({
    company_name: customer.name,
    country: '英国',
    engine: '海关数据',
    user_id: sales,
    gmt_create: daysAgo(700),
  })
  restartRandom('trades of leads')
  // Two names at three ages give six trades, each with a random pick from the first eight cargo
  // entries.
  for (const name of ['AMBERWICK STORES LTD', 'CASA MIRADOR LTD'])
    for (const days of [12, 70, 144])
      addTrade(days, [name, '英国'], ['ANJI CUIZHU CRAFTS CO LTD', '中国'], randomItem(cargo.slice(0, 8)))
}

function addTags() {
  const none = { excludeHS: '', excludeGoods: '', excludePurchase: '', excludeProvider: '' }
  const lamps = { tagName: '户外灯具', description: 'lantern,string lights', hscode: '940541,940542' }
  const chairs = { tagName: '吊椅（德国）', description: 'hanging chair', hscode: '' }
  productTags.add({
    ...lamps,
    ...none,
    dest: '',
    original: '',
    exclude: false,
    user_id: sales,
    createTime: daysAgo(40),
  })
  // `excludeProvider` stands after the spread of `none`, so it replaces the empty value from
  // there.
  productTags.add({
    ...chairs,
    ...none,
    dest: 'Germany',
    original: '',
    exclude: true,
    user_id: sales,
    createTime: daysAgo(9),
    excludeProvider: 'WOLANDE',
  })
  blacklist.add({ user_id: sales, content: 'RIVER BEND PATIO LLC', createTime: daysAgo(20), remark: '' })
}

function addSubscriptions() {
  for (const [user_id, companyName, originalName] of [
    [sales, 'AMBERWICK STORES LTD', ''],
    [sales2, 'CASA MIRADOR LTD', ''],
    [admin, 'CASA MIRADOR LTD', ''],
  ] as const) {
    const times = { subscribleTime: daysAgo(34), refreshTime: daysAgo(4) }
    subscriptions.add({ user_id, companyName, originalName, ...times })
    subscriptionRuns.add({ user_id, companyName, requestStartTime: dateAgo(120), requestEmdTime: dateAgo(4) })
  }
}

const kinds: Record<string, SearchKind> = {
  getPurchase: 'PURCHASE',
  searchData: 'DATA_DETAIL',
  getCountryAnalysis: 'COUNTRY_ANALYSIS',
  getMarketTrend: 'MARKET_TREND',
  getProvider: 'PROVIDER',
  getPurchaseList: 'PURCHASE_LIST',
  getProviderList: 'PROVIDER_LIST',
  getTradeDetail: 'CUSTOMS_DETAIL',
}

/** The searches of a year; the last ones have results. */
function addSearches() {
  const older = [admin, manager, sales, sales2].flatMap((user_id) => {
    // Restarting under a label per user keeps one user's rows independent of how many random
    // values were drawn before.
    restartRandom(`customs searches of ${user_id}`)
    return Array.from({ length: 150 }, () => ({
      user_id,
      searchDate: daysAgo(2 + randomBelow(363), timeOfDay()),
      apiName: randomItem(Object.values(kinds)),
      searchResultCode: 200,
      count: 1 + randomBelow(20),
    }))
  })
  // Sorting the 600 rows by date first lets ids rise with time across the four users. Comparing as
  // text works because the dates run from year to second.
  for (const search of older.sort((one, other) => one.searchDate.localeCompare(other.searchDate))) searches.add(search)

  const args = { GOODS_DESC: 'bamboo', date: `${dateAgo(365)},${dateAgo(0)}`, pageNo: 1, pageSize: 20, id: 1 }
  Object.keys(kinds).forEach((name, index) => {
    // Indexes 0, 3 and 6 go to the manager, the other five to sales.
    const call = { args, id: 1, user: users.get(index % 3 ? sales : manager)!, language: 'zh' } as Partial<Call>
    // The result isn't awaited. The action has to log its search before `run` returns, since the
    // row is then found as `searches.next - 1` and moved to yesterday, one minute per index from
    // 14:05.
    void findAction(`api/LocalCustoms/${name}`)!.run(call as Call)
    const searchDate = dayjs(daysAgo(1, '14:05')).add(index, 'minute').format('YYYY-MM-DD HH:mm:ss')
    searches.save({ id: searches.next - 1, searchDate })
  })
  const failed = { apiName: 'DATA_DETAIL', searchResultCode: 500, count: 0 } as const
  searches.add({ ...failed, user_id: sales, searchDate: daysAgo(1, '14:20') })
}

export function seedCustoms() {
  companies.rows.forEach((company, index) => index % 3 === 0 && addCustomerTrades(company))
  addStrangersTrades()
  addBambooTrades()
  addLeadTrades()
  addTags()
  addSubscriptions()
  addSearches()
  // The buyer may not use customs data.
  users.save({ id: buyer, customsAuth: 0 })
}
