// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { defineComponent, h, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { useRootStore } from '../../app/store'
import type { PushMessage } from '../../server/push'
import { keepFresh } from './keepFresh'
import SidePanel from './SidePanel.vue'
import { useLoad } from './useLoad'

let push!: (message: PushMessage) => unknown
vi.mock('../../server/push', () => ({ noticeCode: 21, useSocketObserver: (handle: typeof push) => (push = handle) }))

test('a detail beside its list is read again when it is shown again, and when a message names its record', async () => {
  setActivePinia(createPinia())
  const [open, id] = [ref(true), ref(7)]
  const reads: number[] = []
  const Detail = defineComponent({
    props: { id: { type: Number, required: true } },
    setup(props) {
      const record = useLoad(async () => ({ ok: true, data: reads.push(props.id) }), { subject: () => props.id })
      keepFresh(() => props.id, record)
      return () => record.data
    },
  })
  mount(() => h(SidePanel, { modelValue: open.value }, () => h(Detail, { id: id.value })))
  const after = async (change: () => unknown) => {
    reads.length = 0
    change()
    await flushPromises()
    return [...reads]
  }
  const told = (sourceid: unknown) => push({ code: 21, data: { title: '', sourceType: 3, sourceid } })
  expect(reads).toEqual([7])
  expect(await after(() => told(8))).toEqual([])
  expect(await after(() => told('7'))).toEqual([7])
  expect(await after(() => useRootStore().setBasicCurrency('USD'))).toEqual([7])
  expect(await after(() => (open.value = false))).toEqual([])
  expect(await after(() => told(7))).toEqual([])
  expect(await after(() => (open.value = true))).toEqual([7])
  await after(() => (open.value = false))
  expect(await after(() => ((open.value = true), (id.value = 9)))).toEqual([9])
})
