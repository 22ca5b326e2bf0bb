// @vitest-environment happy-dom
import { openScreen, press, rowOf, see, settled, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import { $http } from '@/foundation'
import { getApprovals, getPurchaseWithProfit } from './approval.api'
import ApprovalList from './ApprovalList.vue'

useOwnService()

test('an order that was changed while it was open is shown again before the user can decide on it', async () => {
  await openScreen(ApprovalList, { as: 'admin' })
  // Takes the first order that waits for approval, so the test doesn't depend on a certain code.
  const { purchaseCode, purchaseid } = (await getApprovals({ index: 1, size: 10, approveState: 1 })).data!.list[0]
  await press(purchaseCode)
  const { purchase, productlist, costlist } = (await getPurchaseWithProfit(purchaseid)).data!
  // Raising each price by 1 changes the order's total, which is what the user is about to approve.
  const list = productlist.map((line) => ({ ...line, price: line.price! + 1 }))
  // Saved past the open screen, as if by someone else, so the screen still shows the old amounts.
  await $http.post('purchase/save', { purchase, list, costlist, approveUserid: 1, isDraft: false })

  const pass = async () => {
    await press('通过')
    await press('OK')
  }
  // The message is awaited alongside the presses, since it may appear before they have finished.
  await Promise.all([pass(), see('金额刚被修改，请核对后再审核')])
  await settled()
  expect(rowOf(purchaseCode).textContent).toContain('待审')
  // The same steps succeed now, because the screen has meanwhile shown the changed order.
  await pass()
  await see('已通过审核')
})
