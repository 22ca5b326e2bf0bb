/*
 * Checks that finished work unticks just the rows it began with, while refused or cancelled work
 * leaves the ticks alone. The dialog test runs the same rule through `begin` and `end`, starting
 * with nothing ticked, where `begin` must give false and show the message.
 */
import { expect, test, vi } from 'vitest'
import { $mMessage } from '../../util/toast'
import { useTicked } from './useTicked'

vi.mock('../../util/toast', () => ({ $mMessage: vi.fn() }))

const [a, b] = [{ id: 1 }, { id: 2 }]

test.each([
  ['done', true, [b]],
  ['stored', { ok: true }, [b]],
  ['refused', { ok: false }, [a, b]],
  ['cancelled', false, [a, b]],
])('what is %s leaves ticked only what the user still means', async (_end, outcome, left) => {
  const { ticked, act } = useTicked<{ id: number }>(['请先选中'])
  ticked.value = [a]
  await act(async () => {
    // Meanwhile the list was read again, and another row was ticked.
    ticked.value = [{ ...a }, b]
    return outcome
  })
  expect(ticked.value).toEqual(left)
})

test('a dialog unticks its rows once its work is done, not when the user closes it', () => {
  const { ticked, about, begin, end } = useTicked<{ id: number }>(['请先选中', 'error'])
  expect(begin()).toBe(false)
  expect($mMessage).toHaveBeenCalledWith('请先选中', 'error')
  ticked.value = [a, b]
  // The unfinished round comes first: it leaves a and b ticked, without which the second `begin`
  // would find nothing.
  for (const [done, left] of [
    [false, [a, b]],
    [true, []],
  ] as const) {
    expect(begin()).toBe(true)
    end(done)
    expect([about.value, ticked.value]).toEqual([undefined, left])
  }
})
