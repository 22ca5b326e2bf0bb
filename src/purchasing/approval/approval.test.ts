// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import ElementPlus from 'element-plus'
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { askText } from '@/foundation/kit/forms/askText'
import type { PurchaseApproval, PurchaseDetail } from '../purchasing.types'
import { getApprovals, getPurchaseWithProfit, refusePurchase } from './approval.api'
import ApprovalList from './ApprovalList.vue'

// Every function of the module becomes a mock without a result, so each answer that the screen
// needs is set in the test.
vi.mock('./approval.api')
vi.mock('@/foundation/util/toast', () => ({ $tmMessage: vi.fn(), $mMessage: vi.fn() }))
// The prompt always answers with the same remark, as if the user had typed it.
vi.mock('@/foundation/kit/forms/askText', () => ({ askText: vi.fn(async () => '太贵') }))

const approvals = [1, 2].map((id) => ({ id, purchaseid: id, purchaseCode: `CG${id}`, approvestatus: 1 }))

test('a failed refusal keeps its remark; a late answer leaves the order open that was opened meanwhile', async () => {
  const list = approvals as PurchaseApproval[]
  vi.mocked(getApprovals).mockResolvedValue({ kind: 'data', ok: true, data: { list, total: 2 } })
  vi.mocked(getPurchaseWithProfit).mockImplementation(async (id) => {
    const data = { purchase: { id }, productlist: [], costlist: [] } as unknown as PurchaseDetail
    return { kind: 'data', ok: true, data }
  })
  const screen = mount(ApprovalList, {
    attachTo: document.body,
    global: { plugins: [ElementPlus, createPinia()], stubs: { PurchaseNotes: true } },
  })
  // Waits before the search, as the button may depend on an answer that is still pending, and
  // afterwards for components that the click loads by dynamic import.
  const press = async (text: string) => {
    await flushPromises()
    await screen.findAll('button').find((button) => button.text() === text)!.trigger('click') // prettier-ignore
    await vi.dynamicImportSettled()
    await flushPromises()
  }
  await press('CG1')
  // The first refusal fails, which must not lose the typed remark.
  vi.mocked(refusePurchase).mockResolvedValueOnce({ kind: 'refused', ok: false, text: '' })
  await press('拒绝')
  let answer = () => {}
  // The second refusal stays pending until `answer` is called, which leaves time to open another
  // order.
  vi.mocked(refusePurchase).mockReturnValueOnce(
    new Promise((take) => (answer = () => take({ kind: 'done', ok: true }))),
  )
  await press('拒绝')
  // The second prompt starts with the remark of the failed attempt.
  expect(vi.mocked(askText).mock.lastCall![1]).toMatchObject({ value: '太贵' })

  await press('CG2')
  answer()
  await flushPromises()
  // The refused order leaves the list, although the mocked service was never told to drop it.
  expect(screen.findAll('button').some((button) => button.text() === 'CG1')).toBe(false)
  // The panel shows the second order by now, so the late answer for the first must not close it.
  expect(screen.find('aside').isVisible()).toBe(true)
})
