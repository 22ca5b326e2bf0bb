// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { computed } from 'vue'
import { confirmed } from '@/foundation/kit'
import { useNameCheck } from './useNameCheck'

vi.mock('@/foundation/kit', () => ({ confirmed: vi.fn(), told: (reply: unknown) => reply }))
vi.mock('../customers.api', () => ({
  checkCompanyName: async () => ({ ok: true, data: { code: 3, msg: '已存在公海中' } }),
}))

test('leaving the name and saving at once ask only once whether to claim the customer', async () => {
  let answer!: (yes: boolean) => void
  vi.mocked(confirmed).mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const { check } = useNameCheck(computed(() => ({ name: 'Nordlicht' })))
  const checks = [check(), check()]
  await vi.waitFor(() => expect(confirmed).toHaveBeenCalled())
  answer(false)
  await Promise.all([...checks, check()])
  expect(confirmed).toHaveBeenCalledOnce()
})
