import dayjs from 'dayjs'
import { nextTick } from 'vue'
import { t } from '../../i18n'
import { typedDate } from '../../util/dates'
import { today } from '../../util/today'
import { popper } from '../interaction/elementPlusSelectors'
import { useRefusal } from '../interaction/useReadsBeforeSubmit'

function show(field: HTMLInputElement, text: string) {
  if (field.value === text) return
  field.value = text
  field.dispatchEvent(new Event('input'))
}

/** The day is about to be written out. */
async function mark(field: HTMLInputElement) {
  await nextTick()
  if (field === document.activeElement) field.select()
}

interface Days {
  format(): string
  /** What stood in a field before. */
  former(field: number): string
  /** Without its year, a day is the nearest one that fits; without this, it is one that is looked up. */
  fits?: (day: Date) => boolean
  /** Where the period begins that the day ends, if another field says so. */
  since?(): string | Date | null | undefined
  refuses?(day: Date): boolean | undefined
}

/**
 * `heed`, for `@focus` of a date picker, reads what is typed before the picker does, which by itself takes "12-24" for a
 * day of 2001 and 30 February for one in March. What is no day, or none that can be chosen, gives way to the former text of
 * the field. The end of a period is the first such day from its beginning on: "12-29" ~ "1-2". A time alone is one of the
 * day that stands there, or of today. What is typed after Enter, or after a choice in the calendar, replaces the day.
 */
export function typedDates({ format, former, fits, since, refuses }: Days) {
  const refuse = useRefusal()
  /** The end of a period that lies in the year after its beginning because it was typed without one. */
  let late = ''

  /** What the field of the end shows once the period begins earlier: "9-30", typed after 1 October, may be this year's. */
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
    // Before the beginning, where no later day can be chosen: that is corrected next.
    const follows = (day: Date) => day >= start! && !refuses?.(day)
    const date = (start && typedDate(typed, follows, start)) ?? typedDate(typed, fits)
    const refused = date && refuses?.(date)
    const text = date && !refused ? dayjs(date).format(part(format())) : before
    // For `submitsFromDate`.
    if (!date || refused) event.preventDefault()
    if (refused) refuse(t('“{}”在这里不能选择', value))
    else if (!date) refuse(t('“{}”不是有效的日期', value))
    show(field, text)
    if (event.cancelable) void mark(field)
    const last = box.matches('.with-calendar') ? fields.at(-1)! : field
    if (field !== last && date) show(last, endFrom(date, last.value))
    else late = start && date && date.getFullYear() > start.getFullYear() && !/\d{4}/.test(typed) ? text : ''
  }
  function listen(box?: Element | null) {
    for (const moment of ['change', 'keydown']) box?.addEventListener(moment, read, true)
  }
  /** A calendar with a time has a field of its own for each. */
  const enterCalendar = ({ relatedTarget }: FocusEvent) =>
    listen((relatedTarget as Element | null)?.closest('.calendar'))
  const leaveCalendar = ({ target, relatedTarget }: FocusEvent) =>
    (relatedTarget as Element | null)?.closest(popper) && mark(target as HTMLInputElement)
  return {
    endFrom,
    heed({ target }: FocusEvent) {
      const editor = (target as Element).closest<HTMLElement>('.with-calendar')!
      listen(editor)
      editor.addEventListener('focusout', enterCalendar)
      editor.addEventListener('focusin', leaveCalendar)
    },
  }
}
