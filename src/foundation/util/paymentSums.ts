import { covered, numAddArr, type Numeric } from './decimals'

/** The sums of a payment request's items, by the kind of document that they pay for. */
export type PaymentSums = Partial<Record<'采购单' | '采购其他费用' | '订单' | '出运单', number>>

/** The total of a request. Not the sum of all: an order's costs are listed under its shipments, too. */
export const largestSum = (sums: PaymentSums) =>
  Object.values(sums).reduce((largest, sum) => (Math.abs(sum) > Math.abs(largest) ? sum : largest), 0)

/**
 * How much of each sum is requested if the user has changed the request's `total`. A smaller total first lowers the further
 * costs of purchases; no other sum may then exceed the rest. A larger total raises the largest of the other sums.
 */
export function requestedSums(total: Numeric, { 采购其他费用: extras = 0, ...others }: PaymentSums): PaymentSums {
  const largest = largestSum(others)
  const missing = numAddArr([largest, extras, -Number(total)])
  const requestedExtras = numAddArr([extras, -covered(extras, missing)])
  const rest = numAddArr([total, -requestedExtras])
  const requested = Object.entries(others).map(([type, sum]) => [type, sum === largest ? rest : covered(sum, rest)])
  return { ...Object.fromEntries(requested), 采购其他费用: requestedExtras }
}
