/** Writes a text into a field where its caret is, or at its end; the field reports it like typing. */
export function insertAtCaret(field: HTMLInputElement | HTMLTextAreaElement, text: string) {
  const at = field.selectionStart ?? field.value.length
  const [before, after] = [field.value.slice(0, at), field.value.slice(at)]
  field.value = before + text + after
  // Whoever hears of it may write the field anew, and puts the caret where it is by then.
  field.setSelectionRange(at + text.length, at + text.length)
  field.dispatchEvent(new Event('input', { bubbles: true }))
  field.focus()
}
