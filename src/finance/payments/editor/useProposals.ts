import { watch, type Ref } from 'vue'
import { payable, utils } from '@/foundation/util'
import type { PurchaseRow } from '@/purchasing'
import type { PaymentForm, PaymentItem } from '../payments.api'

/**
 * The amount that a purchase order's terms make due now: the deposit on the whole order, plus the rest of the price of
 * the goods that have arrived, less earlier payments. Never more than is open: the supplier may have granted a deduction.
 * Rounded to what a bank can pay.
 */
export function dueFor({ totalPrice, comeMoney, payMoney, propay }: PurchaseRow): number {
  const share = utils.numDiv(propay, 100)
  const due = utils.numAdd(utils.numMul([totalPrice, share]), utils.numMul([comeMoney, utils.numAdd(1, -share)]))
  return Math.max(0, payable(utils.numAdd(Math.min(due, totalPrice), -payMoney)))
}

/** Proposes an amount for each purchase order, and follows rates and prices until the user types another one. */
export function useProposals(request: Ref<PaymentForm>, items: { readonly rows: PaymentItem[] }) {
  const proposals = new WeakMap<object, { purchase: PurchaseRow; money: number }>()

  /** The amount due, in the currency of the request. */
  function amountFor(purchase: PurchaseRow): number {
    const { currency, exchangeRate } = request.value
    const due = dueFor(purchase)
    if (purchase.currency === currency || !Number(exchangeRate)) return due
    return utils.numDiv(utils.numMul([due, purchase.exchangeRate]), exchangeRate, 2)
  }

  function updateAmount(item: PaymentItem, purchase?: PurchaseRow) {
    const proposed = proposals.get(item)
    if (!proposed) return
    if (purchase) proposed.purchase = purchase
    if (item.money === proposed.money && !item.muitJson) item.money = proposed.money = amountFor(proposed.purchase)
  }

  watch(
    () => Number(request.value.exchangeRate) && [request.value.currency, request.value.exchangeRate].join(),
    (rated) => {
      if (rated) items.rows.forEach((item) => updateAmount(item))
    },
    { flush: 'sync' },
  )

  return {
    amountFor,
    /** Which purchase order an item was proposed for. */
    purchaseOf: (item: PaymentItem) => proposals.get(item)?.purchase,
    keep: (item: PaymentItem, purchase: PurchaseRow, money: number) => proposals.set(item, { purchase, money }),
    updateAmount,
    /** Converts the orders' rates when the base currency changes. */
    rebase(factor: (rate: number) => number) {
      for (const item of items.rows) {
        const proposed = proposals.get(item)
        if (!proposed) continue
        proposed.purchase = { ...proposed.purchase, exchangeRate: factor(proposed.purchase.exchangeRate) }
      }
    },
  }
}
