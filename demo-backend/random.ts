let state = 0

/**
 * Restarts the random numbers for the record with this key. The example records are then the same after every start,
 * and an additional record doesn't change the others.
 */
export function restartRandom(key = '') {
  state = 20240301
  for (const sign of key) state = (Math.imul(state, 31) + sign.codePointAt(0)!) | 0
}

/** The next random number, from 0 up to 1. */
export function random() {
  state = (state + 0x6d2b79f5) | 0
  let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
  mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
  return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
}

/** A whole number; both ends are possible. */
export const randomBetween = (low: number, high: number) => low + Math.floor(random() * (high - low + 1))
export const randomBelow = (end: number) => randomBetween(0, end - 1)
/** A time in office hours. */
export const timeOfDay = () =>
  `${String(8 + randomBelow(10)).padStart(2, '0')}:${String(randomBelow(60)).padStart(2, '0')}`
export const randomItem = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]
/** Several different entries of the list, in the list's order. */
export function pickSome<T>(list: readonly T[], count: number): T[] {
  const chosen = new Set<T>()
  while (chosen.size < Math.min(count, new Set(list).size)) chosen.add(randomItem(list))
  return list.filter((one) => chosen.has(one))
}
