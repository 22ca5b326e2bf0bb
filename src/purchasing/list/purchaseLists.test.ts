// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import ElementPlus from 'element-plus'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { $mMessage } from '@/foundation'
import { exportDownload } from '@/foundation/server/files'
import { newPaymentRequest } from '@/finance'
import { getPurchaseLines, getPurchases } from '../purchasing.api'
import type { PurchaseRow } from '../purchasing.types'
import PurchaseLineList from './PurchaseLineList.vue'
import PurchaseList from './PurchaseList.vue'

// Replaces the toasts, so that the tests can read which message was shown.
vi.mock('@/foundation/util/toast', () => ({ $tmMessage: vi.fn(), $mMessage: vi.fn() }))
// Only the download is replaced; its recorded arguments show which conditions an export would
// send.
vi.mock('@/foundation/server/files', async (original) => ({
  ...(await original<object>()),
  exportDownload: vi.fn(async () => undefined),
}))
vi.mock('@/finance', async (original) => ({ ...(await original<object>()), newPaymentRequest: vi.fn() }))
vi.mock('../purchasing.api', async (original) => ({
  ...(await original<object>()),
  getPurchaseLines: vi.fn(),
  getPurchases: vi.fn(),
}))

// Fresh stores for each test, so that no state passes from one to the next.
beforeEach(() => setActivePinia(createPinia()))
const global = { plugins: [ElementPlus] }

test('the condition "not delivered" counts for further pages, and for exports until the next search', async () => {
  const queries: unknown[] = []
  // Each query is recorded as its page and delivery condition. The total of 60 with one row per
  // answer lets the list offer a second page.
  vi.mocked(getPurchaseLines).mockImplementation(async ({ index, fahuoState }) => {
    queries.push([index, fahuoState])
    return { kind: 'data', ok: true, data: { list: [{ id: index } as never], total: 60 } }
  })
  const screen = mount(PurchaseLineList, { global })
  await flushPromises()
  const tick = (ticked: boolean) => screen.find<HTMLInputElement>('.el-checkbox input').setValue(ticked)
  await tick(true)
  await screen.find('form').trigger('submit')
  await flushPromises()
  await screen.find('[aria-label=下一页]').trigger('click')
  await flushPromises()
  // The first query comes from mounting. Ticking the box sends none by itself: the condition first
  // appears with the submitted search, and the next page repeats it.
  expect(queries).toEqual([[1, null], [1, [0, 1]], [2, [0, 1]]]) // prettier-ignore

  await tick(false)
  // The box is cleared but not searched with, so the export must still carry `[0, 1]`.
  await screen.findAll('button').find((button) => button.text() === '按条件导出')!.trigger('click') // prettier-ignore
  expect(vi.mocked(exportDownload).mock.lastCall![1]).toMatchObject({ fahuoState: [0, 1], approveState: 2 })
})

test('payment is requested for several orders at once, but for none while one of them is not approved', async () => {
  // Orders 1 and 3 are approved (state 2), order 2 is not.
  const list = [2, 1, 2].map((approveState, at) => ({ id: at + 1, approveState }) as PurchaseRow)
  vi.mocked(getPurchases).mockResolvedValue({ kind: 'data', ok: true, data: { list, total: 3 } })
  const screen = mount(PurchaseList, { global, attachTo: document.body })
  await flushPromises()
  async function request() {
    await screen.findAll('button').find((button) => button.text() === '更多')!.trigger('click') // prettier-ignore
    await flushPromises()
    // Element Plus renders the menu outside the component, so its items are looked up in the whole
    // document.
    const items = [...document.querySelectorAll<HTMLElement>('.el-dropdown-menu__item')]
    items.find((item) => item.textContent === '新增付款申请')!.click()
  }
  await request()
  expect($mMessage).toHaveBeenLastCalledWith('请先选择采购单', 'warning')
  // The checkbox in the header selects all three orders, including the unapproved one.
  await screen.find('thead input').trigger('change')
  await request()
  expect($mMessage).toHaveBeenLastCalledWith('未通过审核的采购单不能新增付款申请', 'warning')
  expect(newPaymentRequest).not.toHaveBeenCalled()
  // Index 1 is the second row: this deselects order 2 and leaves 1 and 3.
  await screen.findAll('tbody .tick input')[1].trigger('click')
  await request()
  expect(newPaymentRequest).toHaveBeenCalledWith([1, 3])
})
