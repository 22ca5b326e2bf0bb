import { getCurrentScope, onScopeDispose } from 'vue'
import { endingWith } from '../../server/send'

/**
 * Late replies lose: `const newest = useTakeLatest()`, then `await newest(getPeople(id))`: of several calls only the newest one
 * answers. What waits for an older one, or for a component that is gone, simply never goes on. One for each thing that is
 * shown; what is sent later is read through `useReadsBeforeSubmit`.
 */
export function useTakeLatest() {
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

/** For what waits through `useTakeLatest` or `useReading`: calls that overtake each other end together, with the newest one's answer. */
export function endingTogether<Args extends unknown[], Result>(run: (...args: Args) => Promise<Result>) {
  const waiting: ((result: Result) => void)[] = []
  return (...args: Args) =>
    new Promise<Result>((resolve) => {
      waiting.push(resolve)
      void run(...args).then((result) => {
        for (const end of waiting.splice(0)) end(result)
      })
    })
}

/** `useTakeLatest` for what only reads: it is given up when the component is gone. Never for a write. */
export function useReading() {
  const newest = useTakeLatest()
  const gone = new AbortController()
  if (getCurrentScope()) onScopeDispose(() => gone.abort())
  return <T>(read: () => Promise<T>) => newest(endingWith(gone.signal, read))
}
