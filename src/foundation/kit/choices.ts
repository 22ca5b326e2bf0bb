import { nextTick } from 'vue'

const clear = (choice: Element | null, cross: string) => choice?.querySelector<HTMLElement>(cross)?.click()

/** Lets the keyboard clear choices, whose cross it can't reach, and makes what is typed over one a search. */
export function serveChoices() {
  // Heard before the select, which keeps these keys to itself; of several choices it takes the last one away.
  // A key that is held down to empty a search ends there.
  const clearSelect = ({ key, repeat, target }: KeyboardEvent) => {
    const field = target as HTMLInputElement
    if ((key === 'Delete' || key === 'Backspace') && !repeat && !field.value) {
      clear(field.closest('.el-select:not(:has(.el-tag))'), '.el-select__clear')
    }
  }
  document.addEventListener('keydown', clearSelect, true)

  // A cascader shows its choice as the text of its field.
  const shownChoice = ({ target }: Event) =>
    target instanceof HTMLInputElement && target.matches('.el-cascader .el-input__inner') ? target : undefined
  document.addEventListener('click', (event) => shownChoice(event)?.select())
  document.addEventListener('input', async (event) => {
    const field = shownChoice(event)
    if (!field || field.value) return
    await nextTick()
    clear(field.closest('.el-cascader'), '.icon-circle-close')
  })
}
