import { getCurrentScope, onScopeDispose } from 'vue'
import { endingWith } from '../../server/send'

/**
 * Late replies lose: of several calls only the newest one answers. What waits for an older one, or for a
 * component that is gone, simply never goes on.
 */
export function useLatest() {
  let newest = 0
  if (getCurrentScope()) onScopeDispose(() => newest++)
  return <T>(work: Promise<T>): Promise<T> => {
    const own = ++newest
    return new Promise((resolve, reject) => {
      work.then(
        (result) => own === newest && resolve(result),
        (failure) => own === newest && reject(failure),
      )
    })
  }
}

/** The same for what only reads: it is given up when the component is gone. Never for a write. */
export function useReading() {
  const newest = useLatest()
  const gone = new AbortController()
  if (getCurrentScope()) onScopeDispose(() => gone.abort())
  return <T>(read: () => Promise<T>) => newest(endingWith(gone.signal, read))
}
