// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { openScreen, press, see, useOwnService } from '@build/openScreen'
import ApprovalList from '../ApprovalList.vue'
import { getApprovals } from '../payments.api'
import PaymentDetail from './PaymentDetail.vue'

useOwnService()

test('who decides on a request that was submitted again is shown it anew, and decides then', async () => {
  await openScreen(ApprovalList, { as: 'finance-manager' })
  const { data } = await getApprovals({ index: 1, size: 1, state: 1 })
  const [{ payapplyid: id, payCode }] = data!.list

  const outdated = { cmd: 'paymentRequestReview', id, approveid: 99999 }
  const page = await openScreen(PaymentDetail, { as: 'finance-manager', query: outdated })
  expect(page.text()).toContain(payCode)
  await press('同意')
  await press('OK')
  await see('付款申请已重新提交，请核对后再审核')
  await press('同意')
  await press('OK')
  await see('已通过审核')
})
