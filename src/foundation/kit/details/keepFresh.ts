import { toValue, watch, type MaybeRefOrGetter } from 'vue'
import type { NoticeRecord } from '../../app/area'
import { useRootStore } from '../../app/store'
import { useScreenTab } from '../../app/tab'
import { noticeCode, useSocketObserver } from '../../server/push'

/**
 * Reads what stands open of a record again when it may have changed elsewhere: as it comes forward, in its tab or beside
 * its list, and when the service tells the user of the record. For a form, `reload` has to keep what is typed.
 */
export function keepFresh(id: MaybeRefOrGetter<unknown>, shown: { busy?: boolean; reload(): unknown }) {
  const { inFront } = useScreenTab()
  const read = () => inFront.value && !shown.busy && void shown.reload()
  // Another record that comes forward is on its way by then. In another base currency, its amounts are other ones.
  watch([inFront, () => useRootStore().basicCurrency], read, { flush: 'post' })
  useSocketObserver(({ code, data }) => {
    const { sourceid } = (code === noticeCode && (data as NoticeRecord | null)) || {}
    if (sourceid && String(sourceid) === String(toValue(id))) read()
  })
}
