import type { Jodit } from 'jodit'
import type { Table } from 'jodit/esm/modules/table/table'

/** The table cells that the user has marked by the mouse, which the browser's selection doesn't know. The editor marks a single cell at each click. */
function markedCells(made: Jodit) {
  const marked = made.getInstance<Table>('Table').getAllSelectedCells()
  return marked.length > 1 ? marked : undefined
}

function copyCells(made: Jodit, event: ClipboardEvent) {
  const marked = markedCells(made)
  if (!marked) return
  const table = marked[0].closest('table')!
  const copied = table.cloneNode() as HTMLTableElement
  for (const row of table.rows) {
    const cells = marked.filter((cell) => cell.parentElement === row)
    if (cells.length) copied.insertRow().append(...cells.map((cell) => cell.cloneNode(true)))
  }
  const lines = [...copied.rows].map((row) => [...row.cells].map((cell) => cell.textContent.trim()).join('\t'))
  event.clipboardData!.setData('text/plain', lines.join('\n'))
  event.clipboardData!.setData('text/html', copied.outerHTML)
  event.preventDefault()
  if (event.type === 'cut') made.execCommand('deleteButton')
}

/** Twice: at the first event, the editor unmarks the cells; at the second one, it no longer waits for the mouse to be let go. */
const unmarkCells = (made: Jodit) => void made.e.fire('outsideClick outsideClick')

/** Ends the marking of cells if the mouse is let go outside of their table: the editor would wait for it, and stay locked. */
function endMarking(made: Jodit, cell: HTMLTableCellElement, { target, clientX, clientY }: MouseEvent) {
  const table = cell.closest('table')!
  const place = target as Element
  if (place.closest('td, th')?.closest('table') === table) return
  const { isLocked, s: selection } = made
  unmarkCells(made)

  const { anchorNode, anchorOffset } = selection.sel!
  const isText = !isLocked && cell.contains(anchorNode)
  const { left, right, top, bottom } = cell.getBoundingClientRect()
  const isBeside = isText && top < clientY && clientY < bottom
  // Text stays selected into a table within the cell, and from a quoted mail, which often stands in a single cell, to the text around.
  const isAlone = table.rows.length === 1 && table.rows[0].cells.length === 1
  if (isText && (cell.contains(place) || (isAlone && !isBeside))) return

  const x = isBeside ? Math.min(Math.max(clientX, left + 1), right - 1) : clientX
  if (!selection.insertCursorAtPoint(x, clientY)) selection.setCursorIn(cell)
  if (!isBeside) return
  // The text of a cell stays selected if the mouse is let go beside the table. Chromium would add the rows above or below.
  const { startContainer, startOffset } = selection.range
  selection.sel!.setBaseAndExtent(anchorNode!, anchorOffset, startContainer, startOffset)
}

/** Copies, cuts and deletes the table cells that the user has marked, and lets him write on after a drag out of a table. */
export function handleMarkedCells(made: Jodit) {
  /** The cell in which the mouse was pressed. */
  let pressed: HTMLTableCellElement | null = null
  made.e
    .on('copy cut', (event: ClipboardEvent) => copyCells(made, event))
    .on('keydown', (event: KeyboardEvent) => {
      if (!/^(Delete|Backspace)$/.test(event.key) || !markedCells(made)) return
      event.preventDefault()
      made.execCommand('deleteButton')
    })
    .on('mousedown', ({ target }: MouseEvent) => void (pressed = (target as Element).closest('td, th')))
  made.ew.addEventListener('mouseup', (event) => {
    if (pressed) endMarking(made, pressed, event)
    pressed = null
  })
  // Text of a cell is dragged: after the drop, the editor would mark the cells that the pointer passes.
  made.editor.addEventListener('dragstart', () => {
    pressed = null
    unmarkCells(made)
  })
}
