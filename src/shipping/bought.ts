import { utils } from '@/foundation/util'
import type { PurchaseLineRow } from '@/purchasing'

/** The quantity of a purchase line that is neither dispatched nor in stock. */
export const leftToCome = ({ count, dispatchCount, batchCount }: PurchaseLineRow) =>
  utils.numAddArr([count, -dispatchCount, -batchCount])
