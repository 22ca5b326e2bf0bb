import { computed, reactive, toValue, type ComputedRef, type MaybeRefOrGetter } from 'vue'
import { useScreenTab } from '../../app/tab'

/**
 * What waits while its dialog is closed, or while another record is shown, belongs to its record: each `record` finds
 * its own again, or a `blank` one. `unsaved` tells whether one would be missed.
 */
export function useRecordDraft<Kept extends object>(
  record: MaybeRefOrGetter<unknown>,
  blank: () => Kept,
  unsaved?: (kept: Kept) => unknown,
): ComputedRef<Kept> {
  const all = new Map<unknown, Kept>()
  if (unsaved) useScreenTab().guard(() => [...all.values()].some(unsaved))
  return computed(() => {
    const key = toValue(record)
    const own = all.get(key) ?? (reactive(blank()) as Kept)
    all.set(key, own)
    return own
  })
}
