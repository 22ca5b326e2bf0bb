// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils'
import { ElMessageBox } from 'element-plus'
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { LostRequest } from '../../server/send'
import { $tmMessage } from '../../util/toast'
import { useSubmit } from './useSubmit'
import { confirmLeave } from './useUnsaved'

test('a second click on a row does nothing, one on another row waits its turn', async () => {
  // Collects the function that ends each run, so the test decides when a save is finished.
  const ends: (() => void)[] = []
  const begun: number[] = []
  const { busy, busyWith, submit } = useSubmit(async ({ id }: { id: number }) => {
    begun.push(id)
    await new Promise<void>((end) => ends.push(end))
  })
  void submit({ id: 1 })
  void submit({ id: 1 })
  // Each call passes a new object, so the row can't be recognised by object identity.
  void submit({ id: 2 })
  await flushPromises()
  expect(begun).toEqual([1])
  ends.shift()!()
  await flushPromises()
  expect(begun).toEqual([1, 2])
  expect([1, 2].map((id) => busyWith({ id }))).toEqual([false, true])
  expect(busy.value).toBe(true)
  ends.shift()!()
  await flushPromises()
  expect(busy.value).toBe(false)
})

test('whoever clicks until something happens turns no switch back', async () => {
  vi.useFakeTimers()
  let on = false
  const { submit } = useSubmit(async () => {
    await new Promise((answer) => setTimeout(answer, 1500))
    on = !on
  })
  // The clicks come at 0, 560, 1120 and 1680 ms, and the action ends at 1500. The last click thus
  // comes 180 ms after the switch has turned and must still count as one of the same series.
  for (let clicks = 0; clicks < 4; clicks++) {
    void submit()
    await vi.advanceTimersByTimeAsync(560)
  }
  await vi.advanceTimersByTimeAsync(2000)
  expect(on).toBe(true)
  void submit()
  await vi.advanceTimersByTimeAsync(2000)
  expect(on).toBe(false)
  vi.useRealTimers()
})

test.each([
  ['a record', 0, {}, true],
  ['a record that a proxy lost', 502, {}, true],
  ['a record that the service refused', 404, {}, false],
  ['a question', 0, { readOnly: true }, false],
])('after %s was lost (%i), the next click asks first: %s', async (_what, status, about, asks) => {
  const action = vi.fn(async () => ({}) as unknown)
  action.mockRejectedValueOnce(new LostRequest('offer/save', status, about))
  const ask = vi
    .spyOn(ElMessageBox, 'confirm')
    .mockReset()
    .mockRejectedValueOnce('cancel')
    .mockResolvedValue('confirm' as never)
  const { submit } = useSubmit(action)
  // Where a question is due, the second click is cancelled and leaves the count at 1, and the
  // third is confirmed. That run succeeds, so the fourth asks nothing: two questions in all.
  for (const calls of asks ? [1, 1, 2, 3] : [1, 2, 3]) {
    await submit()
    expect(action).toHaveBeenCalledTimes(calls)
  }
  expect(ask).toHaveBeenCalledTimes(asks ? 2 : 0)
})

test('of a lost request its screen’s own text is read', async () => {
  const { submit } = useSubmit(() => Promise.reject(new LostRequest('offer/save', 0, { text: '保存失败' })))
  await submit()
  expect(document.querySelector('.el-message:last-of-type')!.textContent).toBe('保存失败')
})

test('leaving a form that is just being saved asks only if it stays unsaved', async () => {
  const ask = vi.spyOn(ElMessageBox, 'confirm').mockReset().mockRejectedValue('cancel')
  let unsaved = true
  let end = () => {}
  const { submit } = useSubmit(() => new Promise<void>((ended) => (end = ended)))
  void submit()
  const left = confirmLeave(() => unsaved)
  // Changes before the save ends, so the answer depends on `confirmLeave` looking again afterwards
  // and not on what it saw when called.
  unsaved = false
  end()
  expect(await left).toBe(true)
  expect(ask).not.toHaveBeenCalled()
  expect(await confirmLeave(() => true)).toBe(false)
})

test('a slow save answers the question that came before it, and one whose form is gone holds nobody up', async () => {
  vi.useFakeTimers()
  const ask = vi
    .spyOn(ElMessageBox, 'confirm')
    .mockReset()
    .mockReturnValue(new Promise(() => {}))
  let unsaved = true
  let end = () => {}
  const scope = effectScope()
  const save = () => scope.run(() => useSubmit(() => new Promise<void>((ended) => (end = ended))))!.submit()
  void save()
  const left = confirmLeave(() => unsaved)
  // Long enough for `confirmLeave` to stop waiting for the save and ask, while the save is still
  // running.
  await vi.advanceTimersByTimeAsync(3000)
  expect(ask).toHaveBeenCalledOnce()
  unsaved = false
  end()
  expect(await left).toBe(true)

  void save()
  // The save never ends, but its scope is gone. The question must therefore come without any time
  // passing, as the second one of this test.
  scope.stop()
  await vi.advanceTimersByTimeAsync(0)
  void confirmLeave(() => true)
  await vi.advanceTimersByTimeAsync(0)
  expect(ask).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})

test('errors and long messages of the last try go when the next one begins, and one that stays does not', async () => {
  // A closed message stays in the document while it fades out, so those already leaving aren't
  // counted.
  const shown = () => document.querySelectorAll('.el-message:not(.el-message-fade-leave-active)').length
  $tmMessage('WhatsApp', 'error', 0)
  $tmMessage('女士乐福鞋, '.repeat(30), 'warning', 6000)
  const { submit } = useSubmit(vi.fn().mockRejectedValueOnce(new LostRequest('', 404)).mockResolvedValue({}))
  await submit()
  // The long warning went when this try began; the message with duration 0 and the new error
  // remain. The next try removes the error and leaves one.
  await vi.waitFor(() => expect(shown()).toBe(2))
  await submit()
  await vi.waitFor(() => expect(shown()).toBe(1))
})
