// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { computed, ref } from 'vue'
import { confirmed } from '@/foundation/kit'
import { useNameCheck } from './useNameCheck'

vi.mock('@/foundation/kit', () => ({ confirmed: vi.fn(), toastOnError: (reply: unknown) => reply }))
type Answer = { ok: boolean; data: { code: number; msg: string; company?: object } }
/**
 * Vitest moves `vi.mock` above the imports, so a mock used in its factory must be hoisted as well.
 * By default, each name is found in the public pool (code 3).
 */
const { checkCompanyName } = vi.hoisted(() => ({
  checkCompanyName: vi.fn(async (_name: string): Promise<Answer> => ({
    ok: true,
    data: { code: 3, msg: '已存在公海中', company: { id: 7 } },
  })),
}))
vi.mock('../customers.api', () => ({ checkCompanyName, claimFromPool: async () => ({ ok: true }) }))

test('the user is asked once whether to claim a customer, even if he saves right after leaving the name field', async () => {
  // Keeps the question open until the test answers it, so that several checks can overlap.
  let answer!: (yes: boolean) => void
  vi.mocked(confirmed).mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const claimed = vi.fn()
  const { check, takeDecline } = useNameCheck(
    computed(() => ({ name: 'Nordlicht' })),
    claimed,
  )
  const checks = [check(), check()]
  await vi.waitFor(() => expect(confirmed).toHaveBeenCalled())
  answer(false)
  // The third check starts before the answer has been processed, so it still joins the running
  // one.
  await Promise.all([...checks, check()])
  expect(confirmed).toHaveBeenCalledOnce()
  // The first call resets the declined name, so the second finds none, and the check below asks
  // again.
  expect([takeDecline(), takeDecline()]).toEqual([true, false])

  vi.mocked(confirmed).mockResolvedValue(true)
  // Even a successful claim rejects the check: the customer exists now and mustn't be created
  // again.
  await expect(check()).rejects.toThrow('客户已领取')
  expect(claimed).toHaveBeenCalledExactlyOnceWith({ id: 7 })
})

// `first` is the code for the old name and `second` for the new one; 1 means free, 2 is an error
// with `text`.
test.each([
  ['a taken name', 'Free', 2, 1, undefined],
  ['a free name', 'Taken', 1, 2, '您已有此客户'],
])(
  'a late answer about %s doesn’t count for the name that was typed since',
  async (_name, newName, first, second, text) => {
    const answers: ((code: number) => void)[] = []
    const answered = () =>
      new Promise<number>((resolve) => answers.push(resolve)).then((code) => ({ ok: true, data: { code, msg: text! } }))
    checkCompanyName.mockImplementationOnce(answered).mockImplementationOnce(answered)
    const company = ref({ name: 'Former' })
    const { check } = useNameCheck(
      computed(() => company.value),
      vi.fn(),
    )
    const errorText = () =>
      check().then(
        () => undefined,
        ({ message }: Error) => message,
      )
    const late = errorText()
    company.value.name = newName
    const current = errorText()
    answers[1](second)
    expect(await current).toBe(text)
    // The old name's answer comes last. `ask` sees that the name has changed and returns the newer
    // check's result, so both end alike.
    answers[0](first)
    expect(await late).toBe(text)
  },
)
