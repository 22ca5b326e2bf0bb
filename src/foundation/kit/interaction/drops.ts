import { t } from '../../i18n'
import { $tmMessage } from '../../util/toast'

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

/**
 * The dropped files. A picture that is dragged out of a web page comes as a file in Chromium only: elsewhere, the user is asked to
 * copy and paste it.
 */
export function droppedFiles({ dataTransfer }: DragEvent) {
  const files = [...dataTransfer!.files]
  if (!files.length && /<img/i.test(dataTransfer!.getData('text/html')))
    $tmMessage(t('有图片未能粘贴，请单独复制并粘贴'), 'warning', 5000)
  return files
}
