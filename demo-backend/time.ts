import dayjs from 'dayjs'
import timezone from 'dayjs/plugin/timezone.js'
import utc from 'dayjs/plugin/utc.js'

dayjs.extend(utc)
dayjs.extend(timezone)

const format = 'YYYY-MM-DD HH:mm:ss'

export const now = () => dayjs().format(format)
export const today = () => dayjs().format('YYYY-MM-DD')
/** A moment relative to today: `daysAgo(3, '14:20')`; negative days lie ahead. */
export const daysAgo = (days: number, time = '09:00') =>
  dayjs().subtract(days, 'day').format('YYYY-MM-DD ') + time + ':00'
/** A day relative to today. */
export const dateAgo = (days: number) => dayjs().subtract(days, 'day').format('YYYY-MM-DD')
export const thisYear = () => dayjs().year()

function isZone(name: unknown): name is string {
  try {
    return !!name && !!new Intl.DateTimeFormat('en', { timeZone: String(name) })
  } catch {
    return false
  }
}

/** Reads and writes times as the clock in this zone shows them; without a known zone, as the service's own clock. */
export function clockIn(zone: unknown) {
  if (!isZone(zone)) return { read: (time: string) => dayjs(time), write: (time: string) => time }
  return {
    read: (time: string) => dayjs.tz(time, zone),
    // Swedish times look like the service's own.
    write: (time: string) => dayjs(time).toDate().toLocaleString('sv', { timeZone: zone }),
  }
}
