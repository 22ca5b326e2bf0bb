import { t } from '@/foundation'
import { nameWithCode, takeInOrder, utils, type Numeric } from '@/foundation/util'
import type { AssemblyPart } from '../products.types'

/** A part of a kit; `use_num` is the quantity taken from each batch. */
export interface SharedPart extends AssemblyPart {
  batches: (AssemblyPart['batches'][number] & { use_num?: Numeric })[]
}

const { numAddArr, numMul } = utils
export const needOf = ({ bom_quantity }: AssemblyPart, kits: Numeric) => numMul([bom_quantity, kits])

/** The typed number of kits, at most as many as possible. */
export const possibleKits = (typed: Numeric, maxKits: number) => Math.min(Math.max(Number(typed) || 0, 0), maxKits)

export function fillFromFirstBatches(parts: SharedPart[], kits: Numeric) {
  for (const part of parts) {
    const usable = part.batches.map(({ usable_num }) => usable_num)
    const shares = takeInOrder(needOf(part, kits), usable)
    part.batches.forEach((batch, at) => (batch.use_num = shares[at]))
  }
}

/**
 * A part with a single batch follows the number of kits; among several batches the user divides the quantity himself.
 */
export function followKits(parts: SharedPart[], kits: Numeric) {
  for (const part of parts) if (part.batches.length === 1) part.batches[0].use_num = needOf(part, kits)
}

export const isCovered = (part: SharedPart, kits: Numeric) =>
  numAddArr(part.batches, ({ use_num }) => use_num) === needOf(part, kits)

/** Why the kits can't be assembled from these batches; undefined if they can. */
export function assemblyFault(parts: SharedPart[], kits: Numeric, maxKits: number): string | undefined {
  if (!(Number(kits) > 0)) return t('组合数量必须大于 0')
  if (Number(kits) > maxKits) return t('组合数量不能超过最大可组装数量')
  for (const part of parts) {
    const name = nameWithCode({ ...part, cname: part.cname || part.ename })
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
