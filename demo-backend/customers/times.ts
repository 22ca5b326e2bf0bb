import dayjs from 'dayjs'
import { cents } from '../flow/amounts'
import { isDeal } from '../flow/books'
import { factsOfShipments, sumBy } from '../flow/facts'
import { offers } from '../flow/records'
import { lastChat } from '../messaging/records'
import { manualShipments, summaries } from './records'

/** The time of the last mail, call, visit or chat with a customer. Entries that the system has written don't count. */
export function lastContact(companyId: number) {
  const chat = lastChat(companyId)
  return summaries
    .by('companyid', companyId)
    .reduce(
      (last, { type, email_date }) => (type !== 4 && email_date > last ? email_date : last),
      chat ? dayjs.unix(chat.laststamp).format('YYYY-MM-DD HH:mm:ss') : '',
    )
}

export const firstDeal = (companyId: number) =>
  offers
    .by('company_id', companyId)
    .filter(isDeal)
    .map(({ gmt_create }) => gmt_create)
    .sort()
    .at(0) ?? ''

export const yearAgo = () => dayjs().subtract(1, 'year').format('YYYY-MM-DD')

/** Customer id → amount shipped in the last twelve months, in the base currency. */
export function shippedLastYear(): Map<number, number> {
  const since = yearAgo()
  const sums = sumBy(
    factsOfShipments().filter(({ date }) => date >= since),
    'company_id',
  )
  for (const { company_id, createTime, money } of manualShipments.rows) {
    if (createTime >= since) sums.set(company_id, (sums.get(company_id) ?? 0) + money)
  }
  return new Map([...sums].map(([id, sum]) => [id, cents(sum)]))
}
