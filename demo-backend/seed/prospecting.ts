import dayjs from 'dayjs'
import type { Candidate } from '../../src/prospecting/prospecting.types'
import { companies, leads } from '../customers/records'
import { domainOf } from '../customers/save'
import { mine, minings } from '../prospecting/mining'
import { nameSearches, searchName } from '../prospecting/names'
import { tasks } from '../prospecting/queue'
import { uses, type Way } from '../prospecting/searches'
import { siteAt, sites } from '../prospecting/sites'
import { below, restartRandom } from '../random'
import { seedCompanyDatabase } from './companyDatabase'

const [manager, sales, sales2] = [2, 3, 4]
const secondsAgo = (days: number) => dayjs().subtract(days, 'day').subtract(40, 'minute').unix()

/** Sites that are worth a look: one with many people, one that names nobody. */
function addSites() {
  sites.add({ domain: 'nordlicht-tools.example', name: 'Nordlicht Tools', country: 'DE', people: 10 })
  sites.add({ domain: 'quiet-harbour.example', name: 'Quiet Harbour', country: 'GB', people: 0 })
  sites.add({ domain: 'smith-co.example', name: 'Smith & Co', country: 'US', people: 6 })
}

/** Each ownership (the customs data add the first customer as a lead), and companies that nobody knows. */
function addMinings() {
  const customerOf = (user: number) => companies.find(({ user_id, isOpen }) => user_id === user && !isOpen)!.url!
  const addresses = [
    customerOf(sales),
    customerOf(sales2),
    companies.find(({ isOpen }) => isOpen === 1)!.url!,
    leads.find(({ user_id }) => user_id === sales)!.web!,
    ...['quiet-harbour.example', 'copperfield-lighting.example', 'terra-verde-giardini.example'],
    ...['oslo-friluft.example', 'baltic-toolhouse.example', 'maple-yard-supply.example', 'puerto-jardin.example'],
  ]
  addresses.forEach((address, index) => {
    minings.save({ id: mine(sales, domainOf(address)).id, createTime: secondsAgo(1 + index * 3) })
  })
  minings.save({ id: mine(sales2, 'granite-bay-home.example').id, createTime: secondsAgo(5) })
}

function addNameSearches() {
  const names = [
    ['Maple Yard Supply', 'CA'],
    ['Copperfield Lighting', 'GB'],
    ['Puerto Jardin', 'ES'],
    ['Smith & Co', 'US'],
    ['Terrassenwelt Brandt', 'DE'],
    ['Quiet Harbour', ''],
    ['Baltic Toolhouse', 'LT'],
  ]
  names.forEach(([name, country], index) => {
    const { id, filterdata } = searchName(sales, name, country)
    const [found]: Candidate[] = JSON.parse(filterdata).items
    const digest = index % 3 === 1 ? '' : JSON.stringify(found)
    nameSearches.save({ id, digest, createTime: secondsAgo((names.length - index) * 4) })
  })
}

function addTasks() {
  const past = [
    ['陌生客户挖掘', { web: 'https://www.amberwick.example' }, 1, ''],
    ['联系客户邮箱验证', { name: companies.rows[0].name, id: companies.rows[0].id }, 1, ''],
    ['陌生客户邮箱验证', { ids: '4,5,6' }, 1, ''],
    ['批量域名挖掘客户', { domain: 'quiet-harbour.example' }, 2, '没有找到联系人'],
    ['联系客户挖掘', { name: companies.rows[2].name }, 1, ''],
  ] as const
  past.forEach(([type, info, status, remark], index) => {
    const createTime = secondsAgo(20 - index * 3)
    tasks.add({ user_id: sales, type, info: JSON.stringify(info), status, remark, createTime })
  })
}

/** Two years of searches. */
function addUses() {
  const ways: [Way, number][] = [
    ['chanpinming', 25],
    ['hangye', 12],
    ['gongsiming', 30],
    ['yuming', 18],
  ]
  for (const user_id of [manager, sales, sales2]) {
    restartRandom(`prospecting by ${user_id}`)
    for (let ago = 24; ago >= 0; ago--) {
      const month = dayjs().subtract(ago, 'month').format('YYYY-MM')
      for (const [way, most] of ways) uses.add({ user_id, month, way, count: below(most) })
    }
  }
}

export function seedProspecting() {
  addSites()
  siteAt('trade-register.example', 'Trade Register')
  addMinings()
  addNameSearches()
  addTasks()
  addUses()
  seedCompanyDatabase()
}
