import dayjs from 'dayjs'
import { t } from '@/foundation'
import { formatNumber } from '@/foundation/util'
import { plainText } from './leads'

/** One of the measures that a table's chart can show. */
export interface Dimension<Row> {
  /** Like the other names here, it is translated when the chart is drawn. */
  name: string
  /** The fields that name a row, joined by "-". */
  labels: (keyof Row)[]
  series: { name: string; field: keyof Row; unit: string; type?: 'line' }[]
  /** Shares can be shown as a pie too. */
  pie?: boolean
  /** The field with the date, by which the bars are sorted, however the table is. */
  byDate?: keyof Row
}

const labelOf =
  <Row>({ labels }: Dimension<Row>) =>
  (row: Row) =>
    labels.map((field) => t(plainText(String(row[field] ?? '')))).join('-')

export function barChart<Row>(dimension: Dimension<Row>, rows: Row[]) {
  const { byDate, series } = dimension
  const time = (row: Row) => dayjs(String(row[byDate!])).valueOf()
  const sortedRows = byDate ? rows.toSorted((one, other) => time(one) - time(other)) : rows
  return {
    tooltip: { trigger: 'axis' },
    legend: { data: series.map(({ name }) => t(name)) },
    xAxis: {
      type: 'category',
      data: sortedRows.map(labelOf(dimension)),
      axisLabel: { interval: 0, rotate: 30, width: 100, overflow: 'truncate' },
    },
    yAxis: series.map(({ name, unit }) => ({
      type: 'value',
      name: t(name),
      alignTicks: true,
      splitNumber: 4,
      minInterval: 1,
      axisLabel: { formatter: (value: number) => formatNumber(value) + t(unit) },
    })),
    series: series.map(({ name, field, type = 'bar' }, yAxisIndex) => ({
      name: t(name),
      type,
      yAxisIndex,
      barMaxWidth: 40,
      data: sortedRows.map((row) => row[field]),
    })),
  }
}

/** Shows the first series alone. */
export function pieChart<Row>(dimension: Dimension<Row>, rows: Row[]) {
  const [{ field }] = dimension.series
  return {
    tooltip: { trigger: 'item' },
    legend: { type: 'scroll', orient: 'vertical', right: 0, top: 'middle' },
    series: [
      {
        name: t(dimension.name),
        type: 'pie',
        roseType: 'radius',
        radius: ['12%', '72%'],
        center: ['40%', '50%'],
        data: rows.map((row) => ({ name: labelOf(dimension)(row), value: row[field] })),
        emphasis: { itemStyle: { shadowBlur: 10, shadowColor: 'rgba(0, 0, 0, 0.5)' } },
      },
    ],
  }
}
