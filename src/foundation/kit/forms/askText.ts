import { ElMessageBox } from 'element-plus'
import { t } from '../../i18n'
import { messageBox } from '../interaction/elementPlusSelectors'

interface Options {
  title?: string
  /** The text of the main button, "确定" without it. */
  confirm?: string
  /** The text that stands in the field at first. */
  value?: string | null
  /** The placeholder, such as the number of the document. */
  placeholder?: string
  /** The number of lines. With several, Enter breaks the line. */
  rows?: number
  /** The error for a blank text, already translated; without it, the text may be blank. */
  required?: string
  /** Returns the error of a text, already translated. */
  fault?: (text: string) => string | false
}

/** Asks for a text; undefined if the user cancels. Once something is typed, Escape no longer cancels, and closing the page asks first. */
export async function askText(asked: string, options: Options = {}) {
  const { title = t('提示'), confirm, value, placeholder, rows, required, fault } = options
  const start = value ?? ''
  function isTyped() {
    const field = document.querySelector<HTMLInputElement>(`${messageBox} :is(input, textarea)`)
    return !!field && field.value !== start
  }
  const box = new AbortController()
  const heard = { capture: true, signal: box.signal }
  window.addEventListener('keydown', (event) => event.key === 'Escape' && isTyped() && event.stopPropagation(), heard)
  window.addEventListener('beforeunload', (event) => isTyped() && event.preventDefault(), heard)
  // Selected, so that typing replaces the text.
  window.addEventListener(
    'focusin',
    ({ target }) => target instanceof HTMLInputElement && target.closest(messageBox) && target.select(),
    heard,
  )
  const answer = await ElMessageBox.prompt(asked, title, {
    confirmButtonText: confirm,
    inputValue: start,
    inputPlaceholder: placeholder,
    inputType: rows ? 'textarea' : 'text',
    inputValidator: (text) => (!text?.trim() && required) || fault?.(text ?? '') || true,
    customStyle: rows ? { '--rows': String(rows) } : undefined,
    closeOnClickModal: false,
    closeOnHashChange: false,
  }).catch(() => undefined)
  box.abort()
  return answer && ((answer as { value: string | null }).value ?? '')
}
