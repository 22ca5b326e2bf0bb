// @vitest-environment happy-dom
import { fill, openScreen, press, see, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { getInquiry, getInquiryLines, saveInquiry } from './inquiries.api'
import ReplyDialog from './ReplyDialog.vue'

useOwnService()

test('a quantity that was changed meanwhile is shown to the buyer before the price is stored', async () => {
  await openScreen({ render: () => null }, { as: 'buyer' })
  const query = { index: 1, size: 99, keyword: '', inquiryCode: '', reply: '', anUserid: '', type: '3' } as const
  // Each call asks the service again, so a line drops out of the result once it is answered: type
  // 3 holds only unanswered ones.
  const waiting = async () => (await getInquiryLines(query)).data!.list
  const [line] = await waiting()
  // The dialog gets a copy of the line, so the quantity saved below doesn't reach it and it still
  // holds the old one.
  await openScreen(ReplyDialog, { as: 'buyer', props: { line: reactive({ ...line }), overrides: false } })
  const { inquiry, productlist } = (await getInquiry(line.inquiryid)).data!
  const changed = productlist.map((stored) => (stored.id === line.id ? { ...stored, count: 10_000 } : stored))
  await saveInquiry(inquiry, changed, [])

  await fill('采购价', '3.7')
  await fill('交货期', '30')
  await press('提交')
  await see('10000')
  // The first 提交 has only shown the new quantity: the line still waits, so no price is stored
  // until OK and a second 提交.
  expect((await waiting()).map(({ id }) => id)).toContain(line.id)
  await press('OK')
  await press('提交')
  expect((await waiting()).map(({ id }) => id)).not.toContain(line.id)
})
