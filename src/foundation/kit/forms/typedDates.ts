import dayjs from 'dayjs'
import { nextTick } from 'vue'
import { t } from '../../i18n'
import { parseTypedDate } from '../../util/parseTypedDate'
import { today } from '../../util/today'
import { popper } from '../interaction/elementPlusSelectors'
import { useRefusal } from '../interaction/useReadsBeforeSubmit'

function show(field: HTMLInputElement, text: string) {
  if (field.value === text) return
  field.value = text
  field.dispatchEvent(new Event('input'))
}

/** Selects the date once it is written out in full. */
async function mark(field: HTMLInputElement) {
  await nextTick()
  if (field === document.activeElement) field.select()
}

interface Days {
  format(): string
  /** The text that a field had before the typing. */
  former(field: number): string
  /** For forms: a day typed without a year is the nearest one that fits. Without this, as in searches, it is a day of this year or the last. */
  fits?: (day: Date) => boolean
  /** The first day of the period, if it stands in another field. */
  since?(): string | Date | null | undefined
  refuses?(day: Date): boolean | undefined
}

/**
 * Reads typed dates in place of the date picker, which would take "12-24" for a day of 2001, and 30 February for a day in March.
 * `readTyping` belongs to the picker's `@focus`. If the text is no date, or one that can't be chosen, the field's former text comes
 * back. The end of a period is the first such day after its beginning: "12-29" ~ "1-2". A time without a date means the day in the
 * field, or today. After Enter or a choice in the calendar, the text is selected, so that typing replaces it.
 */
export function typedDates({ format, former, fits, since, refuses }: Days) {
  const refuse = useRefusal()
  /** The end of the period, if it was typed without a year and taken for a day of the year after the beginning. */
  let late = ''

  /** The end of the period after its beginning was changed to an earlier day: "9-30" may then mean the year before. */
  function endFrom(start: string | Date, end: string) {
    const sooner = dayjs(end).subtract(1, 'year')
    return end && end === late && !sooner.isBefore(start) ? sooner.format(format()) : end
  }

  function read(event: Event) {
    if (event instanceof KeyboardEvent && event.key !== 'Enter') return
    const field = event.target as HTMLInputElement
    const { value } = field
    const box = event.currentTarget as Element
    const fields = [...box.querySelectorAll('input')]
    const index = fields.indexOf(field)
    const part = (text: string) => (box.matches('.with-calendar') ? text : (text.split(' ')[index] ?? ''))
    const before = part(former(index))
    if (!value || value === before) return
    const begins = index ? fields[0].value : since?.()
    const start = begins ? dayjs(begins).toDate() : undefined
    const isTime = part(format()).includes('HH') && /^\d+:/.test(value.normalize('NFKC').trim())
    const typed = isTime ? `${former(index).split(' ')[0] || today()} ${value}` : value
    // If no day after the beginning can be chosen, an earlier one is taken: the user corrects the beginning next.
    const follows = (day: Date) => day >= start! && !refuses?.(day)
    const date = (start && parseTypedDate(typed, follows, start)) ?? parseTypedDate(typed, fits)
    const refused = date && refuses?.(date)
    const text = date && !refused ? dayjs(date).format(part(format())) : before
    // Tells `submitsFromDate` that the form must not be submitted.
    if (!date || refused) event.preventDefault()
    if (refused) refuse(t('“{}”在这里不能选择', value))
    else if (!date) refuse(t('“{}”不是有效的日期，请写成{}', value, dayjs().format(part(format()))))
    show(field, text)
    if (event.cancelable) void mark(field)
    const last = box.matches('.with-calendar') ? fields.at(-1)! : field
    if (field !== last && date) show(last, endFrom(date, last.value))
    else late = start && date && date.getFullYear() > start.getFullYear() && !/\d{4}/.test(typed) ? text : ''
  }
  function listen(box?: Element | null) {
    for (const moment of ['change', 'keydown']) box?.addEventListener(moment, read, true)
  }
  /** The calendar for a date with a time has further fields for both. */
  const enterCalendar = ({ relatedTarget }: FocusEvent) =>
    listen((relatedTarget as Element | null)?.closest('.calendar'))
  const leaveCalendar = ({ target, relatedTarget }: FocusEvent) =>
    (relatedTarget as Element | null)?.closest(popper) && mark(target as HTMLInputElement)
  return {
    endFrom,
    readTyping({ target }: FocusEvent) {
      const editor = (target as Element).closest<HTMLElement>('.with-calendar')!
      listen(editor)
      editor.addEventListener('focusout', enterCalendar)
      editor.addEventListener('focusin', leaveCalendar)
    },
  }
}
