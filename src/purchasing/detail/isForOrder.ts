import type { PurchaseLine } from '../purchasing.types'

/** Whether a line is bought for a sales order: lists needn't say for which one, but what it was waiting for. */
export const isForOrder = ({ offerProductid, waitPurchaseCount }: PurchaseLine) =>
  waitPurchaseCount != null && !!(offerProductid ?? waitPurchaseCount)
