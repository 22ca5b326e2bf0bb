// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import ElementPlus from 'element-plus'
import { expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { useSubmit } from '@/foundation/kit'
import { getSuppliers } from '../purchasing.api'
import type { SupplierRow } from '../purchasing.types'
import SupplierInput from './SupplierInput.vue'

// Puts mocks in place of the purchasing requests, so that no test here needs a server. Each test
// gives `getSuppliers` its own answer and so decides what is found and when it arrives.
vi.mock('../purchasing.api')

test('Enter before the suggestions are there chooses the supplier if only one fits the text; several are shown first', async () => {
  vi.useFakeTimers()
  vi.mocked(getSuppliers).mockImplementation(async ({ keyword }) => {
    // Only the exact text 永康 leads to id 1. A pick with id 2 therefore proves that the choice came
    // from the answer to the later text, not from the suggestions still there for the earlier one.
    const supplier = { id: keyword === '永康' ? 1 : 2, companyName: `${keyword}公司` } as SupplierRow
    const list = keyword === '宁波' ? [supplier, { ...supplier, id: 3 }] : [supplier]
    return { kind: 'data', ok: true, data: { list, total: list.length } }
  })
  const field = mount(SupplierInput, {
    props: { modelValue: '', 'onUpdate:modelValue': (modelValue: string) => field.setProps({ modelValue }) },
    global: { plugins: [ElementPlus] },
    attachTo: document.body,
  })
  const wait = async () => {
    // With fake timers nothing delayed runs by itself, so a delayed search needs this step. The
    // promises are flushed afterwards, so that the answer also reaches the field.
    await vi.advanceTimersByTimeAsync(600)
    await flushPromises()
  }
  // The input with suggestions replaces a plain one when the field gets the focus.
  await field.find('input').trigger('focus')
  const input = field.find('input')
  await input.setValue('永康')
  await wait()
  await input.setValue('永康恒沃')
  // At this moment only the answer for 永康 has come. The Enter has to be remembered until the
  // suggestions for 永康恒沃 are there.
  await input.trigger('keydown', { key: 'Enter', code: 'Enter' })
  await wait()
  expect(field.emitted('pick')).toMatchObject([[{ id: 2 }]])
  expect(field.props('modelValue')).toBe('永康恒沃公司')

  const enter = () => input.trigger('keydown', { key: 'Enter', code: 'Enter' })
  await input.setValue('宁波')
  await enter()
  await wait()
  // Two suppliers fit 宁波, so the first Enter chooses none: the text stays and the number of picks
  // is still 1. Only the next Enter, with the suggestions shown, picks one.
  expect([field.props('modelValue'), field.emitted('pick')!.length]).toEqual(['宁波', 1])
  await enter()
  expect(field.emitted('pick')).toHaveLength(2)
  vi.useRealTimers()
})

test('a form that is saved right after Enter waits until the supplier is chosen', async () => {
  const supplier = { id: 2, companyName: '永康恒沃公司' } as SupplierRow
  // Set as soon as the promise below is made, so it can be called from then on. Until then the
  // search stays open, which gives the test time to leave the field and press the button.
  let answer!: () => void
  const found = { kind: 'data' as const, ok: true as const, data: { list: [supplier], total: 1 } }
  vi.mocked(getSuppliers).mockReturnValue(new Promise((resolve) => (answer = () => resolve(found))))
  const steps: string[] = []
  const store = vi.fn(async () => void steps.push('stored'))
  const form = mount(
    defineComponent(() => {
      const { submit } = useSubmit(store)
      const onPick = () => steps.push('picked')
      const onLeave = (text: string) => steps.push(`left ${text}`)
      // `modelValue` is fixed, as only the order of the events matters here; all of them go into
      // `steps`.
      return () => [h(SupplierInput, { modelValue: '恒沃', onPick, onLeave }), h('button', { onClick: submit })]
    }),
    { global: { plugins: [ElementPlus] }, attachTo: document.body },
  )
  await form.find('input').trigger('focus')
  await form.find('input').trigger('keydown', { key: 'Enter', code: 'Enter' })
  await vi.waitFor(() => expect(getSuppliers).toHaveBeenLastCalledWith({ keyword: '恒沃' }))
  await form.find('input').trigger('focusout')
  await form.find('button').trigger('click')
  // Gives a form that doesn't wait the chance to store now. "stored" would then come before
  // "picked" in `steps` and the test would fail.
  await flushPromises()
  answer()
  await vi.waitFor(() => expect(store).toHaveBeenCalled())
  expect(steps).toEqual(['picked', 'stored'])

  // The promise was resolved with this same object, so later searches now find two suppliers with
  // the same name. Even the full name then decides nothing, and leaving the field reports its text
  // instead of a pick.
  found.data.list.push({ ...supplier, id: 3 })
  await form.find('input').trigger('keydown', { key: 'Enter', code: 'Enter' })
  await form.find('input').trigger('focusout')
  answer()
  await vi.waitFor(() => expect(steps.at(-1)).toBe('left 永康恒沃公司'))
})

// Tab picks the supplier if just one fits the text; leaving by a click picks only if the text is a
// supplier's full name. So 恒沃 is picked with Tab but not with a click, while 永康恒沃 is picked with a
// click although two suppliers fit it.
test.each([
  ['恒沃', 'Tab', 'picked 1'],
  ['永康', 'Tab', 'left 永康'],
  ['恒沃', 'click', 'left 恒沃'],
  ['永康恒沃', 'click', 'picked 1'],
  ['无此厂', 'Tab', 'left 无此厂'],
])('"%s", left with %s: %s', async (text, way, expected) => {
  const suppliers = ['永康恒沃', '永康恒沃杯业', '永康拓野'].map((companyName, id) => ({ id: id + 1, companyName }))
  // Finds one, two or three suppliers by the text, and none for a text that isn't listed.
  const fits = { 恒沃: suppliers.slice(0, 1), 永康恒沃: suppliers.slice(0, 2), 永康: suppliers }[text] ?? []
  const found = { kind: 'data' as const, ok: true as const, data: { list: fits as SupplierRow[], total: fits.length } }
  vi.mocked(getSuppliers).mockResolvedValue(found)
  const steps: string[] = []
  const onPick = ({ id }: SupplierRow) => steps.push(`picked ${id}`)
  const field = mount(SupplierInput, {
    props: { modelValue: '', onPick, onLeave: (left: string) => steps.push(`left ${left}`) },
    global: { plugins: [ElementPlus] },
    attachTo: document.body,
  })
  await field.find('input').trigger('focus')
  await field.find('input').setValue(text)
  if (way === 'Tab') await field.find('input').trigger('keydown', { key: 'Tab' })
  else await field.find('input').trigger('focusout')
  // The whole list is compared: leaving gives either a pick or a leave, not both.
  await vi.waitFor(() => expect(steps).toEqual([expected]))
})
