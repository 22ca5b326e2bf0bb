/** Scrolls a list to an entry that is out of sight. `scrollIntoView` would scroll the page around the list, too. */
export function reveal(entry?: Element | null) {
  if (!(entry instanceof HTMLElement)) return
  const list = entry.parentElement!
  const { offsetTop: top, offsetHeight: height } = entry
  const isSeen = top >= list.scrollTop && top + height <= list.scrollTop + list.clientHeight
  if (!isSeen) list.scrollTop = top - list.clientHeight / 2
}
