/**
 * Copies through the clipboard API or, where that is missing, by selecting a hidden text area, and
 * rejects if copying fails.
 */
export async function writeClipboard(text = ''): Promise<void> {
  if (navigator.clipboard?.writeText) return navigator.clipboard.writeText(text)
  const area = document.createElement('textarea')
  area.value = text
  area.style.cssText = 'position: fixed; opacity: 0'
  document.body.append(area)
  area.focus()
  area.select()
  const copied = document.execCommand('copy')
  area.remove()
  if (!copied) throw new Error('the text could not be copied')
}
