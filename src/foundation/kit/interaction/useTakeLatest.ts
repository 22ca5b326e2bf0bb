import { getCurrentScope, onScopeDispose } from 'vue'
import { withAbortSignal } from '../../server/send'

/**
 * Drops answers that a newer request has overtaken: `const takeLatest = useTakeLatest()`, then `await takeLatest(getPeople(id))`. Of several
 * calls only the newest one returns; the `await` of an older one, or of a component that is gone, never ends. Use one for each thing
 * that is shown. Data that is sent later is read through `useReadsBeforeSubmit`.
 */
export function useTakeLatest() {
  let latestCall = 0
  if (getCurrentScope()) onScopeDispose(() => latestCall++)
  return <T>(work: Promise<T>): Promise<T> => {
    const call = ++latestCall
    return new Promise((resolve, reject) => {
      work.then(
        (result) => call === latestCall && resolve(result),
        (failure) => call === latestCall && reject(failure),
      )
    })
  }
}

/** For functions that wait through `useTakeLatest` or `useReading`: calls that overtake each other all end with the newest one's answer. */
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

/** `useTakeLatest` for requests that only read: they are aborted when the component is gone. Never for a write. */
export function useReading() {
  const takeLatest = useTakeLatest()
  const gone = new AbortController()
  if (getCurrentScope()) onScopeDispose(() => gone.abort())
  return <T>(read: () => Promise<T>) => takeLatest(withAbortSignal(gone.signal, read))
}
