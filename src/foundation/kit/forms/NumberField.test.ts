// @vitest-environment happy-dom
import { mount, type DOMWrapper } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
import type { Numeric } from '../../util'
import NumberField from './NumberField.vue'
import { useSubmit } from './useSubmit'

function field(limits?: { min?: number; max?: number }) {
  const number = ref<Numeric>(7)
  const shown = mount(() =>
    h(NumberField, {
      ...limits,
      modelValue: number.value,
      'onUpdate:modelValue': (now: Numeric) => (number.value = now),
    }),
  )
  return { number, input: shown.get('input') }
}

test.each<[typed: string, number: Numeric, shown: string, limits?: { min?: number; max?: number }]>([
  ['12.', 12, '12.'],
  ['-', null, '-'],
  ['0.050', 0.05, '0.050'],
  ['1,234.50', 1234.5, '1,234.50'],
  [' 1 234 567 ', 1234567, '1,234,567'],
  ['１２。５', 12.5, '12.5'],
  ['', null, ''],
  ['12 pcs', 7, '7'],
  ['250\t300', 7, '7'],
  ['250\n', 250, '250'],
  ['1.2.3', 7, '1.2.3'],
  ['1.234,56', 7, '1.234,56'],
  ['12,5', 7, '12,5'],
  ['0,750', 7, '0,750'],
  ['0,750.50', 750.5, '0,750.50'],
  ['12 5', 7, '12,5'],
  ['-5', 7, '-5', { min: 0 }],
  ['3', 7, '3', { min: 5 }],
  ['366', 7, '366', { max: 365 }],
])('typing "%s"', async (typed, expected, shown, limits) => {
  const { number, input } = field(limits)
  await input.setValue(typed)
  expect([number.value, input.element.value]).toEqual([expected, shown])
  await input.trigger('blur')
  expect(input.element.value).toBe(String(expected ?? ''))
})

test.each<[text: string, limits: { min?: number }, passed: Numeric[]]>([
  ['12,500', {}, [1, 12, 7, 7, 7, 12500]],
  ['1.234,5', {}, [1, 1, 1.2, 1.23, 1.234, 7, 7]],
  ['-5', { min: 0 }, [null, 7]],
])('typing "%s" key by key: what is no number leaves the former one', async (text, limits, passed) => {
  const { number, input } = field(limits)
  const press = async (data: string) => {
    const { value } = input.element
    input.element.setSelectionRange(value === '7' ? 0 : value.length, value.length)
    const event = new InputEvent('beforeinput', { data, cancelable: true, bubbles: true })
    if (input.element.dispatchEvent(event)) await input.setValue(value === '7' ? data : value + data)
    return number.value
  }
  const seen = []
  for (const key of text) seen.push(await press(key))
  expect(seen).toEqual(passed)
})

test('a key that stands in no number leaves what is marked', async () => {
  const { input } = field()
  const press = (data: string) => {
    input.element.setSelectionRange(0, 1)
    const event = new InputEvent('beforeinput', { data, cancelable: true, bubbles: true })
    return input.element.dispatchEvent(event)
  }
  expect(['$', '4', '250\t300', '1,234.56'].map(press)).toEqual([false, true, false, true])
})

test('the decimal key of a Turkish keypad writes a point; the comma beside the letters stays one', async () => {
  const insert = vi.fn()
  document.execCommand = insert
  const { input } = field()
  await input.trigger('keydown', { key: ',', code: 'Comma' })
  expect(insert).not.toHaveBeenCalled()
  await input.trigger('keydown', { key: ',', code: 'NumpadDecimal' })
  expect(insert).toHaveBeenCalledExactlyOnceWith('insertText', false, '.')
})

test.each<[string, (input: DOMWrapper<HTMLInputElement>) => unknown]>([
  ['was typed', (input) => input.setValue('1.234,56').then(() => input.trigger('blur'))],
  ['was pasted', ({ element }) => element.dispatchEvent(new InputEvent('beforeinput', { data: 'USD 12.50' }))],
])('what is no number and %s holds back the click that follows, not the next one', async (_name, enter) => {
  const store = vi.fn(async () => undefined)
  let submit!: () => Promise<void>
  const form = mount(
    defineComponent(() => {
      ;({ submit } = useSubmit(store))
      return () => h(NumberField, { modelValue: 7 })
    }),
  )
  await enter(form.find('input'))
  await submit()
  expect(store).not.toHaveBeenCalled()
  await submit()
  expect(store).toHaveBeenCalledOnce()
})

test('Enter stores nothing in place of what is no number', async () => {
  const { input } = field()
  const submits = () => {
    const enter = new KeyboardEvent('keydown', { key: 'Enter', cancelable: true })
    return input.element.dispatchEvent(enter)
  }
  await input.setValue('1.234,56')
  expect(submits()).toBe(false)
  await nextTick()
  expect(input.element.value).toBe('7')
  expect(submits()).toBe(true)
})

test('a calculated price is shown short, but stays exact unless the user types another one', async () => {
  const { number, input } = field()
  for (const price of [100 / 12, String(100 / 12)]) {
    number.value = price
    await nextTick()
    expect(input.element.value).toBe('8.3333')
    await input.setValue('1.2.3')
    await input.trigger('blur')
    expect(number.value).toBe(price)
  }
})
