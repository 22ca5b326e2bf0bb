import type { PurchaseLine } from '../purchasing.types'

/**
 * Whether a line is for a sales order. In lists, some services leave `offerProductid` out, but not `waitPurchaseCount`.
 */
export const isForOrder = ({ offerProductid, waitPurchaseCount }: PurchaseLine) =>
  waitPurchaseCount != null && !!(offerProductid ?? waitPurchaseCount)
