/*
 * Fills the search history of three users, and adds one search for a fourth and monthly counts for
 * all four. The helpers call mine, searchName and searchGoods to get a row and then save it again
 * with an earlier createTime, which spreads the searches over the past weeks. The websites of
 * strangers are registered before that. Companies and leads must be stored already, as addresses
 * and names are taken from them. The seeds of three other modules run at the end.
 */
import dayjs from 'dayjs'
import type { Candidate } from '../../src/prospecting/prospecting.types'
import { companies, leads } from '../customers/records'
import { domainOf } from '../customers/companyMatch'
import { mine, minings } from '../prospecting/mining'
import { nameSearches, searchName } from '../prospecting/names'
import { productSearches, searchGoods } from '../prospecting/products'
import { tasks } from '../prospecting/queue'
import { uses, type Way } from '../prospecting/searches'
import { siteAt, sites } from '../prospecting/sites'
import { randomBelow, restartRandom } from '../random'
import { seedCompanyDatabase } from './companyDatabase'
import { seedIncoming } from './incoming'
import { seedMapSearches } from './mapSearches'

const [admin, manager, sales, sales2] = [1, 2, 3, 4]
/**
 * Unix time in seconds, 40 minutes earlier than the given number of days ago.
 */
const secondsAgo = (days: number) => dayjs().subtract(days, 'day').subtract(40, 'minute').unix()

/** Companies that aren't customers or leads, with the number of people on their website. */
const strangers: [domain: string, name: string, country: string, people: number][] = [
  ['nordlicht-tools.example', 'Nordlicht Tools', 'DE', 10],
  ['quiet-harbour.example', 'Quiet Harbour', 'GB', 0],
  ['copperfield-lighting.example', 'Copperfield Lighting', 'GB', 8],
  ['terra-verde-giardini.example', 'Terra Verde Giardini', 'IT', 4],
  ['oslo-friluft.example', 'Oslo Friluft', 'NO', 14],
  ['baltic-toolhouse.example', 'Baltic Toolhouse', 'FI', 11],
  ['maple-yard-supply.example', 'Maple Yard Supply', 'CA', 6],
  ['puerto-jardin.example', 'Puerto Jardín', 'ES', 5],
]
function addSites() {
  for (const [domain, name, country, people] of strangers) sites.add({ domain, name, country, people })
}

/**
 * Searched websites: of the user's own customer, of a colleague's, of one in the public pool, of a lead, and of
 * strangers.
 */
function addMinings(user: number) {
  // The first customer of the user outside the public pool. It must exist and have a url; the pool
  // company and the lead below must have an address too.
  const customerOf = (user: number) => companies.find(({ user_id, isOpen }) => user_id === user && !isOpen)!.url!
  // Four known addresses and seven strangers. Nordlicht Tools is sliced off, so its site is stored
  // but not searched here.
  const addresses = [
    customerOf(user),
    customerOf(sales2),
    companies.find(({ isOpen }) => isOpen === 1)!.url!,
    leads.find(({ user_id }) => user_id === sales)!.web!,
    ...strangers.slice(1).map(([domain]) => domain),
  ]
  // Eleven searches, three days apart: the first is one day old, the last 31.
  addresses.forEach((address, index) => {
    minings.save({ id: mine(user, domainOf(address)).id, createTime: secondsAgo(1 + index * 3) })
  })
}

function addNameSearches(user: number) {
  const names = [
    ['Maple Yard Supply', 'CA'],
    ['Copperfield Lighting', 'GB'],
    ['Puerto Jardin', 'ES'],
    ['Smith & Co', 'US'],
    ['Terrassenwelt Brandt', 'DE'],
    ['Quiet Harbour', ''],
    ['Baltic Toolhouse', 'FI'],
  ]
  // Later names are newer: the first search is 28 days old, the last 4.
  names.forEach(([name, country], index) => {
    const { id, filterdata } = searchName(user, name, country)
    const [found]: Candidate[] = JSON.parse(filterdata).items
    // The second and fifth search keep an empty digest, the others the first candidate found.
    const digest = index % 3 === 1 ? '' : JSON.stringify(found)
    nameSearches.save({ id, digest, createTime: secondsAgo((names.length - index) * 4) })
  })
}

function addTasks(user_id: number) {
  // Takes the first and third company, so at least three must be stored.
  const past = [
    ['陌生客户挖掘', { web: 'https://www.amberwick.example' }, 1, ''],
    ['联系客户邮箱验证', { name: companies.rows[0].name, id: companies.rows[0].id }, 1, ''],
    ['陌生客户邮箱验证', { ids: '4,5,6' }, 1, ''],
    ['批量域名挖掘客户', { domain: 'quiet-harbour.example' }, 2, '没有找到联系人'],
    ['联系客户挖掘', { name: companies.rows[2].name }, 1, ''],
  ] as const
  past.forEach(([type, info, status, remark], index) => {
    const createTime = secondsAgo(20 - index * 3)
    tasks.add({ user_id, type, info: JSON.stringify(info), status, remark, createTime })
  })
}

/** Searches for products. The first company found for "solar lantern" has eight contacts already. */
function addProductSearches(user: number) {
  const goods = [
    ['rattan basket', 'ES'],
    ['garden furniture', ''],
    ['parasol', 'FR'],
    ['solar lantern', 'DE'],
  ]
  goods.forEach(([name, country], index) => {
    const { id } = searchGoods(user, name, country, 1, index !== 1)
    productSearches.save({ id, createTime: secondsAgo((goods.length - index) * 5) })
  })
  // The solar lantern search is the newest row only because it stands last in the list above. A
  // search added after it would move the eight contacts to another company.
  const [{ domain }] = productSearches.rows.at(-1)!.sites
  sites.save({ id: siteAt(domain).id, people: 8 })
  minings.save({ id: mine(user, domain).id, createTime: secondsAgo(4) })
}

/** The numbers of searches in two years. */
function addUses() {
  const ways: [Way, number][] = [
    ['chanpinming', 25],
    ['hangye', 12],
    ['gongsiming', 30],
    ['yuming', 18],
  ]
  for (const user_id of [admin, manager, sales, sales2]) {
    // A key for each user keeps the counts of one independent of how many numbers were drawn for
    // another.
    restartRandom(`prospecting by ${user_id}`)
    // From 24 months ago to the current one, so 25 months. When a month is too short, dayjs takes
    // its last day, so none is skipped on the 31st.
    for (let ago = 24; ago >= 0; ago--) {
      const month = dayjs().subtract(ago, 'month').format('YYYY-MM')
      for (const [way, most] of ways) uses.add({ user_id, month, way, count: randomBelow(most) })
    }
  }
}

export function seedProspecting() {
  addSites()
  for (const user of [sales, admin, manager]) {
    addMinings(user)
    addNameSearches(user)
    addProductSearches(user)
    addTasks(user)
  }
  minings.save({ id: mine(sales2, 'granite-bay-home.example').id, createTime: secondsAgo(5) })
  addUses()
  seedCompanyDatabase()
  seedIncoming()
  seedMapSearches()
}
