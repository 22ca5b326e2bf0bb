import { refuse } from '../actions'
import type { Collection, Row } from '../records'

/**
 * Editors send whole records back, old figures and states included, with numbers as texts. A save takes what the editor
 * owns, named by an empty form: `formOf({ companyName: '', delivery: 0, payday: null as number | null }, args.offer)`.
 * A figure that may be missing starts as null.
 */
export function formOf<Form extends object>(empty: Form, sent: object): Form {
  const given = sent as Record<string, unknown>
  const field = (name: string, first: unknown) => {
    const value = given[name]
    const missing = value === undefined || value === null || value === ''
    if (first === null) return missing ? null : Number(value)
    if (typeof first === 'number') return Number(value) || 0
    return typeof first === 'string' ? String(value ?? '') : (value ?? first)
  }
  return Object.fromEntries(Object.entries(empty).map(([name, first]) => [name, field(name, first)])) as Form
}

/** What was deleted elsewhere meanwhile doesn't come back by being saved. */
export function stored<T extends Row>(records: Collection<T>, id: unknown) {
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
