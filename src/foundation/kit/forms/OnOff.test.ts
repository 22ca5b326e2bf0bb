// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import OnOff from './OnOff.vue'

test.each([
  [true, true],
  ['1', true],
  [1, true],
  ['0', false],
  [null, false],
  [undefined, false],
])('%j is shown as on: %s, and written only by a click', async (modelValue, on) => {
  const field = mount(OnOff, { props: { modelValue } })
  // Mounting alone must emit nothing, or opening a form would already rewrite '1' as 1.
  expect([field.find('.is-checked').exists(), field.emitted('update:modelValue')]).toEqual([on, undefined])
  await field.get('.el-switch').trigger('click')
  // '1' is shown as on, so the click emits the number 0; from null it emits 1.
  expect(field.emitted('update:modelValue')).toEqual([[on ? 0 : 1]])
})
