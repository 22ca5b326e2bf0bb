// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import ElementPlus from 'element-plus'
import { createPinia } from 'pinia'
import { expect, test } from 'vitest'
import { h } from 'vue'
import FilterButton from './FilterButton.vue'
import { useList } from './useList'

interface Query {
  index: number
  size: number
  keyword: string
  state?: number | ''
  labelExclude?: '0' | '1'
}

test('only what was searched narrows the list, and colours the button as long as it holds', async () => {
  const asked: Query[] = []
  const orders = useList<object, Query>({
    query: { index: 1, size: 10, keyword: '' },
    async fetch(query) {
      // The copy keeps each request's conditions as they were when it was sent; a reference to the
      // list's own query could change with later loads.
      asked.push({ ...query })
      // State 9 plays the search that finds nothing; any other request counts 30 records, enough
      // for three pages of 10.
      return { ok: true, data: query.state === 9 ? { list: [], total: 0 } : { list: [{ id: 1 }], total: 30 } }
    },
    onEmpty: () => 'keep',
  })
  await orders.load(1)
  let filter = {} as Query
  let search = async () => {}
  const page = mount(FilterButton<Query>, {
    props: { list: orders, width: 600 },
    slots: { default: (given: { filter: Query; search: typeof search }) => (({ filter, search } = given), h('input')) },
    global: { plugins: [ElementPlus, createPinia()] },
  })
  const button = page.find('button')
  const open = () => button.trigger('click')
  const isOpen = () => page.findComponent({ name: 'AppDialog' }).props('modelValue')
  const isColoured = () => button.classes('el-button--primary')
  async function find(changes: Partial<Query>) {
    await open()
    Object.assign(filter, changes)
    await search()
    await flushPromises()
  }

  await open()
  // Typed but not searched, so turning to page 2 sends no state. The `total` of 30 in that request
  // stems from the first answer, which the list has put into its query.
  filter.state = 0
  await orders.load(2)
  expect([asked.at(-1), isColoured()]).toEqual([{ index: 2, size: 10, keyword: '', total: 30 }, false])

  // The condition that wasn't searched yet is still in the dialog when it opens again.
  await find({})
  expect([asked.at(-1)!.state, isOpen(), isColoured()]).toEqual([0, false, true])

  await find({ state: 9 })
  expect([asked.at(-1)!.state, isOpen()]).toEqual([9, true])
  // The vain search left the list on its former conditions, so the next page is asked with state
  // 0, not 9.
  await orders.load(2)
  expect(asked.at(-1)).toMatchObject({ index: 2, state: 0 })

  await orders.search({ keyword: 'lamp' })
  // An empty state and a `labelExclude` of '0' don't count as narrowing, whereas the number 0 as
  // state coloured the button above.
  await find({ state: '', labelExclude: '0' })
  expect([asked.at(-1), isColoured()]).toMatchObject([{ keyword: 'lamp', state: '' }, false])
})
