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
import { formatNumber } from '../../util/decimals'

interface ColumnProps<Row> {
  /** The heading, already translated; the slot `header` replaces it. */
  label?: string
  /** The name of the field that is shown and sorted by. In columns with `align="right"`, numbers get commas. */
  prop?: keyof Row & string
  /** Formats the field's value or, without a `prop`, the row: `formatMoney`, `formatDate`, `t` … */
  as?: (value: never) => unknown
  /** The name of a second field, shown in grey below the first. Without a value, `otherwise` is shown. */
  below?: keyof Row & string
  otherwise?: string
  /** A fixed width in pixels. Without it, the column shares the remaining width, but has at least `minWidth`. */
  width?: number | string
  minWidth?: number | string
  align?: 'center' | 'right'
  /** The column stays at this side when the table scrolls; without a value at the left. */
  fixed?: boolean | 'right'
  sortable?: boolean
  /** Cuts long texts; the pointer shows the whole text. */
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

/** Draws nothing itself: the table reads the columns from its children. */
const TableColumn = defineComponent(() => () => undefined, {
  props: ['label', 'prop', 'as', 'below', 'otherwise', 'width', 'minWidth', 'align', 'fixed', 'sortable', 'oneLine'],
})

/**
 * The column of a `DataTable` or `ListTable` over such records: `const TableColumn = columnsOf<Order>()`. `:as="formatDate"`
 * says how its value is shown, `align="right"` groups digits, and `:as="formatMoney"` gives amounts their cents, too; a second
 * field stands quietly `below` the first, under `:label="joinLabels('名称', '物料编码')"`. Sums stand in a slot `foot`.
 */
export const columnsOf = <Row extends object>() => TableColumn as unknown as ColumnOf<Row>

/** A column with the row's number, from 1: `<RowNumber />`. */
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
  /** The class and style of the column's cells. */
  cell: { class: unknown[]; style: Record<string, string> }
  width: string
  /** In pixels. */
  least: number
  slots: ColumnSlots
  prop?: string
  /** Draws a cell if the column has no slot. */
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

/** Reads the columns from the children of a table. */
export function readColumns(children: VNodeArrayChildren): Column[] {
  const found = collect(children)
  const flexible = found.filter(({ given }) => !given.width)
  const least = ({ given }: Found) => Number(given.width ?? given.minWidth ?? 80)
  const shares = flexible.reduce((sum, column) => sum + least(column), 0)
  const taken = found.reduce((sum, { given }) => sum + Number(given.width ?? 0), 0)
  // 100cqw includes the scroll bar's 8 pixels. On paper, columns have their least width: see print.ts.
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

/** A functional component that returns columns for several tables, such as `PackingColumns`. */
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
