import { computed, inject, toValue, watch, type InjectionKey, type MaybeRefOrGetter, type Ref } from 'vue'
import { useRootStore } from '../../app/store'
import { useScreenTab } from '../../app/tab'
import { lastInvalidation } from '../../server/lastInvalidation'
import { today } from '../../util/today'

/**
 * Reloads an open record when it may have changed elsewhere: when its tab or panel comes forward, and when a message about the
 * record arrives. In a form, `reload` has to keep what is typed.
 */
export function keepFresh(id: MaybeRefOrGetter<unknown>, shown: { busy?: boolean; reload(): unknown }) {
  const { inFront } = useScreenTab()
  const read = () => inFront.value && !shown.busy && void shown.reload()
  // If another record comes forward, `busy` says that it is being read already. Amounts depend on the base currency.
  watch([inFront, () => useRootStore().basicCurrency], read, { flush: 'post' })
  watch(lastInvalidation, (latest) => {
    const isMeant =
      'noticeAbout' in latest!
        ? latest.noticeAbout && String(latest.noticeAbout) === String(toValue(id))
        : 'lost' in latest!
    if (isMeant) read()
  })
}

/** Whether a detail lies over the list of this screen. */
export const coveredKey: InjectionKey<Ref<boolean> | undefined> = Symbol('covered')

/**
 * Reloads lists and figures that may be outdated, as soon as the user sees them: after something was stored on another screen,
 * after a message, and on the next day. What is stored on this screen doesn't count, as the screen shows it by itself. If `read`
 * gives false, it is called again at the next occasion.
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
