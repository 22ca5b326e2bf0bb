// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import ElementPlus from 'element-plus'
import { expect, test, vi } from 'vitest'
import { emitBusEvent } from '@/foundation'
import { getFollowedProducts, getProducts } from '../products.api'
import type { ProductRow } from '../products.types'
import ProductPicker from './ProductPicker.vue'

/**
 * The total is 20 for each listed row, so two rows give 40. At the picker's page size of 15 that
 * makes three pages, which is why the test can press page "2".
 */
const found = (...list: ProductRow[]) => ({
  kind: 'data' as const,
  ok: true as const,
  data: { list, total: list.length * 20 },
})
const row = (id: number) => ({ id, cname: `P${id}`, stockCount: 0 }) as ProductRow
vi.mock('../products.api', () => ({ getProducts: vi.fn(), getFollowedProducts: vi.fn(), getProductGroups: vi.fn() }))

test('a reopened picker keeps its search, finds a product that was added, and is reset for another customer', async () => {
  vi.mocked(getProducts).mockImplementation(async () => found(row(1), row(2)))
  // Only customer 7 follows a product, so the line about followed products has to depend on the
  // query's customer.
  vi.mocked(getFollowedProducts).mockImplementation(async ({ company_id }) =>
    company_id === 7 ? found(row(2)) : found(),
  )
  const picker = mount(ProductPicker, {
    props: { modelValue: true, query: { company_id: 7 } },
    global: { plugins: [ElementPlus] },
  })
  await flushPromises()
  const text = () => document.body.textContent
  // Takes the first element whose whole trimmed text matches, so "2" can't hit a longer label. A
  // missing one throws at the click.
  const press = async (name: string) => {
    const buttons = [...document.querySelectorAll<HTMLElement>('button, label, li')]
    buttons.find((button) => button.textContent!.trim() === name)!.click()
    await flushPromises()
  }
  const reopen = async (query: object) => {
    await picker.setProps({ modelValue: false })
    await picker.setProps({ modelValue: true, query })
    await flushPromises()
  }
  const last = () => vi.mocked(getProducts).mock.lastCall![0]

  expect(text()).toContain('客户关注：1个产品')
  // The customer's id isn't among these conditions: it goes only to the call for followed
  // products.
  expect(last()).toEqual({ index: 1, size: 15, total: 0 })
  await press('选中')
  await press('2')
  expect([last().index, text()]).toEqual([2, expect.stringContaining('客户关注：1个产品')])
  expect(picker.emitted('pick')).toEqual([[row(1)]])

  await reopen({ company_id: 7 })
  // Two calls are the first page and page 2. Reopening for the same customer adds none to either
  // list.
  expect([vi.mocked(getProducts).mock.calls.length, vi.mocked(getFollowedProducts).mock.calls.length]).toEqual([2, 1])
  // The event alone isn't checked for a new call; the reopening after it makes the third one, back
  // on page 1.
  emitBusEvent('productAdded', row(3))
  await reopen({ company_id: 7 })
  expect([vi.mocked(getProducts).mock.calls.length, last().index]).toEqual([3, 1])
  await reopen({ company_id: 8 })
  expect([last().index, text()]).toEqual([1, expect.not.stringContaining('客户关注：')])
})
