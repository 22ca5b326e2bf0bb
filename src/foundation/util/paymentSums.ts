import { covered, numAddArr, type Numeric } from './decimals'

/** What the items of a payment request come to, by what they pay for. */
export type PaymentSums = Partial<Record<'采购单' | '采购其他费用' | '订单' | '出运单', number>>

/** An order's costs are those of its shipments too: one sum, named twice. */
export const largestOf = (sums: PaymentSums) =>
  Object.values(sums).reduce((largest, sum) => (Math.abs(sum) > Math.abs(largest) ? sum : largest), 0)

/**
 * How much of each sum the request's total really asks for. Orders and shipments both count all of it; a purchase's
 * further costs get what it leaves beside the others. What is more than all is for the largest of these others.
 */
export function askedOf(total: Numeric, { 采购其他费用: extras = 0, ...others }: PaymentSums): PaymentSums {
  const largest = largestOf(others)
  const missing = numAddArr([largest, extras, -Number(total)])
  const asked = numAddArr([extras, -covered(extras, missing)])
  const rest = numAddArr([total, -asked])
  const counted = Object.entries(others).map(([type, sum]) => [type, sum === largest ? rest : covered(sum, rest)])
  return { ...Object.fromEntries(counted), 采购其他费用: asked }
}
