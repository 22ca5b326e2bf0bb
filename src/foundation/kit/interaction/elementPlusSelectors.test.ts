// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { ElDropdown, ElDropdownItem, ElDropdownMenu, ElFormItem, ElInput, ElMessageBox } from 'element-plus'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import DateField from '../forms/DateField.vue'
import DateRange from '../forms/DateRange.vue'
import SuggestInput from '../forms/SuggestInput.vue'
import * as controls from './elementPlusSelectors'

test('keyboard and pointer find the controls of the library by their names', async () => {
  // One entry is disabled and one is not: the `entry` selector below must still find the second.
  const items = () => h(ElDropdownMenu, () => [h(ElDropdownItem, { disabled: true }), h(ElDropdownItem)])
  const page = mount(
    () => [
      h(ElInput, { modelValue: 'x', clearable: true }),
      h(ElInput, { modelValue: 'x', showPassword: true }),
      h(ElFormItem, { label: 'x', error: 'x' }),
      h(ElDropdown, { trigger: 'click' }, { default: () => h('button'), dropdown: items }),
      h(DateField, { type: 'datetime' }),
      h(DateRange),
      h(SuggestInput, { fetchSuggestions: () => [] }),
    ],
    { attachTo: document.body },
  )
  // The question stays open, so that its overlay and box can be found. The catch keeps a dismissal
  // from becoming an unhandled rejection.
  void ElMessageBox.confirm('x').catch(() => {})
  // Element Plus draws some parts, such as the clearing cross, only for an input with the focus or
  // the pointer. Each input therefore gets its turn and time to render.
  for (const { element } of page.findAll('input')) {
    element.focus()
    await flushPromises()
  }
  // Spreading the module means that a selector exported there later is checked here too, and needs
  // something on this page that matches it.
  const names = {
    ...controls,
    entry: '[role=menuitem]:not([aria-disabled=true])',
    suggesting: 'input[aria-autocomplete]',
    date: '.date-field.with-calendar input[aria-expanded]',
    period: '.el-range-editor.with-calendar input[aria-expanded]',
    calendar: '.calendar input',
  }
  // Yields the names whose selector matches nothing, so a failure tells which ones are gone.
  const missing = () => Object.entries(names).flatMap(([name, one]) => (document.querySelector(one) ? [] : name))
  // Poppers and the question may appear with a delay, so the search is repeated until nothing is
  // missing.
  await vi.waitFor(() => expect(missing()).toEqual([]))
})
