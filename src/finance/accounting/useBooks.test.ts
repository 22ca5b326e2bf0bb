// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { ElMessageBox } from 'element-plus'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { useBooks } from './useBooks'

test('books are closed by the prices of now, which finance has seen, and keep what was typed', async () => {
  setActivePinia(createPinia())
  const alert = vi.spyOn(ElMessageBox, 'alert').mockResolvedValue('confirm' as never)
  const service = {
    productlist: [{ id: 1, actual_purchase: 44, rebateMoney: null as number | null }],
    payapplylist: [],
  }
  // A fresh copy for each fetch: changing `service` below reaches the books only through another
  // fetch, never through a shared object.
  const fetch = async () => ({ kind: 'data' as const, ok: true as const, data: structuredClone(service) })
  const books = {} as ReturnType<typeof useBooks<(typeof service)['productlist'][0], typeof service>>
  // Runs the composable within a component's setup and hands its results out through `books`; they
  // are filled once `mount` returns.
  mount(defineComponent({ setup: () => void Object.assign(books, useBooks(fetch)), render: () => null }))
  await flushPromises()
  // Loading has turned the null into 0, so 30 is an unsaved entry that the join must keep.
  books.lines.value[0].rebateMoney = 30
  service.productlist[0].actual_purchase = 55
  expect(await books.join()).toBe(true)
  expect(JSON.stringify(alert.mock.calls)).toContain('采购单价 #1: 44 → 55')
  // The first join has already shown 55, so nothing is left to report.
  expect(await books.join()).toBe(false)
  expect(books.lines.value).toEqual([{ id: 1, actual_purchase: 55, rebateMoney: 30 }])
})
