// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import TreeSelect from './TreeSelect.vue'

const options = [
  { id: 1, name: '销售部', children: [{ id: 2, name: '欧美组' }] },
  { id: 3, name: '采购部' },
]

function open(props: object, first?: unknown) {
  const chosen = ref(first)
  const submitted = vi.fn()
  const page = mount(
    () =>
      h('form', { onKeydown: (event: KeyboardEvent) => event.key === 'Enter' && submitted(event.defaultPrevented) }, [
        h(TreeSelect, {
          options,
          value: 'id',
          label: 'name',
          placeholder: '部门',
          ...props,
          modelValue: chosen.value,
          'onUpdate:modelValue': (now: unknown) => (chosen.value = now),
        }),
      ]),
    { attachTo: document.body },
  )
  const field = () => page.findAll('input').at(-1)!
  const press = async (key: string) => {
    await field().trigger('keydown', { key, code: key })
    await new Promise((resolve) => setTimeout(resolve))
  }
  return { chosen, page, field, press, submitted }
}
const click = async (selector: string, text: string) => {
  const all = await vi.waitUntil(() => {
    const found = [...document.querySelectorAll<HTMLElement>(selector)].filter((one) => one.textContent!.includes(text))
    return found.length && found
  })
  all.at(-1)!.click()
  await new Promise((resolve) => setTimeout(resolve))
}

test('a tree rests as a text; the second half of a double click leaves the choice, its cross takes it away', async () => {
  const { chosen, page, field } = open({ any: true, clearable: true }, 2)
  expect([field().element.value, page.find('.el-tooltip__trigger').exists()]).toEqual(['欧美组', false])
  await field().trigger('focus')
  await vi.waitUntil(() => document.activeElement === field().element)
  await field().trigger('click')
  for (let half = 0; half < 2; half++) await click('[role=menuitem]', '采购部')
  expect([chosen.value, field().element.value]).toEqual([3, '采购部'])
  await click('[role=menuitem]', '销售部')
  expect(chosen.value).toBe(1)
  await page.get('.tree-select > .el-cascader').trigger('mouseenter')
  await page.get('.icon-circle-close').trigger('click')
  expect(chosen.value ?? '').toBe('')
  page.unmount()
})

test('what is typed before the tree has come is found in it', async () => {
  const page = mount(TreeSelect, { props: { value: 'id', label: 'name', any: true }, attachTo: document.body })
  await page.find('input').trigger('focus')
  await vi.waitUntil(() => page.find('.el-tooltip__trigger').exists())
  await page.find('input').setValue('欧美')
  await page.setProps({ options })
  await vi.waitUntil(() => document.querySelector('.el-cascader__suggestion-item')?.textContent?.includes('欧美组'))
  page.unmount()
})

test('the whole path is kept and shown where it is asked for', () => {
  expect(open({ path: true }, [1, 2]).field().element.value).toBe('销售部 / 欧美组')
})

test.each(['Enter', 'Tab'])(
  '%s takes the first one found, leaves him chosen, makes room for the next and submits nothing',
  async (key) => {
    const { chosen, page, field, press, submitted } = open({ multiple: true })
    await field().trigger('focus')
    await vi.waitUntil(() => page.find('.el-cascader__search-input').exists())
    await field().setValue('欧美')
    await vi.waitUntil(() => document.querySelector('.el-cascader__suggestion-item'))
    await press(key)
    await press(key)
    expect([chosen.value, field().element.value]).toEqual([[2], ''])
    expect(submitted).not.toHaveBeenCalledWith(false)
    page.unmount()
  },
)
