import { computed, onBeforeUnmount, shallowReactive, shallowRef, type ShallowRef } from 'vue'

/** What is being put on paper: the tables in it draw all their rows. */
export const printed = shallowRef<Element>()

/** From so many rows on, those far from sight aren't drawn; so many are before anybody knows where they stand. */
const worthIt = 40
const first = 24
const margin = '500px'

const calls = new WeakMap<Element, () => void>()

/** Draws a table's row now, wherever it stands: its fields are there in the next tick. */
export const callRow = (row?: Element | null) => row && calls.get(row)?.()

/** The row in which the keyboard is stays, and the next ones, where Tab and Enter lead. */
const around = (row?: Element | null) => [row, row?.previousElementSibling, row?.nextElementSibling]
export const callAround = ({ target }: Event) => around((target as Element).closest('tbody > tr')).forEach(callRow)

type Key = string | number

/**
 * Of a long table only the rows near those in sight are drawn, however it is scrolled; in place of the others stand empty
 * ones of their height.
 */
export function useRowsInSight(table: ShallowRef<HTMLElement | undefined>, count: () => number) {
  /** Rows that were seen to be near or far. */
  const near = shallowReactive(new Map<Key, boolean>())
  const heights = new Map<Key, number>()
  const windowed = computed(() => count() > worthIt && !printed.value?.contains(table.value!))

  let keys = new Map<Element, Key>()
  const observer = new IntersectionObserver(
    (entries) => {
      const focused = around(document.activeElement?.closest('tr'))
      const drawn: number[] = []
      for (const {
        target,
        isIntersecting,
        boundingClientRect: { height },
      } of entries) {
        const key = keys.get(target)
        // Nothing has a height in what is put away.
        if (key === undefined || !height) continue
        const wasDrawn = !target.matches('.away')
        if (wasDrawn) drawn.push(height)
        if (isIntersecting) near.set(key, true)
        else if (!focused.includes(target)) {
          if (wasDrawn) heights.set(key, height)
          near.set(key, false)
        }
      }
      if (!drawn.length) return
      const average = drawn.reduce((sum, height) => sum + height, 0) / drawn.length
      table.value?.style.setProperty('--row', `${average}px`)
    },
    { rootMargin: margin, scrollMargin: margin },
  )
  onBeforeUnmount(() => observer.disconnect())

  return {
    /** Whether a row is left out for now, and its height as far as it is known. */
    away(key: Key, index: number) {
      if (!windowed.value || (near.get(key) ?? index < first)) return
      const height = heights.get(key)
      return { height: height ? `${height}px` : undefined }
    },

    draw: (key: Key) => void near.set(key, true),

    /** To be called whenever other rows are drawn, with their keys in order. */
    watch(body: Element, all: Key[]) {
      const rows = windowed.value ? [...body.children] : []
      const before = keys
      keys = new Map(rows.map((row, index) => [row, all[index]]))
      for (const row of before.keys()) if (!keys.has(row)) observer.unobserve(row)
      for (const [row, key] of keys) {
        if (before.has(row)) continue
        observer.observe(row)
        calls.set(row, () => near.set(keys.get(row) ?? key, true))
      }
    },
  }
}
