import { computed, reactive, toValue, type ComputedRef, type MaybeRefOrGetter } from 'vue'
import { useScreenTab } from '../../app/tab'

/**
 * Keeps a draft for each record while its dialog is closed or another record is shown: each `record` gets its draft back, or a
 * `blank` one. `unsaved` says whether the user would miss a draft: then closing the tab asks first.
 */
export function useRecordDraft<Kept extends object>(
  record: MaybeRefOrGetter<unknown>,
  blank: () => Kept,
  unsaved?: (kept: Kept) => unknown,
): ComputedRef<Kept> {
  const drafts = new Map<unknown, Kept>()
  if (unsaved) useScreenTab().guard(() => [...drafts.values()].some(unsaved))
  return computed(() => {
    const key = toValue(record)
    const draft = drafts.get(key) ?? (reactive(blank()) as Kept)
    drafts.set(key, draft)
    return draft
  })
}
