import { $mMessage, t } from '@/foundation'
import { confirmed, useSubmit, type useLines } from '@/foundation/kit'
import { utils, type Numeric } from '@/foundation/util'
import type { Reply } from '@/foundation'
import type { DispatchLineRow } from '@/shipping'
import type { InvoicedGoods } from './invoices.api'

export const isEntered = (value: Numeric) => !utils.isInputEmpty(value)

export const priceOf = ({ type, rebatePrice, price }: Pick<InvoicedGoods, 'type' | 'rebatePrice' | 'price'>) =>
  type === '采购' ? rebatePrice : price

/** A line's part of the invoice's amount; nothing without a quantity. */
export const amountOf = (line: InvoicedGoods) =>
  isEntered(line.invoiceCount) ? utils.numMul([line.invoiceCount, priceOf(line)], 2) : undefined

/**
 * The error text if the goods don't fit the invoice's sign: returned goods belong on negative invoices, all others on
 * positive ones.
 */
export function signFault(taxmoney: number, goods: Pick<DispatchLineRow, 'dispatchProductCount'>[]) {
  if (taxmoney < 0) return goods.some((line) => line.dispatchProductCount > 0) && '负数发票只能绑定负数发货单'
  return goods.some((line) => line.dispatchProductCount < 0) && '正数发票只能绑定正数发货单'
}

/** Takes a line off the invoice: a stored one after a question. */
export function useRelease<Line extends { id?: number }>(
  lines: Pick<ReturnType<typeof useLines<Line>>, 'remove'>,
  question: string,
  release: (id: number) => Promise<Reply>,
) {
  return useSubmit(async (line: Line) => {
    if (line.id) {
      if (!(await confirmed(t(question))) || !(await release(line.id)).ok) return
      $mMessage('已解除绑定')
    }
    lines.remove(line)
  })
}
