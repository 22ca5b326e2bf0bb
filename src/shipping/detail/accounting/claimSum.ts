import type { ClaimRow } from '@/finance'
import { formatMoney, utils } from '@/foundation/util'

type Claimed = Pick<ClaimRow, 'currencyEname' | 'money' | 'serviceMoney'>

/** The sum of the receipts in their currency; empty if they have different currencies. */
export const claimSum = (claims: Claimed[], amount: 'money' | 'serviceMoney') =>
  new Set(claims.map(({ currencyEname }) => currencyEname)).size > 1
    ? ''
    : formatMoney(utils.numAddArr(claims, (claim) => claim[amount]))
