import { toValue, watch, type MaybeRefOrGetter } from 'vue'
import type { NoticeRecord } from '../../app/area'
import { useRootStore } from '../../app/store'
import { useScreenTab } from '../../app/tab'
import { noticeCode, pushReady, useSocketObserver } from '../../server/push'
import type { List } from '../lists/useList'

/** Hears which record a message to the user is about. After a break nobody knows what was missed: then all may be meant. */
function heed(changed: (means: (id: unknown) => boolean) => unknown) {
  watch(pushReady, (ready) => void (ready && changed(() => true)))
  useSocketObserver(({ code, data }) => {
    const { sourceid } = (code === noticeCode && (data as NoticeRecord | null)) || {}
    if (sourceid) changed((id) => String(id) === String(sourceid))
  })
}

/**
 * Reads what stands open of a record again when it may have changed elsewhere: as it comes forward, in its tab or beside
 * its list, and when the service tells the user of the record. For a form, `reload` has to keep what is typed.
 */
export function keepFresh(id: MaybeRefOrGetter<unknown>, shown: { busy?: boolean; reload(): unknown }) {
  const { inFront } = useScreenTab()
  const read = () => inFront.value && !shown.busy && void shown.reload()
  // Another record that comes forward is on its way by then. In another base currency, its amounts are other ones.
  watch([inFront, () => useRootStore().basicCurrency], read, { flush: 'post' })
  heed((means) => void (means(toValue(id)) && read()))
}

/** A list says of its rows what the messages about them say; `idOf` gives the record where a row is something else. */
export function keepListed<Row extends object>(
  list: Pick<List<Row>, 'rows' | 'refresh'>,
  idOf = (row: Row) => (row as { id?: unknown }).id,
) {
  heed((means) => void (list.rows.some((row) => means(idOf(row))) && list.refresh()))
}
