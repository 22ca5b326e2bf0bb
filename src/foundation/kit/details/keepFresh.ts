import { computed, inject, toValue, watch, type InjectionKey, type MaybeRefOrGetter, type Ref } from 'vue'
import { useRootStore } from '../../app/store'
import { useScreenTab } from '../../app/tab'
import { lastInvalidation } from '../../server/lastInvalidation'
import { today } from '../../util/today'

/**
 * Reads what stands open of a record again when it may have changed elsewhere: as it comes forward, in its tab or beside
 * its list, and when the service tells the user of the record. For a form, `reload` has to keep what is typed.
 */
export function keepFresh(id: MaybeRefOrGetter<unknown>, shown: { busy?: boolean; reload(): unknown }) {
  const { inFront } = useScreenTab()
  const read = () => inFront.value && !shown.busy && void shown.reload()
  // Another record that comes forward is on its way by then. In another base currency, its amounts are other ones.
  watch([inFront, () => useRootStore().basicCurrency], read, { flush: 'post' })
  watch(lastInvalidation, (latest) => {
    const isMeant = 'told' in latest! ? latest.told && String(latest.told) === String(toValue(id)) : 'lost' in latest!
    if (isMeant) read()
  })
}

/** Provided by a screen whose detail lies over its list. */
export const coveredKey: InjectionKey<Ref<boolean> | undefined> = Symbol('covered')

/**
 * Reads again what may have become wrong, once the user sees it: after something was stored elsewhere, when a message
 * comes, and on the next day. What he does in it himself it shows by itself. `read` gives false if it has to wait for the
 * next occasion.
 */
export function reloadWhenOutdated(read: () => unknown) {
  const { inFront } = useScreenTab()
  const covered = inject(coveredKey, undefined)
  const seen = computed(() => inFront.value && !covered?.value)
  let since = performance.now()
  let outdated = false
  const renew = () => seen.value && outdated && (outdated = read() === false)
  watch([lastInvalidation, today], ([latest], [former]) => {
    outdated ||= !seen.value || latest === former || !('sent' in latest!) || latest.sent < since
    renew()
  })
  watch(
    seen,
    () => {
      since = performance.now()
      renew()
    },
    { flush: 'post' },
  )
}
