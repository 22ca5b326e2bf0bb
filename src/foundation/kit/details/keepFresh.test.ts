// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { defineComponent, h, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { useRootStore } from '../../app/store'
import { lastInvalidation } from '../../server/lastInvalidation'
import { updateTodayAtMidnight } from '../../util/today'
import ListTable from '../lists/ListTable.vue'
import { useList } from '../lists/useList'
import { keepFresh } from './keepFresh'
import SidePanel from './SidePanel.vue'
import { useLoad } from './useLoad'
import { useSidePanel } from './useSidePanel'

/**
 * Sets a new object each time, so the watchers run even if the same record is named twice.
 */
const tell = (noticeAbout: unknown) => (lastInvalidation.value = { noticeAbout })

test('a detail beside its list is read again when it is shown again, and when a message names its record', async () => {
  setActivePinia(createPinia())
  const [open, id] = [ref(true), ref(7)]
  const reads: number[] = []
  const Detail = defineComponent({
    props: { id: { type: Number, required: true } },
    setup(props) {
      // `push` returns the new length, so one call logs the id and gives the record some data.
      const record = useLoad(async () => ({ ok: true, data: reads.push(props.id) }), { dependsOn: () => props.id })
      keepFresh(() => props.id, record)
      return () => record.data
    },
  })
  mount(() => h(SidePanel, { modelValue: open.value }, () => h(Detail, { id: id.value })))
  // Empties the log first and returns a copy, so each result holds only the reads that this change
  // caused.
  const after = async (change: () => unknown) => {
    reads.length = 0
    await change()
    await flushPromises()
    return [...reads]
  }
  expect(reads).toEqual([7])
  expect(await after(() => tell(8))).toEqual([])
  // The ids are compared as strings, so '7' means record 7.
  expect(await after(() => tell('7'))).toEqual([7])
  // A `lost` message names no record, so it concerns whichever is open.
  expect(await after(() => (lastInvalidation.value = { lost: true }))).toEqual([7])
  expect(await after(() => useRootStore().setBasicCurrency('USD'))).toEqual([7])
  expect(await after(() => (open.value = false))).toEqual([])
  // The message is dropped while the panel is closed; opening it reads the record in any case.
  expect(await after(() => tell(7))).toEqual([])
  expect(await after(() => (open.value = true))).toEqual([7])
  await after(() => (open.value = false))
  // Opening and changing the id together gives one read, not two: `useLoad` is already busy with 9
  // when `keepFresh` looks.
  expect(await after(() => ((open.value = true), (id.value = 9)))).toEqual([9])
})

test('a list is read again for what was stored elsewhere or told to the user, not for what he does in it', async () => {
  setActivePinia(createPinia())
  const fetch = vi.fn(async () => ({ ok: true, data: { list: [{ id: 7 }], total: 1 } }))
  const list = useList({ query: { index: 1, size: 20, keyword: '' }, fetch })
  let panel!: ReturnType<typeof useSidePanel>
  const Screen = defineComponent({
    setup: () => ((panel = useSidePanel()), () => h(ListTable, { list })),
  })
  mount(Screen)
  // The first load comes before the counting, which `reads` starts afresh with `mockClear`.
  await list.load(1)
  const reads = async (change: () => unknown) => {
    fetch.mockClear()
    await change()
    await flushPromises()
    return fetch.mock.calls.length
  }
  // `sent` is the present moment, so it is later than when the list came into view, and the change
  // counts as this screen's own.
  const store = () => (lastInvalidation.value = { sent: performance.now() })
  expect([await reads(store), await reads(() => tell(7))]).toEqual([0, 1])
  // Under its detail nobody sees it.
  expect(await reads(() => (panel.shown = true))).toBe(0)
  expect([await reads(store), await reads(() => tell(7))]).toEqual([0, 0])
  // Both messages under the detail only marked the list as outdated; uncovering it makes one read
  // for the two.
  expect([await reads(() => (panel.shown = false)), await reads(() => (panel.shown = true))]).toEqual([1, 0])
  // That read cleared the mark, so covering and uncovering without news reads nothing.
  expect(await reads(() => (panel.shown = false))).toBe(0)
  // The computer has slept over midnight.
  updateTodayAtMidnight()
  // Moves only the date; the focus event then makes the page notice the new day.
  vi.setSystemTime(Date.now() + 24 * 3600_000)
  expect(await reads(() => window.dispatchEvent(new Event('focus')))).toBe(1)
  vi.useRealTimers()
  // An answer that comes late was asked for elsewhere.
  expect(await reads(() => (lastInvalidation.value = { sent: 0 }))).toBe(1)
  // The keyword is changed without a load, and while it waits, a message doesn't reload the list.
  list.query.keyword = 'PO'
  expect(await reads(() => tell(7))).toBe(0)
})
