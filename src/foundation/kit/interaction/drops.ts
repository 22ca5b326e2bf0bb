/** A file or an address that is dropped where no field takes it: the browser would open it in place of the client. */
export function ignoreStrayDrops() {
  const refuse = (event: Event) => {
    const { dataTransfer, defaultPrevented, target } = event as DragEvent
    const isFile = dataTransfer?.types.includes('Files')
    const takesText = (target as Element).closest?.('input, textarea, [contenteditable]')
    if (defaultPrevented || !dataTransfer || (takesText && !isFile)) return
    event.preventDefault()
    dataTransfer.dropEffect = 'none'
  }
  window.addEventListener('dragover', refuse)
  window.addEventListener('drop', refuse)
}
