/*
 * Drives `useLoad` with hand-made answers instead of a server. Some tests collect the `resolve`
 * functions of pending requests and settle them in an order of their choice; the others shift
 * prepared answers from a queue, one per request. As `useLoad` fetches as soon as it is called,
 * the first entry belongs to that reading, and `flushPromises` lets it arrive before the next
 * step.
 */
import { flushPromises } from '@vue/test-utils'
import { ref } from 'vue'
import { expect, test } from 'vitest'
import { readEnvelope, type Answer } from '../../server/reply'
import { useLoad } from './useLoad'

test('a detail that turns to another record shows nothing of the former one, and why the service refuses', async () => {
  const id = ref(1)
  const answers: ((answer: Answer<string>) => void)[] = []
  const form: string[] = []
  const record = useLoad(() => new Promise<Answer<string>>((resolve) => answers.push(resolve)), {
    dependsOn: id,
    take: (text) => form.push(text),
  })
  answers[0]({ ok: true, data: 'first' })
  await flushPromises()
  expect(record.data).toBe('first')

  id.value = 2
  await flushPromises()
  expect([record.data, record.busy]).toEqual([undefined, true])
  id.value = 3
  await flushPromises()
  // The request for id 3 is answered before the one for id 2, so 'second' comes too late: it must
  // neither fill `data` nor reach `take`.
  answers[2]({ ok: false, text: 'deleted' })
  answers[1]({ ok: true, data: 'second' })
  await flushPromises()
  expect(record).toMatchObject({ data: undefined, busy: false, refusal: 'deleted' })
  expect(form).toEqual(['first'])
})

test('what was stored and can’t be read again leaves no form that would store it twice', async () => {
  const answers = [async () => ({ ok: true, data: 'old' }), () => Promise.reject(new Error('lost'))]
  const record = useLoad<string>(() => answers.shift()!())
  await flushPromises()
  // Without `onFailure`, a plain `reload` would keep 'old' here; `readStored` empties it.
  await record.readStored()
  expect(record).toMatchObject({ data: undefined, failed: true })
})

test.each(['refused', 'lost'])('figures of another period don’t stay when the answer is %s', async (end) => {
  const failure = async () => (end === 'lost' ? Promise.reject(new Error(end)) : { ok: false, text: end })
  const answers: (() => Promise<Answer<string>>)[] = [async () => ({ ok: true, data: 'May' }), failure]
  const figures = useLoad(() => answers.shift()!(), { onFailure: 'empty' })
  await flushPromises()
  await figures.reload()
  // A refusal is an answer, so `failed` stays false; only a rejected request sets it.
  expect(figures).toMatchObject({ data: undefined, failed: end === 'lost' })
})

test('whoever waits for a reading that a newer one overtakes goes on with it', async () => {
  const answers: ((answer: Answer<string>) => void)[] = []
  const record = useLoad(() => new Promise<Answer<string>>((resolve) => answers.push(resolve)))
  const first = record.reload()
  void record.reload()
  // Index 0 is the reading on creation, 1 is `first` and 2 the newest. The first two are never
  // answered, so `await first` can end only by following the newest.
  answers[2]({ ok: true, data: 'newest' })
  await first
  expect(record.data).toBe('newest')
})

test('an answer without data says that there is none; where nobody was asked, nothing is said', async () => {
  const answers: Answer<string>[] = [readEnvelope<string>({ state_code: 1 }), { ok: true }]
  const record = useLoad(async () => answers.shift()!)
  await flushPromises()
  expect(record.refusal).toBe('暂无数据')
  await record.reload()
  // The second answer has no `kind`, so the text of the first is cleared and none replaces it.
  expect(record.refusal).toBe('')
})
