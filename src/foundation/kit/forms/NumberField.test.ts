// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h, ref } from 'vue'
import type { Numeric } from '../../util'
import NumberField from './NumberField.vue'

test.each<[typed: string, number: Numeric, shown: string]>([
  ['12.', 12, '12.'],
  ['-', null, '-'],
  ['0.050', 0.05, '0.050'],
  ['1,234.50', 1234.5, '1234.50'],
  ['１２。５', 12.5, '12.5'],
  ['', null, ''],
  ['12 pcs', 7, '7'],
  ['1.2.3', 7, '7'],
])('typing "%s"', async (typed, expected, shown) => {
  const number = ref<Numeric>(7)
  const field = mount(() =>
    h(NumberField, { modelValue: number.value, 'onUpdate:modelValue': (now: Numeric) => (number.value = now) }),
  )
  const input = field.get('input')
  await input.setValue(typed)
  expect([number.value, input.element.value]).toEqual([expected, shown])
  await input.trigger('blur')
  expect(input.element.value).toBe(String(expected ?? ''))
})
