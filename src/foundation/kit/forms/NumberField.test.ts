// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h, ref } from 'vue'
import type { Numeric } from '../../util'
import NumberField from './NumberField.vue'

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
  ['1.2.3', 7, '7'],
  ['1.234,56', 7, '7'],
  ['12,5', 7, '12,5'],
  ['12 5', 7, '12,5'],
  ['-5', 7, '7', { min: 0 }],
  ['3', 7, '3', { min: 5 }],
  ['366', 7, '366', { max: 365 }],
])('typing "%s"', async (typed, expected, shown, limits) => {
  const { number, input } = field(limits)
  await input.setValue(typed)
  expect([number.value, input.element.value]).toEqual([expected, shown])
  await input.trigger('blur')
  expect(input.element.value).toBe(String(expected ?? ''))
})

test('on the way to a grouped amount, what was there before counts', async () => {
  const { number, input } = field()
  const passed = []
  for (const typed of ['1', '12', '12,', '12,5', '12,50', '12,500']) {
    await input.setValue(typed)
    passed.push(number.value)
  }
  expect(passed).toEqual([1, 12, 7, 7, 7, 12500])
})

test('a key that stands in no number leaves what is marked', async () => {
  const { input } = field()
  const press = (data: string) => {
    input.element.setSelectionRange(0, 1)
    const event = new InputEvent('beforeinput', { data, cancelable: true, bubbles: true })
    return input.element.dispatchEvent(event)
  }
  expect(['$', '4', '1.234,56', '1,234.56'].map(press)).toEqual([false, true, false, true])
})
