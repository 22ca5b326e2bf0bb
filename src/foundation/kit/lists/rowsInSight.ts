import { computed, onBeforeUnmount, shallowReactive, shallowRef, type ShallowRef } from 'vue'
import { hasTime } from './timeSlices'

/** The part of the page that is being printed: its tables draw all their rows. */
export const printed = shallowRef<Element>()

/** Tables with more rows draw only those near the visible ones. */
const longTable = 40
/** Rows that are drawn before the browser has told which ones are visible. */
const firstRows = 12
const margin = '300px'

const drawFunctions = new WeakMap<Element, () => void>()

/** Draws a table's row now, wherever it stands: its fields are there in the next tick. */
export const drawRow = (row?: Element | null) => row && drawFunctions.get(row)?.()

/** The row with the focus stays drawn, and those beside it, where Tab and Enter lead. */
const around = (row?: Element | null) => [row, row?.previousElementSibling, row?.nextElementSibling]
export const drawAround = ({ target }: Event) => around((target as Element).closest('tbody > tr')).forEach(drawRow)

type Key = string | number

/**
 * Of a long table only the rows near those in sight are drawn, however it is scrolled; in place of the others stand empty
 * ones of their height. Where rows have many fields, they come in several stretches of time.
 */
export function useRowsInSight(table: ShallowRef<HTMLElement | undefined>, count: () => number) {
  /** Whether a row is near the visible ones; "forced" rows are drawn at once, wherever they are. */
  const places = shallowReactive(new Map<Key, 'near' | 'far' | 'forced'>())
  const heights = new Map<Key, number>()
  const drawn = new Set<Key>()
  /** Rows that have been near the visible ones; the others are still empty `tr`s. */
  const wasNear = new Set<Key>()
  const wasNearCount = shallowRef(0)
  const isPrinted = computed(() => printed.value?.contains(table.value!))
  const isLong = computed(() => count() > longTable && !isPrinted.value)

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
        // In a hidden tab or panel, rows have no height.
        if (key === undefined || !height) continue
        const wasDrawn = !target.matches('.not-drawn')
        if (wasDrawn) seen.push(height)
        if (isIntersecting) markNear(key, 'near')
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

  function markNear(key: Key, place: 'near' | 'forced') {
    places.set(key, place)
    if (wasNear.has(key)) return
    wasNear.add(key)
    wasNearCount.value++
  }
  const draw = (key: Key) => markNear(key, 'forced')

  return {
    /** False for rows that have never been near the visible ones: an empty `tr` is enough. */
    hasBeenNear(key: Key, index: number) {
      void wasNearCount.value
      return !isLong.value || index < firstRows || wasNear.has(key)
    },

    /** The style of the empty `tr` that stands for a row far from sight; undefined if the row is drawn. */
    emptyStyle(key: Key, index: number) {
      const place = places.get(key) ?? (index < firstRows ? 'near' : 'far')
      const isWanted = place !== 'far' || !isLong.value
      if (isWanted && (drawn.has(key) || place === 'forced' || isPrinted.value || hasTime())) {
        wasNear.add(key)
        return void drawn.add(key)
      }
      drawn.delete(key)
      const height = heights.get(key)
      return { height: height ? `${height}px` : undefined }
    },

    draw,

    /** To be called whenever other rows are drawn, with their keys in order. */
    watch(body: Element, all: Key[]) {
      const before = keys
      keys = new Map([...body.children].map((row, index) => [row, all[index]]))
      for (const row of before.keys()) if (!isLong.value || !keys.has(row)) observer.unobserve(row)
      for (const row of keys.keys()) {
        if (isLong.value) observer.observe(row)
        drawFunctions.set(row, () => draw(keys.get(row)!))
      }
    },
  }
}
