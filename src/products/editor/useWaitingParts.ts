import { shallowRef } from 'vue'
import { $mMessage, useScreenTab } from '@/foundation'
import { toastOnError } from '@/foundation/kit'
import type { BomRow } from '../products.types'
import { saveParts } from './editor.api'
import { partsFault, storedParts } from './parts'

/** The parts of a new kit, which can be stored only after the product itself. */
export function useWaitingParts() {
  const parts = shallowRef<BomRow[]>([])
  useScreenTab().guard(() => parts.value.length > 0)
  return {
    parts,
    fault: (id?: number) => (parts.value.length ? partsFault(parts.value, id) : undefined),
    /** True if all parts are stored. */
    async store(id: number) {
      if (!parts.value.length) return true
      if ((await toastOnError(saveParts(id, storedParts(parts.value))))?.data?.code !== 1) return false
      $mMessage('BOM保存成功')
      return true
    },
  }
}
