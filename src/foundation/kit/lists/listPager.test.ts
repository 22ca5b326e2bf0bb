// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import ListPager from './ListPager.vue'

test.each([
  [8, 4, '1 2 3 4 5 6 7 8', []],
  [9, 9, '1 2 3 4 5 6 7 8 9', []],
  [10, 1, '1 2 3 4 5 6 7 … 10', [9]],
  [11, 5, '1 2 3 4 5 6 7 … 11', [10]],
  [11, 6, '1 … 4 5 6 7 8 … 11', [2, 10]],
  [11, 7, '1 … 5 6 7 8 9 10 11', [2]],
  [1000, 500, '1 … 498 499 500 501 502 … 1000', [495, 505]],
])('of %i pages, the %ith has the buttons %s, and "…" leads to %j', async (pages, index, buttons, further) => {
  const load = vi.fn()
  // One record short of full pages, so the page count has to be rounded up: 10 pages come from 199
  // records, and 199 / 20 is 9.95.
  const list = { query: { index, size: 20, total: pages * 20 - 1 }, busy: false, load, search: vi.fn() }
  const pager = mount(ListPager, { props: { list } })
  const all = pager.findAll('nav button').slice(1, -1)
  expect(all.map((button) => button.text()).join(' ')).toBe(buttons)
  // `load` is a mock that leaves the index alone, so both gaps are measured from the same page:
  // from 500 they lead to 495 and 505.
  for (const button of all) if (button.text() === '…') await button.trigger('click')
  expect(load.mock.calls.flat()).toEqual(further)
})
