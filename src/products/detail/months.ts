import dayjs from 'dayjs'
import { roundPrice, utils } from '@/foundation/util'

/** A line of a document: its value in the base currency, its quantity in standard units. */
export interface DatedLine {
  date: Date | string
  value: number
  quantity: number
}

/** The current month and the eleven before it, each with its quantity and average price. */
export function lastMonths(lines: DatedLine[], today = new Date()) {
  const dated = lines.map((line) => ({ ...line, month: dayjs(line.date).format('YYYY-MM') }))
  return Array.from({ length: 12 }, (_, index) => {
    const month = dayjs(today)
      .startOf('month')
      .subtract(11 - index, 'month')
    const monthLines = dated.filter((line) => line.month === month.format('YYYY-MM'))
    const quantity = utils.numAddArr(monthLines, (line) => line.quantity)
    const value = utils.numAddArr(monthLines, (line) => line.value)
    return { month: month.month() + 1, quantity, price: quantity ? roundPrice(utils.numDiv(value, quantity), 2) : 0 }
  })
}
