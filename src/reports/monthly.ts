import { utils } from '@/foundation/util'

/** Whose month-by-month amounts a report shows, January first. */
interface Monthly {
  months: { money: number }[]
}

/** The largest sums of the year first; equal ones keep their order. */
export const byYearTotal = <Row extends Monthly>(rows: Row[]): Row[] =>
  rows
    .map((row) => ({ row, total: Number(utils.numAddArr(row.months, ({ money }) => money)) }))
    .sort((one, other) => other.total - one.total)
    .map(({ row }) => row)

/** The slider under a chart of many parties, of which about thirty are in sight at first. */
export const zoomWindow = (count: number) => ({
  type: 'slider',
  start: 0,
  end: count > 30 ? Math.ceil(3000 / count) : 100,
  height: 15,
  bottom: 8,
  showDetail: false,
})

/** Names of many parties beside each other. */
export const slantedNames = {
  interval: 0,
  rotate: 30,
  formatter: (name: string) => (name.length > 16 ? `${name.slice(0, 15)}…` : name),
}
