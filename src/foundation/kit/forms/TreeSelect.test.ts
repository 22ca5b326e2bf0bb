// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import TreeSelect from './TreeSelect.vue'

const options = [
  { id: 1, name: '销售部', children: [{ id: 2, name: '欧美组' }, { id: 4, name: '亚太组' }] }, // prettier-ignore
  { id: 3, name: '采购部' },
]

function open(props: object, first?: unknown) {
  const chosen = ref(first)
  const take = (now: unknown) => (chosen.value = now)
  // `props` comes last, so a case can replace these defaults.
  const all = { options, value: 'id', label: 'name', placeholder: '部门', ...props }
  const page = mount(() => h(TreeSelect, { ...all, modelValue: chosen.value, 'onUpdate:modelValue': take }), {
    attachTo: document.body,
  })
  page.find('input').element.focus()
  return { chosen, page }
}
const click = async (selector: string, text: string) => {
  const find = () =>
    [...document.querySelectorAll<HTMLElement>(selector)].find((one) => one.textContent!.includes(text))
  // A further level of the menu may appear only after the click on its parent, so the search
  // repeats until an entry is found. If the entry has a checkbox, that is clicked instead of the
  // entry.
  const entry = await vi.waitUntil(find)
  ;(entry.querySelector<HTMLElement>('.el-checkbox') ?? entry).click()
}

// The first word names the prop that is switched on. The first ArrowDown only opens the list: with
// `any`, the second marks 销售部 and the third 欧美组, hence 2. With `multiple`, the second already
// marks 欧美组, and pressing Enter again doesn't take it away. `path` yields the ids from the top
// level down, such as [1, 4].
test.each([
  ['any', '采购 Enter', 3],
  ['any', '欧美 Tab', 2],
  ['any', 'ArrowDown ArrowDown ArrowDown Tab', 2],
  ['any', 'ArrowDown Enter', undefined],
  ['', '销售 Tab', undefined],
  ['path', '亚太 Tab', [1, 4]],
  ['multiple', '亚太 Enter Enter 采购 Tab', [4, 3]],
  ['multiple', 'ArrowDown ArrowDown Enter Enter', [2]],
])('in a tree (%s) "%s" takes %j', async (kind, steps, expected) => {
  const { chosen, page } = open({ [kind]: true })
  const input = page.find('input')
  for (const step of steps.split(' ')) {
    // Key names start with a capital Latin letter; the Chinese texts don't, so they are typed.
    if (/^[A-Z]/.test(step)) await input.trigger('keydown', { key: step })
    else await input.setValue(step)
    if (step === 'Tab') input.element.blur()
    await new Promise((resolve) => setTimeout(resolve))
  }
  expect(chosen.value).toEqual(expected)
  page.unmount()
})

test('by the mouse, level by level; a department takes all its people along', async () => {
  const one = open({ any: true }, 3)
  expect(one.page.text()).toBe('采购部')
  await one.page.get('.el-select__wrapper').trigger('click')
  await click('[role=menuitem]', '销售部')
  await click('[role=menuitem]', '亚太组')
  // The model gets the id 4, while the field shows the name of that entry alone, without its
  // department.
  await vi.waitFor(() => expect([one.chosen.value, one.page.text()]).toEqual([4, '亚太组']))
  one.page.unmount()

  const several = open({ multiple: true }, [3])
  await several.page.get('.el-select__wrapper').trigger('click')
  await click('[role=menuitem]', '销售部')
  // The department's own id 1 is not added; its children 2 and 4 follow the earlier choice 3.
  expect(several.chosen.value).toEqual([3, 2, 4])
  several.page.unmount()
})
