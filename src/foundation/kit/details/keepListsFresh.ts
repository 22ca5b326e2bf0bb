import { watch } from 'vue'
import { useRootStore } from '../../app/store'
import { useScreenTab } from '../../app/tab'
import type { Answer } from '../../server/reply'
import { toastOnError } from '../forms/useSubmit'
import { useTakeLatest } from '../interaction/useTakeLatest'
import type { Load } from './useLoad'

/**
 * The `lists` that an open form offers for choice are read again, alone, as it comes forward: whoever missed one has
 * just made it in the settings. `take` is for lists that are kept elsewhere too, and for rates: `rebased` says that they
 * count in another base currency from now on. A form that sends one begins with `if (!(await renewed())) return`.
 */
export function keepListsFresh<Form extends { lists: unknown }>(
  form: Load<Form>,
  fetch: () => Promise<Answer<Form['lists']>>,
  take?: (lists: Form['lists'], rebased: boolean) => void,
) {
  const { inFront } = useScreenTab()
  const store = useRootStore()
  const newest = useTakeLatest()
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
    if (inFront.value && form.data && !form.busy) void put(newest(fetch().catch(() => undefined)))
  })

  /** False if the rates of a new base currency can't be had. */
  const renewed = async () => base === store.basicCurrency || put(toastOnError(fetch()))
  return { renewed }
}
