/*
 * Reads and replaces the parts lists of kits and calculates a kit's figures from its parts. The
 * calculation works on the parts sent by the client and stores nothing, so it can run before a
 * list is saved. Saving checks the whole list first and then swaps the old lines for the new ones.
 */
import { roundPrice } from '../../src/foundation/util/decimals'
import { actions, data, refuse } from '../actions'
import { roundFloat, sumOf } from '../flow/amounts'
import { productRow } from '../flow/goods'
import { keepPartsLists } from '../flow/moves'
import { bomLines, products, type StoredProduct } from '../flow/records'
import { rateOf } from '../flow/terms'
import type { User } from '../seed/organisation'
import { productOf } from './save'

/**
 * The line is spread over the product's row, so id is that of the line and not of the product; use
 * child_product_id for the latter. Each part must still exist as a product, which holds because
 * deletion refuses products that are parts.
 */
export const partsOf = ({ id }: StoredProduct, user: User) =>
  bomLines
    .by('product_id', id)
    .toSorted((one, other) => one.sort - other.sort)
    .map((line) => ({ ...productRow(products.get(line.child_product_id)!, user), ...line }))

interface Part {
  product_id: number
  quantity: number
}

/**
 * A kit's prices, weights and sizes, worked out from its parts. A figure that one part lacks, or the user may not see,
 * is left out.
 */
function kitFigures(parts: Part[], user: User) {
  const children = parts.map(({ product_id, quantity }) => ({
    ...productRow(productOf(product_id), user),
    quantity: Number(quantity),
  }))
  type Child = (typeof children)[number]
  // Adds up value times quantity. A single null makes the whole sum undefined, since a total
  // without that part would look complete but be too low.
  const sum = (value: (child: Child) => number | null) =>
    children.some((child) => value(child) === null)
      ? undefined
      : sumOf(children, (child) => value(child)! * child.quantity)
  // The total is in the currency of the first part. With 1 part at 10 in a currency of rate 7 and
  // 2 parts at 35 in one of rate 1, it is 10 + 2 × 35 / 7 = 20.
  const money = (amount: 'price' | 'purchase', currency: 'currency' | 'purchaseCurrency') => {
    const [{ [currency]: kitCurrency }] = children
    const total = sum((child) =>
      child[amount] === null || !child[currency]
        ? null
        : (child[amount] * rateOf(child[currency])) / rateOf(kitCurrency),
    )
    return { amount: total && roundPrice(total, 2), currency: total && kitCurrency }
  }
  const [price, purchase] = [money('price', 'currency'), money('purchase', 'purchaseCurrency')]
  // A side that isn't filled in counts as 0 here, unlike a missing weight, which leaves out the
  // whole figure.
  const largest = (side: 'length' | 'width' | 'height') => Math.max(...children.map((child) => child[side] ?? 0))
  const profits = sum(({ basic_profit }) => basic_profit)
  /** A product's weight is that of a full carton. */
  const totalWeight = (weight: 'weight' | 'netweight') => {
    // A carton of 12 with 24 pieces gives 0.5 per piece, so 3 pieces add 1.5. Without a packNum
    // the weight is taken as that of one piece.
    const total = sum((child) => (child[weight] === null ? null : child[weight] / (child.packNum || 1)))
    return total && roundFloat(Math.round(total * 1000) / 1000)
  }
  const count = sumOf(children, ({ quantity }) => quantity)
  // The profit is an average weighted by quantity: 2 parts with 10 and 1 with 25 give 45 / 3 = 15.
  return {
    purchase: purchase.amount,
    purchase_currency: purchase.currency,
    price: price.amount,
    currency: price.currency,
    basic_profit: profits && roundFloat(Math.round((profits / count) * 100) / 100),
    production_cost: sum(({ production_cost }) => production_cost),
    weight: totalWeight('weight'),
    netweight: totalWeight('netweight'),
    length: roundFloat(largest('length') * count),
    width: roundFloat(largest('width') * count),
    height: roundFloat(largest('height') * count),
  }
}

actions({
  'product/saveBom'({ args, need }) {
    need('manageProducts')
    const { id } = productOf(args.product_id)
    const lines: { child_product_id: number; quantity: number; sort: number }[] = args.bomlist ?? []
    // Looking up each part refuses unknown products, and the Set shrinks when a part is listed
    // twice, which the size check below relies on.
    const parts = new Set(lines.map((line) => productOf(line.child_product_id).id))
    if (parts.has(id)) refuse('组装产品不能包含自己')
    if (parts.size < lines.length) refuse('子产品不可重复')
    if (lines.length === 1) refuse('组装产品至少需要2个子产品')
    if (lines.some(({ quantity }) => !(Number(quantity) > 0))) refuse('请填写大于0的BOM数量')
    keepPartsLists(id)
    // The list is replaced as a whole, and only after the checks, so a refused one leaves the old
    // lines in place.
    bomLines.remove(bomLines.by('product_id', id).map((line) => line.id))
    for (const { child_product_id, quantity, sort } of lines) {
      bomLines.add({ product_id: id, child_product_id, quantity: Number(quantity), sort: Number(sort) })
    }
    // An empty or absent list passes the checks and clears the parts, which is how a kit becomes a
    // plain product again: is_combo is then 0.
    return data({ code: 1, is_combo: lines.length ? 1 : 0 })
  },
  'product/calculateCombination': ({ args, user }) => data(kitFigures(args.children, user)),
})
