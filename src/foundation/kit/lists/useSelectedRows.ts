import { shallowRef, type Ref } from 'vue'
import type { Answer } from '../../server/reply'
import { $mMessage, type ToastType } from '../../util/toast'

/** What is read again is the same record; what has no id, the same texts and figures. */
export const identity = (row: object) => (row as { id?: unknown }).id || JSON.stringify(row)

/** Whether it is done. What takes time has to say so; what returns nothing is done at once. */
type Outcome = boolean | Pick<Answer<unknown>, 'ok'>

/** What the user reads who has ticked nothing. */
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
    /** The same with rows that were taken before: ticks may have changed since. */
    carryOut,
    /** Gives the ticked rows to a dialog; false if there are none. */
    takeSelected(otherwise = none) {
      takenRows.value = some(otherwise) ? [...ticked.value] : undefined
      return !!takenRows.value
    },
    /** `done`: its work has closed the dialog, not the user. */
    releaseRows(done?: boolean) {
      if (done && takenRows.value) untick(takenRows.value)
      takenRows.value = undefined
    },
  }
}
