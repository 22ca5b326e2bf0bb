import {
  Fragment,
  camelize,
  createTextVNode,
  defineComponent,
  h,
  type Component,
  type DefineSetupFnComponent,
  type SlotsType,
  type VNode,
  type VNodeArrayChildren,
} from 'vue'
import { t } from '../../i18n'
import { formatNumber } from '../../util/formatters'

interface ColumnProps<Row> {
  /** Translated; a slot `header` takes its place. */
  label?: string
  /** The field that is shown, unless a slot draws the cells; sorting names it too. At the right, numbers are grouped. */
  prop?: keyof Row & string
  /** Makes a text of the field's value, or of the row where there is no `prop`: `formatDate`, `formatDateTime`, `t` … */
  as?: (value: never) => unknown
  /** A second field, quietly below the first; without a value it shows what `otherwise` says. */
  below?: keyof Row & string
  otherwise?: string
  /** Fixed in pixels; without it the column takes its share of the room, but at least `minWidth`. */
  width?: number | string
  minWidth?: number | string
  align?: 'center' | 'right'
  /** Stays in sight at this side; without a value at the left. */
  fixed?: boolean | 'right'
  sortable?: boolean
  /** Long texts are cut; the whole text shows while the pointer rests on them. */
  oneLine?: boolean
}

interface Place<Row> {
  row: Row
  index: number
}

interface ColumnSlots {
  default?: (place: Place<object>) => VNode[]
  header?: () => VNode[]
  foot?: () => VNode[]
}

type ColumnOf<Row> = DefineSetupFnComponent<
  ColumnProps<Row>,
  never[],
  SlotsType<{ default: Place<Row>; header: void; foot: void }>
>

/** Draws nothing by itself: the table reads it. */
const TableColumn = defineComponent(() => () => undefined, {
  props: ['label', 'prop', 'as', 'below', 'otherwise', 'width', 'minWidth', 'align', 'fixed', 'sortable', 'oneLine'],
})

/**
 * The column of a `DataTable` or `ListTable` over such records: `const TableColumn = columnsOf<Order>()`. `:as="formatDate"` says
 * how its value is shown, `align="right"` groups amounts; a second field stands quietly `below` the first, under
 * `:label="joinLabels('名称', '物料编码')"`. Sums stand in a slot `foot`.
 */
export const columnsOf = <Row extends object>() => TableColumn as unknown as ColumnOf<Row>

/** The rows' places, from 1: `<RowNumber />` among the columns. */
export const RowNumber = (look: { fixed?: boolean }) => {
  const slots = { default: ({ index }: Place<object>) => index + 1 }
  return [h(TableColumn as Component, { label: '#', width: 44, align: 'center', ...look }, slots)]
}

/** Columns under a common heading. */
export const TableGroup = defineComponent<{ label: string }>(() => () => undefined, { props: ['label'] })

/** The heading of a column with several fields: "名称 | 物料编码". */
export const joinLabels = (...names: string[]) => names.map((name) => t(name)).join(' | ')

export interface Column {
  label?: string
  sortable: boolean
  /** Whatever a cell of this column takes: its class and style. */
  cell: { class: unknown[]; style: Record<string, string> }
  width: string
  /** In pixels. */
  least: number
  slots: ColumnSlots
  prop?: string
  /** What a cell shows that no slot draws. */
  draw: (row: Record<string, unknown>) => string | VNode[]
  group?: string
}

const asText = (value: unknown) => String(value ?? '')
const isSet = (value: unknown) => value === '' || !!value

function drawing({ prop, as, below, otherwise, align }: Found['given']): Column['draw'] {
  const shown = (as ?? ((value) => value)) as (value: unknown) => unknown
  const text = align === 'right' ? (formatNumber as typeof asText) : asText
  const main = (row: Record<string, unknown>) => text(shown(prop ? row[prop] : as && row))
  if (!below) return main
  return (row) => [createTextVNode(main(row)), h('div', { class: 'faint lines' }, asText(row[below] || otherwise))]
}

/** The columns among the children of a table, with their places. */
export function readColumns(children: VNodeArrayChildren): Column[] {
  const found = collect(children)
  const flexible = found.filter(({ given }) => !given.width)
  const least = ({ given }: Found) => Number(given.width ?? given.minWidth ?? 80)
  const shares = flexible.reduce((sum, column) => sum + least(column), 0)
  const taken = found.reduce((sum, { given }) => sum + Number(given.width ?? 0), 0)
  // 100cqw counts in the scroll bar's 8 pixels. On paper there is no room to share: see print.ts.
  const widthOf = (column: Found) =>
    column.given.width
      ? `${column.given.width}px`
      : `max(${least(column)}px, (var(--room, 100cqw - 8px) - ${taken}px) * ${least(column) / shares})`
  const columns = found.map((column): Column => {
    const { given, slots, group } = column
    return {
      label: given.label,
      prop: given.prop,
      sortable: isSet(given.sortable),
      cell: { class: [given.class, given.align, { 'one-line': isSet(given.oneLine) }], style: {} },
      width: widthOf(column),
      least: least(column),
      slots,
      draw: drawing(given),
      group,
    }
  })
  const pin = (side: 'left' | 'right', pinned: Column[]) =>
    pinned.forEach(({ cell }, index) => {
      const before = pinned.slice(0, index).map(({ width }) => width)
      cell.class.push('fixed', index === pinned.length - 1 && `${side}-edge`)
      cell.style[side] = before.length ? `calc(${before.join(' + ')})` : '0'
    })
  const at = (side: 'left' | 'right') =>
    columns.filter((_, index) => {
      const { fixed } = found[index].given
      return side === 'right' ? fixed === 'right' : fixed !== 'right' && isSet(fixed)
    })
  pin('left', at('left'))
  pin('right', at('right').toReversed())
  return columns
}

interface Found {
  given: ColumnProps<Record<string, unknown>> & { class?: unknown }
  slots: ColumnSlots
  group?: string
}

/** Several tables may share columns: a function that gives them stands among the others. */
type ColumnSet = (props: object) => VNode[]

function collect(children: VNodeArrayChildren, group?: string): Found[] {
  return (children as VNode[]).flatMap((node) => {
    if (node.type === Fragment) return collect(node.children as VNodeArrayChildren, group)
    const slots = (node.children ?? {}) as ColumnSlots
    if (node.type === TableGroup) return collect((slots.default as () => VNode[])(), node.props!.label)
    if (node.type !== TableColumn)
      return typeof node.type === 'function' ? collect((node.type as ColumnSet)(node.props ?? {}), group) : []
    const given = Object.entries(node.props ?? {}).map(([name, value]) => [camelize(name), value])
    return [{ given: Object.fromEntries(given), slots, group }]
  })
}
