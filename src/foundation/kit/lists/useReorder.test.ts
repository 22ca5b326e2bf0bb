/*
 * Drives the arrow-key handler without a component and answers each store by hand, so that queued,
 * stored and refused moves can be checked one at a time.
 */
import { flushPromises } from '@vue/test-utils'
import { ref } from 'vue'
import { expect, test } from 'vitest'
import { useReorder } from './useReorder'

test('moves show at once and are stored one after the other; a refused one takes back what came after the last stored', async () => {
  const rows = ref(['a', 'b', 'c', 'd'])
  const answers: ((ok: boolean) => void)[] = []
  const sent: string[] = []
  const order = useReorder(rows, (moved, replaced, all) => {
    sent.push(`${moved}>${replaced} ${all.join('')}`)
    return new Promise((resolve) => answers.push((ok) => resolve({ ok })))
  })
  const down = (index: number) =>
    order.handle(index).onKeydown({ key: 'ArrowDown', preventDefault() {} } as KeyboardEvent)
  // The fourth press does nothing, as "a" is already last.
  for (const index of [0, 1, 2, 3]) down(index)
  expect([rows.value.join(''), sent]).toEqual(['bcda', ['a>b bacd']])
  answers[0](true)
  await flushPromises()
  expect(sent[1]).toBe('a>c bcad')
  rows.value = rows.value.filter((row) => row !== 'd')
  // The first answer made "bacd" the stored order, so "bca" is sorted back to "bac"; the third
  // move is dropped unsent.
  answers[1](false)
  await flushPromises()
  expect([rows.value.join(''), sent.length]).toEqual(['bac', 2])
  down(0)
  expect(sent[2]).toBe('b>a abc')
})
