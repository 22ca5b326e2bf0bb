import { may, hiddenPrice } from '@/foundation'
import { formatNumber, type Numeric } from '@/foundation/util'

/** Merchandisers ship goods and take them in without learning what they have cost. */
export const purchasePrice = (price: Numeric) => (may('seePurchasePrices') ? formatNumber(price) : hiddenPrice)
