// @vitest-environment happy-dom
import { choose, openScreen, settled } from '@build/openScreen'
import { expect, test } from 'vitest'
import { AppChart } from '@/foundation/kit'
import { getShipmentMonths } from '../shipments/shipments.api'
import PaymentMonths from './PaymentMonths.vue'
import { getDepartmentUsers, getForecast, getPaymentMonths } from './payments.api'

/**
 * The year comes from the clock, so `year - 1` is a year whose twelve months are all over, while
 * the forecast test needs the current one.
 */
const year = new Date().getFullYear()
/**
 * Rounds once, after adding up, so fractions of single months are not lost one by one. An empty
 * list gives 0, on which the "其他" check without users relies.
 */
const total = (amounts: number[]) => Math.round(amounts.reduce((sum, money) => sum + money, 0))

test('a department includes those below it, and without a payment state all requests count', async () => {
  const page = await openScreen(PaymentMonths, { as: 'finance' })
  await choose('年份', `${year - 1}`)
  // Reads the chart's option anew at each call, so a figure has to be kept in a variable before
  // the next choice replaces it.
  const shown = () => total((page.findComponent(AppChart).props('option')!.series as { data: number[] }).data)
  const all = shown()
  expect(all).toBeGreaterThan(0)
  await choose('付款', '已付款')
  const paid = shown()
  await choose('付款', '未付款')
  // The monthly figures are rounded.
  expect(paid + shown()).toBeCloseTo(all, -1)
  // This click does not go through `choose`, so the test itself has to wait before it reads the
  // chart.
  await page.get('.el-select__clear').trigger('click')
  await settled()
  expect(shown()).toBe(all)

  // Only the first level of departments is added up. Their sum can reach the total only if each
  // figure includes the departments further below.
  const { deplist } = (await getDepartmentUsers()).data!
  const parts = []
  for (const { name } of deplist) {
    await choose('部门', name)
    parts.push(shown())
  }
  // With -1 digits, `toBeCloseTo` accepts a difference of less than 5, which leaves room for the
  // rounding of each part.
  expect(total(parts)).toBeCloseTo(all, -1)
})

test('freight counts for its order and its shipment; a request without a document is another expense', async () => {
  await openScreen(PaymentMonths, { as: 'finance' })
  const spent = async (source: string, userids = '5,6') => {
    const { data = [] } = await getPaymentMonths({ userids, source, year: year - 1, payState: '' })
    return total(data.map(({ money }) => money))
  }
  expect(await spent('订单')).toBeGreaterThan(0)
  expect(await spent('出运')).toBe(await spent('订单'))
  expect([await spent('其他'), await spent('其他', '')]).toEqual([12000, 0])
})

test('the forecast and the shipment report show the same receipts', async () => {
  await openScreen(PaymentMonths, { as: 'finance' })
  // The forecast begins with last month, so its second entry is this month. `getMonth()` counts
  // from 0 and thus fits a list that begins with January.
  const [, { yishou }] = (await getForecast()).data!
  const months = (await getShipmentMonths(year, 'departent')).data!
  expect(yishou).toBe(months[new Date().getMonth()].reveiveMoney)
})
