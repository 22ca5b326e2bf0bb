import { computed, onBeforeUnmount, shallowReactive, shallowRef, type ShallowRef } from 'vue'
import { hasTime } from './timeSlices'

/** What is being put on paper: the tables in it draw all their rows. */
export const printed = shallowRef<Element>()

/** From so many rows on, those far from sight aren't drawn; so many are before anybody knows where they stand. */
const worthIt = 40
const first = 12
const margin = '300px'

const calls = new WeakMap<Element, () => void>()

/** Draws a table's row now, wherever it stands: its fields are there in the next tick. */
export const callRow = (row?: Element | null) => row && calls.get(row)?.()

/** The row in which the keyboard is stays, and the next ones, where Tab and Enter lead. */
const around = (row?: Element | null) => [row, row?.previousElementSibling, row?.nextElementSibling]
export const callAround = ({ target }: Event) => around((target as Element).closest('tbody > tr')).forEach(callRow)

type Key = string | number

/**
 * Of a long table only the rows near those in sight are drawn, however it is scrolled; in place of the others stand empty
 * ones of their height. Where rows have many fields, they come in several stretches of time.
 */
export function useRowsInSight(table: ShallowRef<HTMLElement | undefined>, count: () => number) {
  /** Where rows were seen to be, or that they are needed at once. */
  const places = shallowReactive(new Map<Key, 'near' | 'far' | 'called'>())
  const heights = new Map<Key, number>()
  const drawn = new Set<Key>()
  /** Rows that somebody came near to; the others are mere places. */
  const met = new Set<Key>()
  const meetings = shallowRef(0)
  const isPrinted = computed(() => printed.value?.contains(table.value!))
  const isLong = computed(() => count() > worthIt && !isPrinted.value)

  let keys = new Map<Element, Key>()
  const observer = new IntersectionObserver(
    (entries) => {
      const focused = around(document.activeElement?.closest('tr'))
      const seen: number[] = []
      for (const {
        target,
        isIntersecting,
        boundingClientRect: { height },
      } of entries) {
        const key = keys.get(target)
        // Nothing has a height in what is put away.
        if (key === undefined || !height) continue
        const wasDrawn = !target.matches('.not-drawn')
        if (wasDrawn) seen.push(height)
        if (isIntersecting) meet(key, 'near')
        else if (!focused.includes(target)) {
          if (wasDrawn) heights.set(key, height)
          places.set(key, 'far')
        }
      }
      if (!seen.length) return
      const average = seen.reduce((sum, height) => sum + height, 0) / seen.length
      table.value?.style.setProperty('--row', `${average}px`)
    },
    { rootMargin: margin, scrollMargin: margin },
  )
  onBeforeUnmount(() => observer.disconnect())

  function meet(key: Key, place: 'near' | 'called') {
    places.set(key, place)
    if (met.has(key)) return
    met.add(key)
    meetings.value++
  }
  const call = (key: Key) => meet(key, 'called')

  return {
    /** False as long as a row needs no more than its place. */
    isMet(key: Key, index: number) {
      void meetings.value
      return !isLong.value || index < first || met.has(key)
    },

    /** Whether a row is left out for now, and its height as far as it is known. */
    away(key: Key, index: number) {
      const place = places.get(key) ?? (index < first ? 'near' : 'far')
      const isWanted = place !== 'far' || !isLong.value
      if (isWanted && (drawn.has(key) || place === 'called' || isPrinted.value || hasTime())) {
        met.add(key)
        return void drawn.add(key)
      }
      drawn.delete(key)
      const height = heights.get(key)
      return { height: height ? `${height}px` : undefined }
    },

    call,

    /** To be called whenever other rows are drawn, with their keys in order. */
    watch(body: Element, all: Key[]) {
      const before = keys
      keys = new Map([...body.children].map((row, index) => [row, all[index]]))
      for (const row of before.keys()) if (!isLong.value || !keys.has(row)) observer.unobserve(row)
      for (const row of keys.keys()) {
        if (isLong.value) observer.observe(row)
        calls.set(row, () => call(keys.get(row)!))
      }
    },
  }
}
