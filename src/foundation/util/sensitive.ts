let entries: Promise<Set<string>> | undefined

/** Reads the list that is installed with the client. Entries are separated by "|"; line breaks are ignored. */
async function readEntries() {
  const reply = await fetch(`${import.meta.env.BASE_URL}static/sensitive-words.txt`)
  if (!reply.ok) throw new Error(`the list of sensitive words can't be read (${reply.status})`)
  const text = await reply.text()
  return new Set(
    text
      .split('|')
      .map((entry) => entry.trim())
      .filter(Boolean),
  )
}

/** Whether the keyword must not be searched for: it equals an entry of the list exactly. */
export async function isSensitiveWord(keyword: string): Promise<boolean> {
  entries ??= readEntries()
  try {
    return (await entries).has(keyword)
  } catch (error) {
    console.error(error)
    entries = undefined
    return false
  }
}
