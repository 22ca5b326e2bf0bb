import { utils } from '@/foundation/util'
import type { PurchaseLineRow } from '@/purchasing'

/** The quantity of a purchase line that is neither dispatched nor in stock. Some services leave `shengyushuliang` out. */
export const leftToCome = ({ shengyushuliang, count, dispatchCount, batchCount }: PurchaseLineRow) =>
  shengyushuliang ?? utils.numAddArr([count, -dispatchCount, -batchCount])
