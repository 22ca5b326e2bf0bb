/*
 * Adds three orders with fixed dates for one customer, hands each to playOrder with its loading
 * date and its age in days, and stores a sales target of 20,000 for each month of 2024.
 */
import dayjs from 'dayjs'
import { companies } from '../customers/records'
import { countryByCode } from '../countries'
import { saleTargets } from '../flow/records'
import { addOrder } from './documents'
import { playOrder } from './flow'

/** Two shipments to Germany in February 2024 and one on 1 March, the only ones at that time. */
export function seedPastShipments() {
  const germany = countryByCode('DE').id
  // The oldest matching company comes first; one without gmt_create sorts as an empty string,
  // ahead of all dates.
  const [buyer] = companies
    .filter(({ user_id, country_id, isOpen }) => user_id === 3 && country_id === germany && !isOpen)
    .sort((one, other) => (one.gmt_create ?? '').localeCompare(other.gmt_create ?? ''))
  for (const [loaded, amount, price] of [
    ['2024-02-10', 320, 31.25],
    ['2024-02-29', 70, 33.5],
    ['2024-03-01', 16, 31.25],
  ] as const) {
    // 2024-03-01 less 31 days is 2024-01-30, since that February has 29 days.
    const created = dayjs(loaded).subtract(31, 'day')
    const order = addOrder(
      loaded,
      {
        company_id: buyer.id,
        gmt_create: created.format('YYYY-MM-DD 10:20:00'),
        delivery: 30,
        currencyEname: 'CNY',
        exchange_rate: 1,
      },
      [{ product_id: 5, amount, price }],
    )
    playOrder(order, loaded, dayjs().diff(created, 'day'))
  }
  const months = Array.from({ length: 12 }, () => 20000)
  saleTargets.add({ user_id: 0, department_id: 3, age: 2024, months })
}
