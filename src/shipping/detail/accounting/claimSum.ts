import type { ClaimRow } from '@/finance'
import { formatNumber, utils } from '@/foundation/util'

type Claimed = Pick<ClaimRow, 'currencyEname' | 'money' | 'serviceMoney'>

/** What the receipts come to as they were paid; in different currencies they have no sum. */
export const claimSum = (claims: Claimed[], amount: 'money' | 'serviceMoney') =>
  new Set(claims.map(({ currencyEname }) => currencyEname)).size > 1
    ? ''
    : formatNumber(utils.numAddArr(claims, (claim) => claim[amount]))
