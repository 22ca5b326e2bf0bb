/*
 * Checks that `combineAnswers` joins the answers by name, and fails as a whole when one of them
 * brings no data.
 */
import { expect, test } from 'vitest'
import { combineAnswers } from './combineAnswers'

const answer = <T>(data: T) => Promise.resolve({ ok: true, data })

test('a form opens with all that it asked for, or says what is missing', async () => {
  const lists = answer(['USD'])
  expect(await combineAnswers({ lists, stored: undefined })).toEqual({
    ok: true,
    data: { lists: ['USD'], stored: undefined },
  })
  const refused = Promise.resolve({ ok: false, text: 'gone' })
  expect(await combineAnswers({ lists, stored: refused })).toEqual({ ok: false, text: 'gone' })
  // An answer that is `ok` but holds null counts as missing too.
  expect((await combineAnswers({ lists, stored: answer(null) })).ok).toBe(false)
})
