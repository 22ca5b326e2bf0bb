import { nextTick, onMounted } from 'vue'

/** For a dialog that comes by itself: whoever is typing already goes on where he was, and a blank presses nothing in it. */
export function keepTyping() {
  const field = document.activeElement
  onMounted(async () => {
    await nextTick()
    const types = field instanceof HTMLInputElement && field.value
    const place = types ? field : document.activeElement?.closest<HTMLElement>('.app-dialog')
    place?.focus()
  })
}
