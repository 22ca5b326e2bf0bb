import { fieldNames, type NamedField, type OneOf } from '../../src/foundation/util/fieldNames'
import { refuse } from '../actions'
import type { Collection, Row } from '../records'

/**
 * Takes the fields of a form from a request. Editors send whole records back, with calculated figures and states, and
 * with numbers as texts. Only the fields of the empty form are taken:
 * `parseForm({ companyName: '', beishu: 1, payday: null as number | null }, args.offer)`. Its values are the defaults
 * for missing ones. Spaces around a line are removed, or searches wouldn't find the value.
 */
export function parseForm<Form extends object>(empty: Form, sent: object): Form {
  const given = sent as Record<string, unknown>
  const field = (name: string, first: unknown) => {
    const value = given[name]
    const missing = value === undefined || value === null || value === ''
    if (missing && typeof first !== 'string') return first
    if (first === null) return Number(value)
    if (typeof first === 'number') return Number(value) || 0
    if (typeof first !== 'string') return value
    const text = String(value ?? '')
    return text.includes('\n') ? text : text.trim()
  }
  return Object.fromEntries(Object.entries(empty).map(([name, first]) => [name, field(name, first)])) as Form
}

/** Fields of an empty form that begin alike: `blank('', 'cname ename', 'model_number')`. */
export const blank = <First, Fields extends string>(first: First, ...lines: Fields[]) =>
  Object.fromEntries(lines.flatMap((line) => line.split(' ')).map((field) => [field, first])) as Record<
    OneOf<Fields>,
    First
  >

/** The names of a form's fields in the log of changes: `ownLabels`, else those of the screens. `unlogged` have none. */
export function labelsOf<Form extends object, Unlogged extends keyof Form = never>(
  form: Form & {
    [Field in Exclude<keyof Form, NamedField | Unlogged>]: { 'This field is missing in fieldNames.ts': true }
  },
  ownLabels: { [Field in keyof Form]?: string },
  { unlogged = [] }: { unlogged?: Unlogged[] } = {},
): { [Field in keyof Form]?: string } {
  const logged = (Object.keys(form) as (keyof Form)[]).filter((field) => !unlogged.includes(field as Unlogged))
  return Object.fromEntries(
    logged.map((field) => [field, ownLabels[field] ?? fieldNames[field as string]]),
  ) as typeof ownLabels
}

/** The id of a record to be saved; none for a new one. Refuses if a colleague has deleted the record meanwhile. */
export function existingId<T extends Row>(records: Collection<T>, id: unknown) {
  if (id && !records.get(id)) refuse('该记录不存在或已被删除')
  return id ? Number(id) : undefined
}

/** The fields that lines of orders, purchases and shipments copy from their product. */
export const goodsForm = {
  product_id: 0,
  productCname: '',
  productEname: '',
  productType: '',
  specification: '',
  attribute: '',
  materialCode: '',
  unitCname: '',
  unitEname: '',
  beishu: 1,
  pack_name: '',
  packNum: 0,
  length: 0,
  width: 0,
  height: 0,
  netweight: 0,
  weight: 0,
}
