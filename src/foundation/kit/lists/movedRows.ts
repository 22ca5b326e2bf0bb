import { delays } from '../interaction/delays'

/** The browser's report on visible elements that have moved; not every browser has it. */
interface LayoutShift extends PerformanceEntry {
  sources: { node: Node | null }[]
}

/** What holds rows, one record below the other. */
const listOf = (node: unknown) =>
  node instanceof Element ? node.closest('tbody, ul, [role=list], [role=grid], [role=tree]') : null

/**
 * When a late answer moves the rows under the pointer, their list takes no click for a moment: it was meant for the record that
 * stood there. Rows that the user moves himself take clicks at once, as when he turns a calendar's page.
 */
export function ignoreClicksOnMovedRows() {
  let pointedList: Element | null = null
  window.addEventListener('pointermove', ({ target }) => (pointedList = listOf(target)), true)

  let lastInput: { list: Element | null; at: number } | undefined
  for (const type of ['pointerdown', 'pointerup', 'keydown', 'wheel'] as const)
    window.addEventListener(
      type,
      ({ target, timeStamp }) => (lastInput = { list: listOf(target), at: timeStamp }),
      true,
    )

  new PerformanceObserver((shifts) => {
    for (const { sources, startTime } of shifts.getEntries() as LayoutShift[]) {
      const expected = lastInput?.list === pointedList ? delays.click : delays.glance
      const isByUser = lastInput && startTime - lastInput.at < expected
      if (pointedList && !isByUser && sources.some(({ node }) => listOf(node) === pointedList))
        pointedList.animate({ pointerEvents: ['none', 'none'] }, delays.glance)
    }
  }).observe({ type: 'layout-shift' })
}
