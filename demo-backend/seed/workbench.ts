import dayjs from 'dayjs'
import { companies, summaries } from '../customers/records'
import { sumOf } from '../flow/amounts'
import { factsOfReceipts, factsOfShipments } from '../flow/facts'
import { isInForce } from '../flow/books'
import { offers, products, saleTargets } from '../flow/records'
import { rateOf } from '../flow/terms'
import { daysAgo, thisYear } from '../time'
import { addOrder, after, linesOf } from './documents'
import { playOrder } from './flow'
import { seedMessages } from './messages'
import { seedSchedule } from './schedule'

const [administrator, manager, ahead, behind] = [1, 2, 3, 4]

export function seedWorkbench() {
  const resultsOf = readResults()
  const month = dayjs().format('YYYY-MM')
  for (const [user, least] of [
    [administrator, 180000],
    [ahead, 500000],
    [behind, 600000],
  ]) {
    addMonth(user, least - Math.min(...resultsOf(user, month)))
  }
  addYearBefore()
  addTargets()
  addFollowUps()
  seedSchedule()
  seedMessages()
}

/** Returns a function for a salesperson's results in a month ("yyyy-MM"): paid amount, and value of loaded goods. */
function readResults() {
  const books = [factsOfReceipts('offer_id'), factsOfShipments()]
  return (user: number, month: string) =>
    books.map((facts) => {
      const ownFacts = facts.filter(({ user_id, date }) => user_id === user && date.startsWith(month))
      return sumOf(ownFacts, ({ base }) => base)
    })
}

/**
 * Adds two large orders that were loaded and paid in the last days, so that there are results even on the first day of
 * a month or week. `missing`: the amount that the month still lacks.
 */
function addMonth(user: number, missing: number) {
  if (missing <= 0) return
  const product = products.get(user)!
  const earliest = daysAgo(420)
  const buyers = companies
    .filter(({ user_id, isOpen, gmt_create }) => user_id === user && !isOpen && gmt_create! < earliest)
    .slice(-2)
  buyers.forEach(({ id, companyCode }, index) => {
    const age = Math.min(dayjs().date() - 1, index ? 9 : (dayjs().day() + 6) % 7)
    const key = `large order of ${companyCode}`
    const amount = Math.ceil(missing / 2 / rateOf('USD') / product.price! / 100) * 100
    const gmt_create = daysAgo(46 + age, '10:20')
    const fields = { company_id: id, gmt_create, paymentCname: '付款交单', delivery: 45 }
    playOrder(addOrder(key, fields, [{ product_id: product.id, amount }]), key, 47 + age)
  })
}

/** Repeats all orders of the last year one year earlier, a little smaller, to have figures to compare with. */
function addYearBefore() {
  for (const order of offers.by('type', 3).filter((one) => isInForce(one) && one.gmt_create > daysAgo(365))) {
    const { company_id, paymentCname, delivery, currencyEname } = order
    const gmt_create = after(order.gmt_create, -365)
    if (gmt_create < companies.get(company_id)!.gmt_create!) continue
    if (offers.by('company_id', company_id).some((one) => one.gmt_create === gmt_create)) continue
    const key = `${order.offer_number} before`
    const lines = linesOf(order).map(({ product_id, amount, beishu, price }) => {
      return { product_id, amount: Math.ceil(amount * 0.8), beishu, price }
    })
    const fields = { company_id, gmt_create, paymentCname, delivery, currencyEname }
    playOrder(addOrder(key, fields, lines), key, dayjs().startOf('day').diff(gmt_create, 'day') + 1)
  }
}

/**
 * Targets in the base currency. This month, one team has reached its target and the other hasn't; earlier months vary.
 */
function addTargets() {
  const resultsOf = readResults()
  const current = dayjs().format('YYYY-MM')
  const rounded = (target: number) => Math.max(10, Math.floor(target / 10000)) * 10000
  const targets = [administrator, manager, ahead, behind].map((user) => {
    let last = 0
    return Array.from({ length: 24 }, (_, index) => {
      const month = dayjs()
        .startOf('year')
        .subtract(12 - index, 'month')
        .format('YYYY-MM')
      if (month > current) return last
      const [paid, loaded] = resultsOf(user, month)
      if (month < current) return (last = rounded(paid / [0.9, 1.04, 1.12, 0.96, 0.87][(index + user) % 5]))
      return (last = rounded(user === behind ? Math.max(paid, loaded) / 0.86 : Math.min(paid, loaded) / 1.06))
    })
  })
  const add = (owner: { user_id?: number; department_id?: number }, ...of: number[]) =>
    [0, 1].forEach((year) => {
      const months = Array.from({ length: 12 }, (_, month) => sumOf(of, (user) => targets[user - 1][year * 12 + month]))
      saleTargets.add({ user_id: 0, department_id: 0, ...owner, age: thisYear() - 1 + year, months })
    })
  for (const user of [administrator, manager, ahead, behind]) add({ user_id: user }, user)
  add({ department_id: 1 }, administrator, manager, ahead, behind)
  add({ department_id: 2 }, manager, ahead, behind)
  add({ department_id: 3 }, ahead)
  add({ department_id: 4 }, behind)
}

/** Follow-ups that were copied from mails, with HTML and a script. */
function addFollowUps() {
  const ownCustomers = companies.filter(({ user_id, isOpen }) => user_id === ahead && !isOpen).slice(-4)
  const texts = [
    'Please quote <b>1,200 solar lanterns</b>, FOB Ningbo, <span style="color: #c02c32">before Friday</span>.',
    'Artwork for the cartons is attached.<script>document.title = "!"</script> <i>Delivery by the end of next month?</i>',
  ]
  texts.forEach((content, index) => {
    const gmt_create = daysAgo(1, `1${6 + index}:25`)
    const fields = { companyid: ownCustomers[index].id, type: 1, user_id: ahead, contact_name: '', content } as const
    summaries.add({ ...fields, email_date: gmt_create, gmt_create, isOpen: 0, uniqueValue: '' })
  })
}
