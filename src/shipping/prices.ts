import { hasRight, hiddenPrice } from '@/foundation'
import { grouped, type Numeric } from '@/foundation/util'

/** Merchandisers ship goods and take them in without learning what they have cost. */
export const seesPurchasePrices = () => hasRight(504, 505, 604)
export const purchasePrice = (price: Numeric) => (seesPurchasePrices() ? grouped(price) : hiddenPrice)
