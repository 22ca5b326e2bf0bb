const isPartOfTable = (element: Element) => element.matches('thead, tbody')

/** The first thing in `parent` that ends below `limit`, and is small enough to stay whole: a row, a line, a paragraph. */
function firstBelow(parent: Element, limit: number, whole: number): HTMLElement | undefined {
  for (const child of parent.children as HTMLCollectionOf<HTMLElement>) {
    const { height, bottom } = child.getBoundingClientRect()
    if (!height || bottom <= limit) continue
    // Sums stay together.
    if (child.matches('tfoot')) return child.firstElementChild as HTMLElement
    if (child.matches('tr') || !child.childElementCount) return child
    if (height < whole && !isPartOfTable(child)) return child
    const found = firstBelow(child, limit, whole)
    // A table's head doesn't end a page.
    return child.matches('table') && found?.matches('tbody > :first-child') ? child : found
  }
}

/** Room of this height above the element; on the new page a row stands under its table's head again. */
function pushDown(element: HTMLElement, height: number): Element[] {
  if (!element.matches('tr')) {
    const room = document.createElement('div')
    room.style.height = `${height}px`
    element.before(room)
    return [room]
  }
  const room = document.createElement('tr')
  const cell = room.insertCell()
  cell.colSpan = 99
  cell.style.cssText = `height: ${height}px; padding: 0; border-width: 0`
  const head = element.closest('tbody') && element.closest('table')?.tHead
  const again = [...(head?.rows ?? [])].map((row) => row.cloneNode(true) as Element)
  element.before(room, ...again)
  return [room, ...again]
}

/**
 * Nothing is cut in two where a page ends (all in pixels): what stands there begins the next page, below its margin. Gives
 * the way to undo it.
 */
export function breakPages(region: HTMLElement, pageHeight: number, margin: number): () => void {
  const added: Element[] = []
  const { top } = region.getBoundingClientRect()
  for (let edge = top + pageHeight - margin; edge < top + region.offsetHeight + margin; edge += pageHeight) {
    const cut = firstBelow(region, edge - margin, pageHeight / 5)
    const room = cut ? edge + margin - cut.getBoundingClientRect().top : 0
    if (room > 0) added.push(...pushDown(cut!, room))
  }
  return () => added.forEach((element) => element.remove())
}
