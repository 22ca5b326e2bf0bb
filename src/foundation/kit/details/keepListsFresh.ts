import { watch } from 'vue'
import { useRootStore } from '../../app/store'
import { useScreenTab } from '../../app/tab'
import type { Answer } from '../../server/reply'
import { toastOnError } from '../forms/useSubmit'
import { useTakeLatest } from '../interaction/useTakeLatest'
import type { Load } from './useLoad'

/**
 * Reloads the `lists` from which an open form offers choices when its tab comes forward: the user may have added an entry in the
 * settings. `take` is for lists that are also kept elsewhere, and for exchange rates: `rebased` says that the base currency has
 * changed. A form that sends a rate begins its submit with `if (!(await refreshRates())) return`.
 */
export function keepListsFresh<Form extends { lists: unknown }>(
  form: Load<Form>,
  fetch: () => Promise<Answer<Form['lists']>>,
  take?: (lists: Form['lists'], rebased: boolean) => void,
) {
  const { inFront } = useScreenTab()
  const store = useRootStore()
  const takeLatest = useTakeLatest()
  /** The currency that the rates are counted in. */
  let base = store.basicCurrency

  async function put(request: Promise<Answer<Form['lists']> | undefined>): Promise<boolean> {
    const now = store.basicCurrency
    const reply = await request
    if (!reply?.data || !form.data) return false
    form.data = { ...form.data, lists: reply.data }
    const rebased = base !== now
    base = now
    take?.(reply.data, rebased)
    return true
  }
  watch([inFront, () => store.basicCurrency], () => {
    if (inFront.value && form.data && !form.busy) void put(takeLatest(fetch().catch(() => undefined)))
  })

  /** Reads the rates again if the base currency has changed; false if that fails. */
  const refreshRates = async () => base === store.basicCurrency || put(toastOnError(fetch()))
  return { refreshRates }
}
