import dayjs from 'dayjs'
import { t } from '../../i18n'
import { typedDate } from '../../util/dates'
import { $tmMessage } from '../../util/toast'
import { goesDown } from '../mechanics/focus'
import { useRefusal } from '../mechanics/useNeeded'

interface Days {
  format(): string
  /** What stood in a field before. */
  former(field: number): string
  /** Without its year, a day is the nearest one that fits; without this, it is one of this year. */
  fits?: (day: Date) => boolean
  refuses?(day: Date): boolean | undefined
}

/**
 * For `@focus` of a date picker: reads what is typed before the picker does, which by itself takes "12-24" for a day of
 * 2001 and 30 February for one in March. What is no day, or none that can be chosen, gives way to the former text of the
 * field. The end of a period comes after its beginning: "12-29" ~ "1-2".
 */
export function typedDates({ format, former, fits, refuses }: Days) {
  const holdBack = useRefusal()
  function read(event: Event) {
    if (event instanceof KeyboardEvent && event.key !== 'Enter') return
    const field = event.target as HTMLInputElement
    const { value } = field
    const fields = [...(event.currentTarget as Element).querySelectorAll('input')]
    const index = fields.indexOf(field)
    if (!value || value === former(index)) return
    const start = index ? typedDate(fields[0].value) : undefined
    const date = typedDate(value, start ? (day) => day >= start : fits)
    const refused = date && refuses?.(date)
    const text = date && !refused ? dayjs(date).format(format()) : former(index)
    // For `submitsFromDate`.
    if (!date || refused) {
      event.preventDefault()
      holdBack()
    }
    if (refused) $tmMessage(t('“{}”在这里不能选择', value), 'warning')
    else if (!date) $tmMessage(t('“{}”不是有效的日期', value), 'warning')
    if (text === value) return
    field.value = text
    field.dispatchEvent(new Event('input'))
  }
  return ({ target }: FocusEvent) => {
    const editor = (target as Element).closest('.el-date-editor')!
    for (const moment of ['change', 'keydown']) editor.addEventListener(moment, read, true)
  }
}

/** What is typed into a date counts before Enter goes on from it; false if it is no day there. */
export function takesDate(event: KeyboardEvent) {
  event.stopPropagation()
  event.preventDefault()
  return event.target!.dispatchEvent(new Event('change', { cancelable: true }))
}

/** In a date that is filled in, Enter goes to the form: by itself it would only open the calendar again. */
export function submitsFromDate(event: KeyboardEvent) {
  const field = event.target as HTMLInputElement
  const isClosed = field.matches('.el-date-editor [aria-expanded=false]')
  if (event.defaultPrevented || !field.value || !isClosed || goesDown(field)) return false
  return takesDate(event)
}
