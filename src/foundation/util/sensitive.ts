let entries: Promise<Set<string>> | undefined

/** The list belongs to the installation: entries separated by "|", line breaks between them don't count. */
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

/** Whether a search refuses the keyword: only when it equals an entry, letter by letter. */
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
