// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { useSubmit } from './useSubmit'

test('a second click on a row does nothing, one on another row waits its turn', async () => {
  const ends: (() => void)[] = []
  const begun: number[] = []
  const { busy, submit } = useSubmit(async ({ id }: { id: number }) => {
    begun.push(id)
    await new Promise<void>((end) => ends.push(end))
  })
  void submit({ id: 1 })
  void submit({ id: 1 })
  void submit({ id: 2 })
  await flushPromises()
  expect(begun).toEqual([1])
  ends.shift()!()
  await flushPromises()
  expect(begun).toEqual([1, 2])
  expect(busy.value).toBe(true)
  ends.shift()!()
  await flushPromises()
  expect(busy.value).toBe(false)
})
