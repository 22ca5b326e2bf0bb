import { utils } from '@/foundation/util'

/** A customer, supplier or product with its twelve monthly amounts, January first. */
interface Monthly {
  months: { money: number }[]
}

/** Sorts by the sum of the year, the largest first; rows with equal sums keep their order. */
export const byYearTotal = <Row extends Monthly>(rows: Row[]): Row[] =>
  rows
    .map((row) => ({ row, total: Number(utils.numAddArr(row.months, ({ money }) => money)) }))
    .sort((one, other) => other.total - one.total)
    .map(({ row }) => row)

/** The slider under a chart with many bars, of which it shows about thirty at first. */
export const zoomWindow = (count: number) => ({
  type: 'slider',
  start: 0,
  end: count > 30 ? Math.ceil(3000 / count) : 100,
  height: 15,
  bottom: 8,
  showDetail: false,
})

/** Slanted and shortened axis names, so that many fit beside each other. Codes of products stay: they tell sizes of a garment apart. */
export const slantedNames = {
  interval: 0,
  rotate: 30,
  formatter(label: string) {
    const [name, code = ''] = label.split(/(?= \([^()]+\)$)/)
    const room = Math.max(5, 15 - code.length)
    return name.length > room + 1 ? `${name.slice(0, room)}…${code}` : label
  },
}
