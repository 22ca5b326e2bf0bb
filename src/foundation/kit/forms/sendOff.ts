/** A message that is being written, and those before it that are on their way. */
export interface Writing {
  text: string
  leaving: string[]
}

/**
 * Sends what was written, one message after the other, while the next one is being typed. If one doesn't leave, it comes
 * back with those behind it, before what was typed since.
 */
export async function sendOff(writing: Writing, send: (text: string) => Promise<unknown>) {
  const { text, leaving } = writing
  // A second press means nothing.
  if (leaving.length && !text.trim()) return
  leaving.push(text)
  writing.text = ''
  if (leaving.length > 1) return
  try {
    while (leaving.length && (await send(leaving[0]))) leaving.shift()
  } finally {
    writing.text = [...leaving.splice(0), writing.text].filter(Boolean).join('\n')
  }
}
