import type { Jodit } from 'jodit'

const blocks = 'p, div, h1, h2, h3, h4, h5, h6, pre, blockquote, ul, ol, li, table, tbody, thead, tfoot, tr, td, th, hr'
const closest = (place: Node, selector: string) =>
  (place.nodeType === Node.TEXT_NODE ? place.parentElement! : (place as Element)).closest(selector)
const lineOf = (place: Node) => closest(place, `body, ${blocks}`)!
const isEmpty = (part: Element | DocumentFragment) =>
  !part.textContent!.trim() && !part.querySelector('br, img, video, iframe, hr, li, td')

/** Extends the range to the end of its last line. Returns what follows there in the same element: a `br` or another line. */
function toLineEnd(range: Range) {
  const line = lineOf(range.endContainer)
  const next = [...line.querySelectorAll(`br, ${blocks}`)].find((part) => range.comparePoint(part, 0) > 0)
  if (next) range.setEndBefore(next)
  else range.setEnd(line, line.childNodes.length)
  return next
}

/** Deletes the range, but no cells of a table in which the range begins or ends. */
function clear(range: Range, { editor: body, createInside }: Jodit) {
  const parts = [...body.querySelectorAll('table')]
    .filter((table) => table.contains(range.startContainer) || table.contains(range.endContainer))
    .flatMap((table) => [...table.querySelectorAll('thead, tbody, tfoot, tr, td, th')])
    .map((part) => ({ part, parent: part.parentElement!, next: part.nextElementSibling }))
  range.deleteContents()
  for (const { part } of parts)
    if (!part.isConnected && part.matches('td, th')) part.replaceChildren(createInside.element('br'))
  for (const { part, parent, next } of parts.reverse()) if (!part.parentElement) parent.insertBefore(part, next)
}

/** Removes an empty line, and the elements that contain nothing else. */
function remove(line: Element, { editor: body }: Jodit) {
  for (let outer; line !== body && isEmpty(line); line = outer) {
    outer = line.parentElement!
    line.remove()
  }
}

/**
 * Joins the line in which the range ends to the one in which it begins, unless they are in different cells of a table, and deletes what
 * is between them. What is selected of the first line stays selected: the browser deletes it, and keeps the blanks beside it.
 */
function join(made: Jodit, { startContainer: place, startOffset: at, endContainer, endOffset }: AbstractRange) {
  const first = lineOf(place)
  const last = lineOf(endContainer)
  if (first === last || (place as Element).matches?.('body, ul, ol')) return false
  const { sel: selection } = made.s
  // Not a clone of the selection's range: in Firefox, that would delete all that is selected, wherever its ends are moved.
  const selected = made.s.createRange()
  selected.setStart(place, at)
  toLineEnd(selected)
  const between = selected.cloneRange()
  between.collapse()
  between.setEnd(endContainer, endOffset)
  // In some letters, Firefox reports that Backspace at the border of two lines would delete all of the second one.
  const lost = between.cloneContents()
  if (made.s.isCollapsed() && (lost.textContent.trim() || lost.querySelector('img, video, iframe'))) return false
  const rest = between.cloneRange()
  rest.collapse()
  clear(between, made)

  const isJoined = closest(first, 'td, th, table') === closest(last, 'td, th, table')
  if (isJoined && isEmpty(first)) {
    remove(first, made)
    selection!.collapse(rest.startContainer, rest.startOffset)
  } else {
    selected.collapse()
    if (isJoined) {
      const next = toLineEnd(rest)
      if (next?.matches('br')) next.remove()
      const moved = rest.extractContents()
      // Text behind a line within the first line stays a line of its own.
      if (last.nextSibling && lineOf(last.nextSibling) === first) moved.append(made.createInside.element('br'))
      if (!isEmpty(moved)) selected.insertNode(moved)
      remove(last, made)
    }
    // Firefox keeps the blanks only if the selection ends in a text.
    const text = selected.startContainer.childNodes[selected.startOffset - 1]
    if (text?.nodeType === Node.TEXT_NODE) selected.setStart(text, text.nodeValue!.length)
    selection!.setBaseAndExtent(place, at, selected.startContainer, selected.startOffset)
  }
  for (const line of [first, last]) if (isEmpty(line)) line.append(made.createInside.element('br'))
  first.normalize()
  return true
}

