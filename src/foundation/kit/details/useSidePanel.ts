import { provide, shallowReactive, toRef, type InjectionKey } from 'vue'
import { confirmLeave } from '../forms/useUnsaved'
import { coveredKey } from './keepFresh'

/** Through this, the `SidePanel` tells its list whether the detail has unsaved input. */
export const panelKey: InjectionKey<(unsaved: () => boolean) => void> = Symbol('panel')

/** Which record of a list lies open in its `SidePanel`. */
export function useSidePanel<Row extends { id: unknown }>() {
  let unsaved = () => false
  provide(panelKey, (inside) => (unsaved = inside))

  const panel = shallowReactive({
    shown: false,
    /** The last record: its detail stays built while the panel is closed. */
    row: undefined as Row | undefined,
    /** The record in the open panel, for the table's `current`. */
    get opened() {
      return panel.shown ? panel.row : undefined
    },
    /** Opens a record, or closes the panel if the record is open. */
    async toggle(row: Row) {
      const another = panel.row?.id !== row.id
      if (another && !(await confirmLeave(unsaved))) return
      panel.shown = another || !panel.shown
      panel.row = row
    },
  })
  provide(coveredKey, toRef(panel, 'shown'))
  return panel
}
