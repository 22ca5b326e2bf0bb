/*
 * Checks that `getOrgset` sends its request only after a running `updateOrgset` has been answered,
 * using a fake service that holds the write back.
 */
import { expect, test, vi } from 'vitest'
import { $http } from './http'
import { getOrgset, updateOrgset } from './orgset'

test('rules that are read while one is being stored already contain it', async () => {
  let checkPayment = 0
  let store = () => {}
  vi.spyOn($http, 'get').mockImplementation(async (path) => {
    if (path.startsWith('setting/updateOrgset')) await new Promise<void>((resolve) => (store = resolve))
    return { kind: 'data', ok: true, data: { checkPayment } }
  })
  void updateOrgset('checkPayment', 1)
  const read = getOrgset()
  // A read that hadn't waited would already have picked up 0.
  checkPayment = 1
  store()
  expect((await read).data).toEqual({ checkPayment: 1 })
})
