/*
 * Checks which ticks survive an action, run directly or through a dialog. The work swaps the ticks
 * while it runs, and `{ ...a }` is a new object, so the row handed over at the start must be found
 * again by its id. The toast is mocked, so the message for an empty selection can be asserted.
 */
import { expect, test, vi } from 'vitest'
import { $mMessage } from '../../util/toast'
import { useSelectedRows } from './useSelectedRows'

vi.mock('../../util/toast', () => ({ $mMessage: vi.fn() }))

const [a, b] = [{ id: 1 }, { id: 2 }]

test.each([
  ['done', true, [b]],
  ['stored', { ok: true }, [b]],
  ['refused', { ok: false }, [a, b]],
  ['cancelled', false, [a, b]],
])('what is %s leaves ticked only what the user still means', async (_end, outcome, left) => {
  const { ticked, runOnSelected } = useSelectedRows<{ id: number }>(['请先选中'])
  ticked.value = [a]
  await runOnSelected(async () => {
    // Meanwhile the list was read again, and another row was ticked.
    ticked.value = [{ ...a }, b]
    return outcome
  })
  expect(ticked.value).toEqual(left)
})

test('a dialog unticks its rows once its work is done, not when the user closes it', () => {
  const { ticked, takenRows, takeSelected, releaseRows } = useSelectedRows<{ id: number }>(['请先选中', 'error'])
  expect(takeSelected()).toBe(false)
  expect($mMessage).toHaveBeenCalledWith('请先选中', 'error')
  ticked.value = [a, b]
  // The order matters: `false` keeps both ticks, so the second round can take them again before
  // `true` clears them.
  for (const [done, left] of [
    [false, [a, b]],
    [true, []],
  ] as const) {
    expect(takeSelected()).toBe(true)
    releaseRows(done)
    expect([takenRows.value, ticked.value]).toEqual([undefined, left])
  }
})
