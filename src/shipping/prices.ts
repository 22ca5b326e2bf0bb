import { may, hiddenPrice } from '@/foundation'
import { formatMoney, type Numeric } from '@/foundation/util'

/** A purchase price, hidden from users without the right to see it. */
export const purchasePrice = (price: Numeric) => (may('seePurchasePrices') ? formatMoney(price) : hiddenPrice)
