import { fieldNames, type NamedField, type OneOf } from '../../src/foundation/util/fieldNames'
import { refuse } from '../actions'
import type { Collection, Row } from '../records'

/**
 * Editors send whole records back, old figures and states included, with numbers as texts. A save takes what the editor
 * owns, named by an empty form: `parseForm({ companyName: '', delivery: 0, payday: null as number | null }, args.offer)`.
 * A figure that may be missing starts as null. Blanks around a line go: nobody would find a number by them.
 */
export function parseForm<Form extends object>(empty: Form, sent: object): Form {
  const given = sent as Record<string, unknown>
  const field = (name: string, first: unknown) => {
    const value = given[name]
    const missing = value === undefined || value === null || value === ''
    if (first === null) return missing ? null : Number(value)
    if (typeof first === 'number') return Number(value) || 0
    if (typeof first !== 'string') return value ?? first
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

/** What the log of changes calls a form's fields: as the screens do, unless it has a name of its `own`. */
export function labelsOf<Form extends object, Untold extends keyof Form = never>(
  form: Form & { [Field in Exclude<keyof Form, NamedField | Untold>]: 'is missing in fieldNames.ts' },
  own: { [Field in keyof Form]?: string },
  untold: Untold[] = [],
): { [Field in keyof Form]?: string } {
  const told = (Object.keys(form) as (keyof Form)[]).filter((field) => !untold.includes(field as Untold))
  return Object.fromEntries(told.map((field) => [field, own[field] ?? fieldNames[field as string]])) as typeof own
}

/** What was deleted elsewhere meanwhile doesn't come back by being saved. */
export function existingId<T extends Row>(records: Collection<T>, id: unknown) {
  if (id && !records.get(id)) refuse('该记录不存在或已被删除')
  return id ? Number(id) : undefined
}

/** What lines of orders, purchases and shipments keep of their product. */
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
