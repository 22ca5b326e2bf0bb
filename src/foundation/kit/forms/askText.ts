import { ElMessageBox } from 'element-plus'
import { t } from '../../i18n'
import { messageBox } from '../interaction/elementPlusSelectors'
import { ignoreEarlyKeys } from '../interaction/strayKeys'

interface Options {
  title?: string
  /** What its main button reads, where "确定" would leave open what happens. */
  confirm?: string
  /** What the field starts with. */
  value?: string | null
  /** What stands in the empty field, such as the number of the document that is meant. */
  placeholder?: string
  /** Several lines: then Enter breaks the line. */
  rows?: number
  /** What is said, already translated, when the text is blank; without it a blank one will do. */
  required?: string
  /** What else is wrong with the text, already translated. */
  fault?: (text: string) => string | false
}

/** Asks for a text; nothing when the user cancels. Once something is typed, Escape doesn't, and the page asks before it goes. */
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
  // What is typed next replaces what stands there.
  window.addEventListener(
    'focusin',
    ({ target }) => target instanceof HTMLInputElement && target.closest(messageBox) && target.select(),
    heard,
  )
  ignoreEarlyKeys()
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
