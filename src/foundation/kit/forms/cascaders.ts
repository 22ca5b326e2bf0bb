import { nextTick } from 'vue'

/** A cascader shows its choice as the text of its field: what is typed replaces it, and an emptied field has none. */
export function serveCascaders() {
  const fieldOf = ({ target }: Event) =>
    target instanceof HTMLInputElement && target.matches('.el-cascader .el-input__inner') ? target : undefined
  document.addEventListener('click', (event) => fieldOf(event)?.select())
  document.addEventListener('input', async (event) => {
    const field = fieldOf(event)
    if (!field || field.value) return
    await nextTick()
    field.closest('.el-cascader')!.querySelector<HTMLElement>('.icon-circle-close')?.click()
  })
}
