/*
 * Renders packing columns as an array of vnodes, without an element around them, for use inside a
 * table. Plain fields are named by `prop`; the other cells are computed from the row in a default
 * slot, the volume by `packed` from the row and its quantity.
 */
import { h, type FunctionalComponent } from 'vue'
import { t } from '../../i18n'
import type { Numeric } from '../../util/decimals'
import { packed, type Packing } from '../../util/packing'
import { columnsOf } from '../lists/columns'

/**
 * The index signature allows `row[quantity]` with a name known only at run time; the value is then
 * `unknown`, hence the cast to `Numeric`.
 */
type Line = Packing & { pack_name?: string } & Record<string, unknown>
const TableColumn = columnsOf<Line>()

/** The last columns of an editor's table, for the packing of the goods. `quantity` is the name of the line's field. */
export const PackingColumns: FunctionalComponent<{ quantity: string }> = ({ quantity }) => [
  h(TableColumn, { label: t('包装方式'), width: 76 }, { default: ({ row }: { row: Line }) => t(row.pack_name ?? '') }),
  h(TableColumn, { label: t('包装内数量'), prop: 'packNum', width: 84, align: 'right' }),
  h(
    TableColumn,
    { label: `${t('包装尺寸')} cm x cm x cm`, width: 150, align: 'right' },
    { default: ({ row }: { row: Line }) => [row.length, row.width, row.height].filter(Boolean).join(' x ') },
  ),
  h(TableColumn, { label: t('净重'), prop: 'netweight', width: 66, align: 'right' }),
  h(TableColumn, { label: t('毛重'), prop: 'weight', width: 66, align: 'right' }),
  h(
    TableColumn,
    { label: t('分项体积'), width: 84, align: 'right' },
    { default: ({ row }: { row: Line }) => packed(row, row[quantity] as Numeric).volume },
  ),
]
