import { isZh } from '@/foundation'
import { unitName } from '@/foundation/util'

interface Named {
  cname: string
  ename?: string | null
}

/** Both names of a product; one that has the same in both languages is named once. */
export const bothNames = ({ cname, ename }: Named) => (cname === ename ? cname : `${cname}, ${ename || '~'}`)

/** Both names of a unit; who reads no Chinese gets the English one. */
export function bothUnits(unit: { unitCname?: string | null; unitEname?: string | null }) {
  return isZh ? [unit.unitCname, unit.unitEname].filter(Boolean).join('/') : unitName(unit)
}
