// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { openScreen, press, rowOf, see, useOwnService } from '@build/openScreen'
import FairBuyers from './FairBuyers.vue'
import MarketInquiries from './MarketInquiries.vue'
import WebsiteMessages from './WebsiteMessages.vue'

useOwnService()

/**
 * The whole article, so that a button is pressed in this message and not in another with the same
 * label.
 */
const messageOf = (text: string) =>
  [...document.querySelectorAll('article')].find((article) => article.textContent!.includes(text))!

// The spam button carries the state as its label, so pressing it under its new name takes the mark
// back.
test('a message is marked as spam and back, is only allotted once a salesperson is chosen, and becomes a customer', async () => {
  const page = await openScreen(WebsiteMessages, { as: 'manager' })
  await press('标记为垃圾', messageOf('Casa Brisa'))
  expect(messageOf('Casa Brisa').textContent).toContain('已标记为垃圾')
  await press('已标记为垃圾', messageOf('Casa Brisa'))
  await press('确定', messageOf('Casa Brisa'))
  await see('请选择销售')
  await press('客户建档', messageOf('Casa Brisa'))
  await see('来源网站留言')
  // Opening the customer dialog leaves the list of messages as it was.
  expect(page.findAll('article')).toHaveLength(5)
})

test('a salesperson sees his own messages and those not yet allotted', async () => {
  const page = await openScreen(WebsiteMessages, { as: 'sales' })
  expect(page.text()).toContain('Alderfield Garden Centres')
  expect(page.text()).not.toContain('Ruth Alder')
  expect(page.text()).not.toContain('分配状态')
})

test("an inquiry leads to its customer or to a new one; unreadable data of the buyer aren't shown", async () => {
  const page = await openScreen(MarketInquiries, { as: 'sales' })
  expect(rowOf('Harbour & Pine Trading Ltd').textContent).not.toContain('客户建档')
  // The raw text of a buyer whose data can't be parsed would show up with this key.
  expect(page.text()).not.toContain('companyName=')
  // The pager's text tells when the other marketplace's list has arrived; without waiting for it,
  // the next press could hit a row of the old list.
  const total = page.find('.list-pager').text()
  await page.find('input[value=环球资源]').setValue()
  await vi.waitFor(() => expect(page.find('.list-pager').text()).not.toBe(total))
  await press('客户建档')
  await see('新增客户')
})

test('a buyer is saved as a lead once', async () => {
  await openScreen(FairBuyers, { as: 'sales' })
  // Cuts the start of the mail address out of the first matching row, "purchasing@" up to
  // ".example", to find the same row again after it has changed.
  const name = 'purchasing@' + rowOf('美国').textContent!.split('purchasing@')[1].split('.example')[0]
  await press('存为陌生客户', rowOf(name))
  await see('添加成功')
  expect(rowOf(name).textContent).toContain('已存为陌生客户')
  await press('存为客户', rowOf(name))
  await see('保存至新客户')
  // The dialog is only open, nothing is saved yet, so the row mustn't be marked as a customer.
  expect(rowOf(name).textContent).not.toContain('已存联系客户')
})
