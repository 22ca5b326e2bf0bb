/*
 * Checks which screen flags follow from the numeric rights of the logged-in user, and that flags
 * already handed out stay as they were. Each test first replaces `session.user`, which `useRights`
 * reads when called.
 */
import { expect, test } from 'vitest'
import { useRights } from './rights'
import { session, type SessionUser } from './session'

const logIn = (...auths: number[]) => (session.user = { auths, roles: [] } as unknown as SessionUser)
/**
 * Names come in the order in which `useRights` declares them, so the expected lists must keep that
 * order.
 */
const trueFlags = () =>
  Object.entries(useRights())
    .filter(([, flag]) => flag)
    .map(([name]) => name)

test.each([
  [[], []],
  [[116], ['isAdmin']],
  [[305], ['isSale', 'isxiaoshou']],
  [[1001], ['isSaleManger']],
  [[1002], ['isSaleManger']],
  [
    [406, 504],
    ['isMerchandiser', 'isSensitive', 'isgendan'],
  ],
  [
    [501, 804],
    ['ischanpin', 'isgongyingshangguanli'],
  ],
  [
    [604, 801],
    ['isFinance', 'isPurchase', 'iscaiwu', 'iscaigou'],
  ],
])('rights %j give %j', (auths, flags) => {
  logIn(...auths)
  expect(trueFlags()).toEqual(flags)
})

test('renewed rights count only for screens that are opened later', () => {
  logIn()
  const open = useRights()
  logIn(604)
  expect([open.isFinance, useRights().isFinance]).toEqual([false, true])
})
