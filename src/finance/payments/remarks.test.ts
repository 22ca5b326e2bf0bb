// @vitest-environment happy-dom
import { openScreen, press, rowOf, see, useOwnService } from '@build/openScreen'
import { expect, test, vi } from 'vitest'
import { askText } from '@/foundation/kit/forms/askText'
import { LostRequest } from '@/foundation/server/send'
import { getPayments, setRemark } from './payments.api'
import PaymentList from './PaymentList.vue'

// With `spy: true` the real functions still run and their calls are recorded, so the list gets
// real answers while one call of `setRemark` can be made to fail.
vi.mock('./payments.api', { spy: true })
vi.mock('@/foundation/kit/forms/askText', () => ({ askText: vi.fn(async () => 'By Friday') }))
useOwnService()

test('a remark that didn’t reach the service needn’t be typed again', async () => {
  await openScreen(PaymentList, { as: 'finance' })
  const [{ payCode }] = (await vi.mocked(getPayments).mock.results[0].value).data.list
  const edit = async () => {
    await press('操作', rowOf(payCode))
    await press('修改备注')
  }
  // Only the next call rejects; the one after it reaches the real `setRemark` again, which is what
  // lets the second edit succeed.
  vi.mocked(setRemark).mockRejectedValueOnce(new LostRequest('payapply/editPayapplyRemark', 0))
  await edit()
  await edit()
  // The lost request may have stored the remark: the client asks before it sends it again.
  await press('OK')
  // The second argument of the latest prompt carries its initial value: the text of the failed
  // edit.
  expect(vi.mocked(askText).mock.lastCall![1]).toMatchObject({ value: 'By Friday' })
  await see('修改成功')
})
