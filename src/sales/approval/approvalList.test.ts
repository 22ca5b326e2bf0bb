// @vitest-environment happy-dom
import { openScreen, press, rowOf, see, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import { $http } from '@/foundation'
import { getOfferDetail } from '../detail/detail.api'
import { getApprovals } from './approval.api'
import ApprovalList from './ApprovalList.vue'

useOwnService()

test('if the amounts have changed since the list was read, the new ones are shown before an approval is stored', async () => {
  await openScreen(ApprovalList, { as: 'admin', query: { type: 1 } })
  const { data } = await getApprovals({ index: 1, size: 15, type: 1, approveState: 1 })
  const { offer_number, offer_id } = data!.list[0]
  const { productlist } = (await getOfferDetail(offer_id)).data!
  // Changes a line's purchase price behind the open list, whose row still shows the amounts read
  // before.
  await $http.post('offer/updateProductPrice', { id: productlist[0].id, value: 1 })

  // Keeps the text as a string, since the row is looked up again after each step.
  const shown = rowOf(offer_number).textContent
  // Takes two presses: the button in the row, then the one that confirms.
  const pass = async () => {
    await press('通过', rowOf(offer_number))
    await press('通过')
  }
  await pass()
  await see('刚有变化，请核对后再审核')
  // The first attempt stores nothing: the row still waits, but with new amounts. The second
  // attempt finds them unchanged and goes through.
  expect(rowOf(offer_number).textContent).toContain('待审')
  expect(rowOf(offer_number).textContent).not.toBe(shown)
  await pass()
  expect(rowOf(offer_number).textContent).toContain('已通过')
})
