import dayjs from 'dayjs'

const format = 'YYYY-MM-DD HH:mm:ss'

export const now = () => dayjs().format(format)
export const today = () => dayjs().format('YYYY-MM-DD')
/** A moment relative to today: `daysAgo(3, '14:20')`; negative days lie ahead. */
export const daysAgo = (days: number, time = '09:00') =>
  dayjs().subtract(days, 'day').format('YYYY-MM-DD ') + time + ':00'
/** A day relative to today. */
export const dateAgo = (days: number) => dayjs().subtract(days, 'day').format('YYYY-MM-DD')
export const thisYear = () => dayjs().year()
