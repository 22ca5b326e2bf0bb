/*
 * Checks that messages sent in quick succession leave one by one, and that unsent ones return to
 * the field.
 */
import { expect, test } from 'vitest'
import { sendOff, type Writing } from './sendOff'

/** Types and sends each of these before the first has an answer, then begins one more. */
async function write(typed: string[], answers: unknown[]) {
  const writing: Writing = { text: '', leaving: [] }
  const sent: string[] = []
  const ends = typed.map((text) => {
    writing.text += text
    return sendOff(writing, async (message) => {
      sent.push(message)
      // The answer waits for a timer, so all messages are queued before the first one is settled.
      await new Promise((resolve) => setTimeout(resolve))
      return answers.shift()
    })
  })
  writing.text += 'and'
  await Promise.all(ends)
  return [sent, writing]
}

// In the second case 'b' is refused, so 'c' is never sent and both return before 'and'.
test.each<[string, string[], unknown[], string[], string]>([
  ['each is sent by itself, in turn', ['a', 'b', ''], [true, true], ['a', 'b'], 'and'],
  ['what fails comes back, with all behind it', ['a', 'b', 'c'], [true, false], ['a', 'b'], 'b\nc\nand'],
])('messages written fast: %s', async (_case, typed, answers, sent, text) =>
  expect(await write(typed, answers)).toEqual([sent, { text, leaving: [] }]),
)
