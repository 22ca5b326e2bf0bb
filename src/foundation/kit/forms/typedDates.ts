import dayjs from 'dayjs'
import { t } from '../../i18n'
import { typedDate } from '../../util/dates'
import { $tmMessage } from '../../util/toast'

/**
 * For `@focus` of a date picker: reads what is typed before the picker does, which by itself takes "12-24" for a day of
 * 2001 and 30 February for one in March. What is no day gives way to the former text of the field.
 */
export function typedDates(format: () => string, former: (field: number) => string) {
  function read(event: Event) {
    if (event instanceof KeyboardEvent && event.key !== 'Enter') return
    const field = event.target as HTMLInputElement
    const { value } = field
    const index = [...(event.currentTarget as Element).querySelectorAll('input')].indexOf(field)
    if (!value || value === former(index)) return
    const date = typedDate(value)
    const text = date ? dayjs(date).format(format()) : former(index)
    if (!date) $tmMessage(t('“{}”不是有效的日期', value), 'warning')
    if (text === value) return
    field.value = text
    field.dispatchEvent(new Event('input'))
  }
  return ({ target }: FocusEvent) => {
    const editor = (target as Element).closest('.el-date-editor')!
    for (const moment of ['change', 'keydown']) editor.addEventListener(moment, read, true)
  }
}
