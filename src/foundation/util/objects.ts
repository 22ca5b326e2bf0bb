/** { a: 1, b: '&' } → "?a=1&b=%26", without members that are undefined or null. */
export function queryText(query: object) {
  const pairs = Object.entries(query).filter(([, value]) => value !== undefined && value !== null)
  return '?' + pairs.map(([key, value]) => `${key}=${encodeURIComponent(String(value))}`).join('&')
}

/** A deep copy. Files are shared, since their content can't change. */
function copy(value: unknown, missing: null | undefined, exclude: readonly string[] = []): unknown {
  if (value === undefined) return missing
  if (value === null || typeof value !== 'object' || value instanceof Blob) return value
  if (value instanceof Date) return new Date(value)
  if (Array.isArray(value)) return value.map((element) => copy(element, missing))
  const members = Object.entries(value).filter(([name]) => !exclude.includes(name))
  return Object.fromEntries(members.map(([name, member]) => [name, copy(member, missing)]))
}

export function deepClone<T>(value: T, exclude?: readonly string[]): T {
  return copy(value, undefined, exclude) as T
}

/** Like `deepClone`, but null and undefined become an empty object, and members that are undefined become null. */
export function cloneWithNulls<T>(value: T, exclude?: readonly string[]): T {
  return copy(value ?? {}, null, exclude) as T
}

/** With `allValues`, an object counts as empty if all its members are. */
export function isEmptyObj(object?: object | null, allValues = false): boolean {
  for (const name in object) if (!allValues || object[name as keyof typeof object]) return false
  return true
}

export function getPropertyInsensitive(object: object | null | undefined, key: string | null | undefined): unknown {
  if (!object || !key) return undefined
  return Object.entries(object).find(([name]) => name.toLowerCase() === key.toLowerCase())?.[1]
}

export function query2Obj(query?: string | null): Record<string, string | undefined> {
  if (!query) return {}
  return Object.fromEntries(
    query.split('&').map((pair) => {
      const [name, value] = pair.split('=')
      return [name, value]
    }),
  )
}

/** The query of the page's address, decoded. */
export function GetRequestQuery(): Record<string, string | undefined> {
  const query = query2Obj(location.search.slice(1))
  for (const [name, value] of Object.entries(query)) query[name] = value && decode(value)
  return query
}

function decode(text: string) {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}
