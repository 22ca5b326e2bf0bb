// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import ElementPlus from 'element-plus'
import { expect, test, vi } from 'vitest'
import { reactive, ref } from 'vue'
import { $mMessage } from '@/foundation'
import { getOffers } from '../sales.api'
import type { OfferQuery, OfferRow } from '../sales.types'
import OfferPicker from './OfferPicker.vue'

vi.mock('../sales.api', () => ({ getOffers: vi.fn() }))
// Vitest hoists these mocks above the imports. This one keeps the module's other exports and
// replaces only `useOptions`.
vi.mock('@/foundation/server/options', async (original) => ({
  ...(await original<object>()),
  useOptions: () => ref([]),
}))
vi.mock('@/foundation/util/toast', () => ({ $tmMessage: vi.fn(), $mMessage: vi.fn() }))

test('orders are searched again without the payer; rows stay while conditions are typed, and go when none match', async () => {
  const row = { id: 5, offer_number: 'SO5', total_money: 10 } as OfferRow
  const asked: (string | undefined)[] = []
  // Finds the row only without payer and keyword, and notes the payer of each search, so `asked`
  // shows how often and with what the picker has searched.
  vi.mocked(getOffers).mockImplementation(async ({ payName, keyword }) => {
    asked.push(payName)
    const list = payName || keyword ? [] : [row]
    return { kind: 'data', ok: true, data: { list, total: list.length } }
  })
  const query = reactive<OfferQuery>({ type: 3, payName: 'ACME' })
  const picker = mount(OfferPicker, {
    props: { modelValue: true, query, payerRetry: true },
    global: { plugins: [ElementPlus] },
  })
  await flushPromises()
  // 'ACME' finds nothing, so a second search follows with an empty payer, which the picker also
  // writes into the caller's `query`.
  expect([asked, query.payName]).toEqual([['ACME', ''], ''])
  const numbers = () => [...document.querySelectorAll('.record-picker tbody tr')].map((line) => line.textContent)
  expect(numbers()).toEqual([expect.stringContaining('SO5')])

  // Only the first search is repeated: a payer that the user types counts.
  query.payName = 'ACNE'
  await flushPromises()
  // Changing the condition alone starts no search: the old row stays until the form is submitted.
  expect(numbers()).toHaveLength(1)
  document.querySelector<HTMLFormElement>('.offer-filter')!.requestSubmit()
  await flushPromises()
  // No search without the payer follows this time, so 'ACNE' is still the last one asked and
  // remains in `query`.
  expect([asked.at(-1), query.payName]).toEqual(['ACNE', 'ACNE'])
  expect($mMessage).toHaveBeenCalledWith('暂无记录', 'warning')
  expect(numbers()).toEqual([])

  // `query` still holds 'ACNE', for which the fake finds nothing. The row can be clicked below
  // only because reopening leads to a search without the payer again.
  await picker.setProps({ modelValue: false })
  await picker.setProps({ modelValue: true })
  await flushPromises()
  document.querySelector<HTMLElement>('.record-picker tbody button')!.click()
  expect(picker.emitted('pick')).toEqual([[row]])
  expect(picker.emitted('update:modelValue')!.at(-1)).toEqual([false])
})
