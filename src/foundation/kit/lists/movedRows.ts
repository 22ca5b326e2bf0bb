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
  let lastInput: { list: Element | null; at: number } | undefined
  for (const type of ['pointerdown', 'pointerup', 'keydown', 'wheel'] as const)
    window.addEventListener(
      type,
      ({ target, timeStamp }) => (lastInput = { list: listOf(target), at: timeStamp }),
      true,
    )

  function ignoreClicks(list: Element, movedAt: number) {
    const expected = lastInput?.list === list ? delays.click : delays.glance
    const isByUser = lastInput && movedAt - lastInput.at < expected
    if (!isByUser) return list.animate({ pointerEvents: ['none', 'none'] }, delays.glance)
  }

  if (!PerformanceObserver.supportedEntryTypes.includes('layout-shift')) return watchPointedRow(ignoreClicks)

  let pointedList: Element | null = null
  window.addEventListener('pointermove', ({ target }) => (pointedList = listOf(target)), true)
  new PerformanceObserver((shifts) => {
    for (const { sources, startTime } of shifts.getEntries() as LayoutShift[])
      if (pointedList && sources.some(({ node }) => listOf(node) === pointedList)) ignoreClicks(pointedList, startTime)
  }).observe({ type: 'layout-shift' })
}

/** In browsers without the report: looks after each change of the page whether another row has come under the pointer. */
function watchPointedRow(ignoreClicks: (list: Element, movedAt: number) => Animation | undefined) {
  const addedAt = new WeakMap<Node, number>()
  let pointer = { x: -1, y: -1 }
  function findPointed() {
    const target = document.elementFromPoint(pointer.x, pointer.y)
    const row = target?.closest('tr, li, [role=row], [role=listitem], [role=treeitem]')
    return { row, list: listOf(row), since: (row && addedAt.get(row)) ?? 0 }
  }
  let pointed = findPointed()
  let frame = 0

  function look() {
    frame = 0
    const before = pointed
    const now = findPointed()
    // Something lies over the list, or the list takes no clicks at the moment.
    if (!now.list) return
    pointed = now
    if (now.list !== before.list || now.row === before.row) return
    // Rows of a search or of the next page take clicks at once, also while they are still being drawn.
    const time = performance.now()
    const isNew = ({ since }: typeof now) => time - since < delays.click
    if (isNew(before) || (isNew(now) && !before.row!.isConnected)) return
    ignoreClicks(now.list, time)?.addEventListener('finish', look)
  }

  window.addEventListener(
    'pointermove',
    ({ x, y }) => {
      // The rows may have moved since the pointer was at its former place.
      if (frame) look()
      pointer = { x, y }
      pointed = findPointed()
    },
    true,
  )
  window.addEventListener('scroll', () => (pointed = findPointed()), true)
  new MutationObserver((changes) => {
    for (const { addedNodes } of changes) for (const node of addedNodes) addedAt.set(node, performance.now())
    frame ||= requestAnimationFrame(look)
  }).observe(document.body, { subtree: true, childList: true, attributes: true, characterData: true })
}
