import { ElMessageBox } from 'element-plus'
import { t } from '../i18n'

interface Options {
  title?: string
  /** What the field starts with. */
  value?: string | null
  /** Several lines: then Enter breaks the line. */
  rows?: number
}

/** Asks for a text, which may be empty; nothing when the user cancels. `question` is already translated. */
export async function askText(question: string, { title = t('提示'), value, rows }: Options = {}) {
  const answer = await ElMessageBox.prompt(question, title, {
    inputValue: value ?? '',
    inputType: rows ? 'textarea' : 'text',
    customStyle: rows ? { '--rows': String(rows) } : undefined,
    closeOnClickModal: false,
  }).catch(() => undefined)
  return answer && ((answer as { value: string | null }).value ?? '')
}
