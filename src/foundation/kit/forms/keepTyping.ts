import { nextTick, onMounted } from 'vue'

/** For a dialog that opens by itself: the focus stays in the field in which the user is typing, or goes to the dialog, but to no button. */
export function keepTyping() {
  const field = document.activeElement
  onMounted(async () => {
    await nextTick()
    const types = field instanceof HTMLInputElement && field.value
    const place = types ? field : document.activeElement?.closest<HTMLElement>('.app-dialog')
    place?.focus()
  })
}
