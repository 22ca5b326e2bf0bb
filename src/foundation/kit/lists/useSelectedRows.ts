import { shallowRef, type Ref } from 'vue'
import type { Answer } from '../../server/reply'
import { $mMessage, type ToastType } from '../../util/toast'

/** Tells a record apart, also after it was read again: by its id or, without one, by all its fields. */
export const identity = (row: object) => (row as { id?: unknown }).id || JSON.stringify(row)

/** Whether the work was done. Work that returns nothing counts as done. */
type Outcome = boolean | Pick<Answer<unknown>, 'ok'>

/** The message if no row is ticked. */
export type None = [text: string, type?: ToastType]

/**
 * The rows that are ticked in a `ListTable` (`v-model:ticked`). An action gets them through `runOnSelected`, a dialog through
 * `takeSelected`, `takenRows` and `@closed="releaseRows"`; without any, the user reads `none`. Once the work is done they are unticked, so that
 * the next action doesn't take them along; what was cancelled, refused or lost leaves them ticked.
 */
export function useSelectedRows<Row extends object>(none: None, ticked: Ref<Row[]> = shallowRef([])) {
  const some = ([text, type = 'warning']: None) => !!ticked.value.length || void $mMessage(text, type)
  /** The rows of the open dialog: ticks may change behind it. */
  const takenRows = shallowRef<Row[]>()

  function untick(rows: Row[]) {
    const done = new Set(rows.map(identity))
    ticked.value = ticked.value.filter((row) => !done.has(identity(row)))
  }

  type Work = (rows: Row[]) => void | Outcome | Promise<Outcome>
  async function carryOut(work: Work, rows: Row[]) {
    const outcome = (await work(rows)) ?? true
    if (outcome === true || (outcome && outcome.ok)) untick(rows)
  }

  return {
    ticked,
    takenRows,
    runOnSelected: async (work: Work, otherwise = none) => some(otherwise) && carryOut(work, [...ticked.value]),
    /** Like `runOnSelected`, for rows that were taken before, as the ticks may have changed since. */
    carryOut,
    /** Gives the ticked rows to a dialog; false if there are none. */
    takeSelected(otherwise = none) {
      takenRows.value = some(otherwise) ? [...ticked.value] : undefined
      return !!takenRows.value
    },
    /** `done`: the dialog has closed because its work is done, not by the user. */
    releaseRows(done?: boolean) {
      if (done && takenRows.value) untick(takenRows.value)
      takenRows.value = undefined
    },
  }
}