/**
 * In Firefox, text is lost where two lines of different kinds are joined, as a list item and a paragraph. Here they are joined before the
 * browser does it.
 */
function joinLines(made: Jodit) {
  const { s: selection, editor: body, e: events } = made
  body.addEventListener('beforeinput', (event) => {
    const { inputType, defaultPrevented } = event as InputEvent
    if (defaultPrevented || !/^(delete|insert)/.test(inputType)) return
    // Backspace and Delete also join two lines at whose border the caret is.
    const atBorder = selection.isCollapsed() && /^deleteContent/.test(inputType)
    if (!join(made, atBorder ? (event as InputEvent).getTargetRanges()[0] : selection.range)) return
    if (!selection.isCollapsed() || !inputType.startsWith('delete')) return
    event.preventDefault()
    made.synchronizeValues()
  })
  body.addEventListener('compositionstart', () => join(made, selection.range))
  events.on('beforeCommand', (command: string) => {
    if (!/^(insert(text|html)|delete)$/.test(command) || !join(made, selection.range)) return
    if (command === 'delete' && selection.isCollapsed()) return false
  })
}

/** Firefox deletes blanks beside a text that is replaced and, if the text was a last line, the `br` before it: keeps them. */
function keepEdges({ editor: body, e: events, s: selection, createInside }: Jodit) {
  const lineEnd = createInside.element('br')
  /** Whether the last change may have left a blank beside the caret that is invisible until more is typed. */
  let hidesBlank = false
  const keep = (text: string | null) => {
    const { endContainer: end, endOffset: at, collapsed } = selection.range
    // Where Firefox has written `&nbsp;`, it writes a plain blank again by itself.
    const beside = (end as Text).data?.substring(at - 1, at + 1) ?? ' '
    const isKept = !!text?.trim() && (!collapsed || (hidesBlank && /^[^\u00a0]* [^\u00a0]*$/.test(beside)))
    hidesBlank = !text || (isKept && text.endsWith(' '))
    if (!isKept) return
    body.style.whiteSpaceCollapse = 'preserve-spaces'
    if (collapsed || (end as Text).length !== at) return
    // Not into styled text: where such text is pasted, the browser leaves a copy of the `br`.
    let part = end as ChildNode
    while (part.parentElement!.matches('a, b, i, u, s, em, strong, span, font')) part = part.parentElement!
    part.after(lineEnd)
  }
  const end = () => {
    body.style.whiteSpaceCollapse = ''
    lineEnd.remove()
  }
  body.addEventListener('beforeinput', (event) => keep((event as InputEvent).data))
  body.addEventListener('input', end, true)
  events.on('beforeCommand', (command: string, _: unknown, text: string) => {
    if (/^insert(text|html)$/.test(command)) keep(text)
  })
  events.on('afterCommand', end)
}

/** Firefox would copy list items without their list, whose numbers would be lost. */
function copyItems(made: Jodit, event: ClipboardEvent) {
  const { s: selection } = made
  const list = selection.range.commonAncestorContainer
  if (selection.isCollapsed() || !/^[OU]L$/.test(list.nodeName)) return
  const copied = list.cloneNode() as HTMLElement
  copied.append(selection.range.cloneContents())
  event.clipboardData!.setData('text/plain', String(selection.sel))
  event.clipboardData!.setData('text/html', copied.outerHTML)
  event.preventDefault()
  if (event.type === 'cut') made.execCommand('delete')
}

/** Mends what Firefox does wrong in a letter. */
export function mendEditing(made: Jodit) {
  joinLines(made)
  keepEdges(made)
  made.e.on('copy cut', (event: ClipboardEvent) => copyItems(made, event))
}
