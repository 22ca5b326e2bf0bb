/** Inserts a text at the caret of a field, or at its end. The field emits `input` as if the user had typed. */
export function insertAtCaret(field: HTMLInputElement | HTMLTextAreaElement, text: string) {
  const caret = field.selectionStart ?? field.value.length
  const [before, after] = [field.value.slice(0, caret), field.value.slice(caret)]
  field.value = before + text + after
  // Before `input`: its listeners may set the field's value again, and then put the caret back to this place.
  field.setSelectionRange(caret + text.length, caret + text.length)
  field.dispatchEvent(new Event('input', { bubbles: true }))
  field.focus()
}
