// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { getOrgset, updateOrgset } from '@/foundation/server/orgset'
import { useRules } from './useRules'

vi.mock('@/foundation/server/orgset')

test('a switch that was clicked twice shows the stored value again if both changes are refused', async () => {
  vi.mocked(getOrgset).mockResolvedValue({ kind: 'data', ok: true, data: { checkPayment: 0 } as never })
  vi.mocked(updateOrgset).mockResolvedValue({ kind: 'refused', ok: false, text: '' })
  const rules = useRules()
  await flushPromises()
  // Neither call waits for the other, so the second finds 1 in the record while 0 is stored. Going
  // back to what each call had found would end with 1; going back to the stored value gives 0.
  await Promise.all([rules.save('checkPayment', 1), rules.save('checkPayment', 0)])
  expect(rules.data!.checkPayment).toBe(0)
})
