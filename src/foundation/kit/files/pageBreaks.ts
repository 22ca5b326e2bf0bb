const isPartOfTable = (element: Element) => element.matches('thead, tbody')
const isText = (node: Node): node is Text => node instanceof Text && !!node.data.trim()

/** The first element in `parent` that ends below `limit` and is small enough to stay whole, such as a row or a paragraph. */
function firstBelow(parent: Element, limit: number, whole: number): HTMLElement | undefined {
  for (const child of parent.children as HTMLCollectionOf<HTMLElement>) {
    const { height, bottom } = child.getBoundingClientRect()
    if (!height || bottom <= limit) continue
    // The rows with the sums stay together.
    if (child.matches('tfoot')) return child.firstElementChild as HTMLElement
    if (child.matches('tr') || !child.childElementCount || [...child.childNodes].some(isText)) return child
    if (height < whole && !isPartOfTable(child)) return child
    const found = firstBelow(child, limit, whole)
    // The head of a table must not be the last line of a page: the whole table moves.
    return child.matches('table') && found?.matches('tbody > :first-child') ? child : found
  }
}

type Undo = () => void
const headOf = (row: Element) => (row.closest('tbody') && row.closest('table')?.tHead) || undefined

/** Adds room of this height above the element. If it is a row, the table's head is repeated on the new page. */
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
  const again = [...(headOf(element)?.rows ?? [])].map((row) => row.cloneNode(true) as Element)
  element.before(room, ...again)
  return [room, ...again]
}

/** The place in a text where the first line below `limit` begins; undefined if the whole text stands above. */
function lineBelow(text: Text, limit: number) {
  const range = document.createRange()
  const endsBelow = (end: number) => {
    range.setStart(text, 0)
    range.setEnd(text, end)
    return range.getBoundingClientRect().bottom > limit
  }
  if (!endsBelow(text.length)) return
  let [above, below] = [0, text.length]
  while (below - above > 1) {
    const middle = (above + below) >> 1
    if (endsBelow(middle)) below = middle
    else above = middle
  }
  range.setStart(text, above)
  range.setEnd(text, below)
  return { start: above, top: range.getBoundingClientRect().top }
}

/** Breaks an element that is taller than a page: the first line below `limit` moves down to `next`, in every cell of a row. */
function partLines(element: HTMLElement, limit: number, next: number): Undo[] {
  const isRow = element instanceof HTMLTableRowElement
  return [...(isRow ? element.cells : [element])].map((box) => {
    const { verticalAlign } = box.style
    // Vertically centred content would move with each line.
    if (isRow) box.style.verticalAlign = 'top'
    const undo = () => void (box.style.verticalAlign = verticalAlign)
    const texts = document.createTreeWalker(box, NodeFilter.SHOW_TEXT)
    while (texts.nextNode()) {
      const text = texts.currentNode as Text
      const line = isText(text) && lineBelow(text, limit)
      if (!line) continue
      const room = document.createElement('span')
      room.style.cssText = `display: block; height: ${next - line.top}px`
      const rest = text.splitText(line.start)
      rest.before(room)
      return () => {
        room.remove()
        rest.remove()
        text.data += rest.data
        undo()
      }
    }
    return undo
  })
}

/**
 * Moves elements that would be cut at the end of a page to the next page, below its margin (all in pixels). Returns a function that
 * undoes this.
 */
export function breakPages(region: HTMLElement, pageHeight: number, margin: number): Undo {
  // In a scrolled region, the browser would keep the visible part in place and move everything else.
  region.style.overflowAnchor = 'none'
  const undoing: Undo[] = []
  const { top } = region.getBoundingClientRect()
  for (let edge = top + pageHeight - margin; edge < top + region.offsetHeight + margin; edge += pageHeight) {
    const cut = firstBelow(region, edge - margin, pageHeight / 5)
    const room = cut ? edge + margin - cut.getBoundingClientRect().top : 0
    if (room <= 0) continue
    const onePage = pageHeight - 2 * margin - (headOf(cut!)?.offsetHeight ?? 0)
    if (cut!.offsetHeight < onePage) {
      const added = pushDown(cut!, room)
      undoing.push(() => added.forEach((element) => element.remove()))
    } else undoing.push(...partLines(cut!, edge - margin, edge + margin))
  }
  return () => {
    undoing.reverse().forEach((undo) => undo())
    region.getBoundingClientRect()
    region.style.overflowAnchor = ''
  }
}
