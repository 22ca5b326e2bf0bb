/** Scrolls a list to one of its entries, if that is out of sight; by itself the browser would move the page around it, too. */
export function reveal(entry?: Element | null) {
  if (!(entry instanceof HTMLElement)) return
  const list = entry.parentElement!
  const { offsetTop: top, offsetHeight: height } = entry
  const isSeen = top >= list.scrollTop && top + height <= list.scrollTop + list.clientHeight
  if (!isSeen) list.scrollTop = top - list.clientHeight / 2
}
