/*
 * Checks how `together` joins pending answers into one: a field without a request stays undefined,
 * and a refusal takes the place of the whole result.
 */
import { expect, test } from 'vitest'
import { together } from './together'

const answer = <T>(data: T) => Promise.resolve({ ok: true, data })

test('a form opens with all that it asked for, or says what is missing', async () => {
  const lists = answer(['USD'])
  expect(await together({ lists, stored: undefined })).toEqual({
    ok: true,
    data: { lists: ['USD'], stored: undefined },
  })
  const refused = Promise.resolve({ ok: false, text: 'gone' })
  expect(await together({ lists, stored: refused })).toEqual({ ok: false, text: 'gone' })
  // Data of null counts as missing, although its answer was ok.
  expect((await together({ lists, stored: answer(null) })).ok).toBe(false)
})
