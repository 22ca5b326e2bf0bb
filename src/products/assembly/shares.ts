import { t } from '@/foundation'
import { takeInOrder, utils, type Numeric } from '@/foundation/util'
import type { AssemblyPart } from '../products.types'

/** A part with what is taken of each of its batches. */
export interface SharedPart extends AssemblyPart {
  batches: (AssemblyPart['batches'][number] & { use_num?: Numeric })[]
}

const { numAddArr, numMul } = utils
export const needOf = ({ bom_quantity }: AssemblyPart, kits: Numeric) => numMul([bom_quantity, kits])

/** A typed number of kits, as far as there can be so many. */
export const possibleKits = (typed: Numeric, most: number) => Math.min(Math.max(Number(typed) || 0, 0), most)

/** The first batches first. */
export function takeShares(parts: SharedPart[], kits: Numeric) {
  for (const part of parts) {
    const usable = part.batches.map(({ usable_num }) => usable_num)
    const shares = takeInOrder(needOf(part, kits), usable)
    part.batches.forEach((batch, at) => (batch.use_num = shares[at]))
  }
}

/** A part from a single batch follows the number of kits; several batches are the user's own affair. */
export function followKits(parts: SharedPart[], kits: Numeric) {
  for (const part of parts) if (part.batches.length === 1) part.batches[0].use_num = needOf(part, kits)
}

export const isCovered = (part: SharedPart, kits: Numeric) =>
  numAddArr(part.batches, ({ use_num }) => use_num) === needOf(part, kits)

/** Why so many kits can't be made of these shares. */
export function assemblyFault(parts: SharedPart[], kits: Numeric, most: number): string | undefined {
  if (!(Number(kits) > 0)) return t('组合数量必须大于 0')
  if (Number(kits) > most) return t('组合数量不能超过最大可组装数量')
  for (const part of parts) {
    const name = part.cname || part.ename
    if (part.batches.some(({ use_num, usable_num }) => Number(use_num) < 0 || Number(use_num) > usable_num)) {
      return t('{}的批次使用数量不能小于0或大于可用库存', name)
    }
    if (!isCovered(part, kits)) return t('{}的批次使用数量与BOM用量不一致', name)
  }
}

export const sourcesOf = (parts: SharedPart[]) =>
  parts.flatMap(({ batches }) =>
    batches
      .filter(({ use_num }) => Number(use_num) > 0)
      .map(({ id, use_num }) => ({ warebatch_id: id, num: Number(use_num) })),
  )
