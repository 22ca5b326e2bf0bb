// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { openScreen, press, see, useOwnService } from '@build/openScreen'
import { $http } from '@/foundation'
import ApprovalList from '../ApprovalList.vue'
import { getAccounts, getApprovals, getPayment, getPayments, pass, returnPayment, savePayment } from '../payments.api'
import PaymentDetail from './PaymentDetail.vue'

// Plays out requests that change while somebody has them open: each test opens a screen, changes
// the stored request or account through the API, then checks what the user is told. The steps
// within a test build on each other, as the later presses act on what the earlier ones stored.
useOwnService()

test('who decides on a request that was submitted again is shown it anew, and decides then', async () => {
  await openScreen(ApprovalList, { as: 'finance-manager' })
  const { data } = await getApprovals({ index: 1, size: 1, state: 1 })
  const [{ payapplyid: id, payCode }] = data!.list

  // `id` is that of the request (`payapplyid`), not of the approval, which has its own. The
  // `approveid` stands for an approval from before the request was submitted again.
  const outdated = { cmd: 'paymentRequestReview', id, approveid: 99999 }
  const page = await openScreen(PaymentDetail, { as: 'finance-manager', query: outdated })
  expect(page.text()).toContain(payCode)
  await press('同意')
  await press('OK')
  await see('付款申请已重新提交，请核对后再审核')
  // The first consent only brought the message, so the same two presses are needed again to
  // decide.
  await press('同意')
  await press('OK')
  await see('已通过审核')
})

test('who is about to pay hears that the payee has another account by now', async () => {
  const open = (id?: number) => openScreen(PaymentDetail, { as: 'admin', query: { id } })
  await openScreen(ApprovalList, { as: 'admin' })
  const { data } = await getPayments({ payType: '', payState: 1, uidlist: [], withatth: 1, index: 1, size: 50 })
  const { id, supplierid, accountid, payCode } = data!.list.find((one) => one.accountid)!
  const page = await open(id)
  await see(payCode)
  expect(page.text()).not.toContain('付款前请核对')
  const account = (await getAccounts(supplierid)).data!.find((one) => one.id === accountid)
  // The spread keeps the account's `id`, so the request's `accountid` still finds it, now with
  // another number.
  await $http.post('supplier/addAccount', { ...account, supplierid, payAccount: '6222 0000' })
  await open(id)
  await see('6222 0000')
})

test('what was paid isn’t noted on a request that asks for another amount by now', async () => {
  await openScreen(ApprovalList, { as: 'admin' })
  const waiting = { payType: '', state: 2, payState: 1, withatth: 1, index: 1, size: 50 } as const
  const { data } = await getPayments({ ...waiting, uidlist: [] })
  const { id } = data!.list.find(({ money }) => money > 0)!
  await openScreen(PaymentDetail, { as: 'admin', query: { id } })
  await press('财务付款')

  await returnPayment(id, '')
  // Passing the read `form` back keeps the request's id, so the same request is stored with 1 as
  // its amount. It must then be approved again, or it couldn't be paid at all.
  const { form, targetlist } = (await getPayment(id)).data!
  await savePayment({ form: { ...form, money: 1 }, targetlist, filelist: [], approveUserid: 1 })
  await pass(
    (await getApprovals({ index: 1, size: 99, state: 1 })).data!.list.find((one) => one.payapplyid === id)!.id,
    '',
  )

  await press('提交')
  await see('付款申请的金额或收款账号刚被修改，请核对后再提交')
  // The first submission must leave the request unpaid; only the second one, after the message,
  // notes the payment.
  expect((await getPayment(id)).data!.form.payState).toBe(1)
  await press('提交')
  await see('已确认付款完毕')
})
