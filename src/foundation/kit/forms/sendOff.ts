/** The message that is being written, and those that are still being sent. */
export interface Writing {
  text: string
  leaving: string[]
}

/**
 * Sends messages one after the other while the user types the next one. If a message can't be sent, it returns into the field with
 * those after it, before what was typed since.
 */
export async function sendOff(writing: Writing, send: (text: string) => Promise<unknown>) {
  const { text, leaving } = writing
  // The second click of a double one finds the field empty.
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
