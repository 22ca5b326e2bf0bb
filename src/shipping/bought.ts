import { utils } from '@/foundation/util'
import type { PurchaseLineRow } from '@/purchasing'

/** What of a purchase line hasn't come yet, in its unit; not every service says it. */
export const leftToCome = ({ shengyushuliang, count, dispatchCount, batchCount }: PurchaseLineRow) =>
  shengyushuliang ?? utils.numAddArr([count, -dispatchCount, -batchCount])
