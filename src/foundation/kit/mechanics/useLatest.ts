import { getCurrentScope, onScopeDispose } from 'vue'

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
