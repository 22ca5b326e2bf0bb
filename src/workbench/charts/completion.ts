import { utils } from '@/foundation/util'

/** How much of a target is reached, in whole per cent; 0 without a target. */
export const completion = (money: number, target: number) =>
  target ? Math.floor(utils.numMul([utils.numDiv(money, target), 100])) : 0
