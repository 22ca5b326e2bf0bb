// @vitest-environment happy-dom
import { openScreen, press, see } from '@build/openScreen'
import { expect, test } from 'vitest'
import { h } from 'vue'
import type { ContactPageRow } from '../mail.types'
import ContactChooser from './ContactChooser.vue'

test('whoever is ticked stays so over pages and searches, until he is added', async () => {
  let added: ContactPageRow[] = []
  const add = (rows: ContactPageRow[]) => void (added = rows)
  const adder = ({ act }: { act: (use: typeof add) => unknown }) => h('button', { onClick: () => act(add) }, 'add')
  const page = await openScreen(() => h(ContactChooser, null, { default: adder }))
  const tickAll = () => page.get('[aria-label=全选]').setValue(true)
  const search = async (word: string) => {
    await page.get('[aria-label=联系人]').setValue(word)
    await press('搜索')
  }
  await press('搜索')
  await tickAll()
  await press('2')
  await tickAll()
  // The rows of the second page, which may be fewer than 100; the sums below hold only if the
  // first page was full with 100.
  const names = page.findAll('tbody tr').length
  await search('nobody at all')
  // Rows of the search before would pass for its results.
  expect(page.findAll('tbody tr')).toHaveLength(0)
  await search('a')
  // This search brings other rows into the table, yet the count must still be that of the two
  // ticked pages.
  await see(`已选择${100 + names}个联系人`)
  await press('add')
  // Distinct ids are counted, so a contact handed over twice can't stand in for a lost one.
  expect(new Set(added.map(({ id }) => id)).size).toBe(100 + names)
  expect(page.text()).not.toContain('已选择')
})
