/*
 * Checks which tab a message opens, by its `sourceType` and, for offers, by the words of its
 * title.
 */
import { expect, test } from 'vitest'
import { noticeTarget } from './noticeTarget'

test.each([
  [{ sourceType: 8, title: '报价QT1等待您审核' }, '报价订单审核', { type: 1 }],
  [{ sourceType: 22, title: '采购单' }, '采购审核', undefined],
  [{ sourceType: 29, title: '询价XJ1已有报价', keyword: 'XJ1' }, '内部询价列表', { inquiryCode: 'XJ1' }],
  [{ sourceType: 17, title: '付款申请' }, '付款申请详情', { cmd: 'getdetail', id: 7 }],
  [{ sourceType: 20, title: 'PI已转为订单' }, '订单详情', { id: 7, type: 3 }],
  [{ sourceType: 5, title: 'Sales Order SO1 has been approved' }, '订单详情', { id: 7, type: 3 }],
  [{ sourceType: 5, title: 'Quotation QT1 has been approved' }, '报价详情', { id: 7, type: 1 }],
  [{ sourceType: 45, title: '延时邮件Price list发送失败' }, '延时邮件', undefined],
  [{ sourceType: 48, title: '有新的网站留言分配给您' }, '网站留言', undefined],
  [{ sourceType: 2, title: '有新的收款' }, '详情', { id: 7 }],
])('%o opens %s', (message, name, query) => {
  // Rows without a query leave it unchecked, and `toMatchObject` ignores what a row doesn't name,
  // such as the route.
  expect(noticeTarget({ sourceid: 7, ...message })).toMatchObject({ name, ...(query && { query }) })
})

// The title contains 订单, which would name an order, but without a known kind the title isn't
// looked at.
test('a message of an unknown kind opens nothing', () => {
  expect(noticeTarget({ sourceType: 44, title: '订单', sourceid: 7 })).toBeUndefined()
})
