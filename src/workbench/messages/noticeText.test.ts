// @vitest-environment happy-dom
import { openScreen } from '@build/openScreen'
import { expect, test } from 'vitest'
import { useRootStore } from '@/foundation'
import { NoticeText } from '@/foundation/kit'

// Both clicks lead to the same document, number 7, so the second must find the tab of the first.
test('two messages about a payment request open it in the same tab', async () => {
  const notice = { sourceType: 17, sourceid: 7, title: 'FK-7已付款', keyword: 'FK-7' }
  await openScreen(NoticeText, { as: 'finance', props: { notice } })
  const link = document.querySelector<HTMLElement>('.notice-text .link')!
  link.click()
  link.click()
  // Counting by `id` would reveal a second tab even if its name differed.
  expect(useRootStore().tabList.filter(({ query }) => query.id === 7)).toHaveLength(1)
})
