import { setTimeout as wait } from 'node:timers/promises'

// Windows refuses to replace, move or delete a file while a virus scanner, a backup or another program reads it.
const refusals = ['EBUSY', 'EPERM', 'EACCES', 'ENOTEMPTY']
const pause = 50

/** Throws the failure unless another attempt may succeed. */
function checkBusy(/** @type {any} */ failure, /** @type {number} */ end) {
  if (process.platform !== 'win32' || !refusals.includes(failure.code) || Date.now() > end) throw failure
}

/**
 * Changes a file. While the file is busy, the change is tried again, for a second.
 * @template T
 * @param {() => Promise<T>} change
 */
export async function retryWhileBusy(change) {
  for (const end = Date.now() + 1000; ; await wait(pause)) {
    try {
      return await change()
    } catch (failure) {
      checkBusy(failure, end)
    }
  }
}

/**
 * The same for callers that can't await.
 * @template T
 * @param {() => T} change
 */
export function retryWhileBusySync(change) {
  const clock = new Int32Array(new SharedArrayBuffer(4))
  for (const end = Date.now() + 1000; ; Atomics.wait(clock, 0, 0, pause)) {
    try {
      return change()
    } catch (failure) {
      checkBusy(failure, end)
    }
  }
}
