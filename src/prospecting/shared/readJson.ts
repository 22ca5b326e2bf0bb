/** What a record keeps as JSON; nothing where it is empty or can't be read. */
export function readJson<T>(text?: string | null): T | undefined {
  try {
    return (text && JSON.parse(text)) || undefined
  } catch {
    return undefined
  }
}
