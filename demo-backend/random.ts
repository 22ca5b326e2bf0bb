let state = 0

/** Every area's seeding begins with this, so that everybody sees the same company, however often a process seeds. */
export function restartRandom() {
  state = 20240301
}

/** The next number of the row, from 0 up to 1. */
export function random() {
  state = (state + 0x6d2b79f5) | 0
  let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
  mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
  return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
}

/** A whole number; both ends are possible. */
export const between = (low: number, high: number) => low + Math.floor(random() * (high - low + 1))
export const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]
/** Several different ones, in their order. */
export function pickSome<T>(list: readonly T[], count: number): T[] {
  const chosen = new Set<T>()
  while (chosen.size < Math.min(count, new Set(list).size)) chosen.add(pick(list))
  return list.filter((one) => chosen.has(one))
}
