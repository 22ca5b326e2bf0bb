import { provide, shallowReactive, toRef, type InjectionKey } from 'vue'
import { isDoubleClick } from '../../util/doubleClick'
import { confirmLeave } from '../forms/useUnsaved'
import { coveredKey } from './keepFresh'

/** By it the `SidePanel` tells whether what stands in it has unsaved input; the list's own dialogs aren't asked. */
export const panelKey: InjectionKey<(unsaved: () => boolean) => void> = Symbol('panel')

/** Which record of a list lies open in its `SidePanel`. */
export function useSidePanel<Row extends { id: unknown }>() {
  let unsaved = () => false
  provide(panelKey, (inside) => (unsaved = inside))

  const panel = shallowReactive({
    shown: false,
    /** Its detail stays built while the panel is put away. */
    row: undefined as Row | undefined,
    /** For the table's `current`: the record that is in sight, even if another one was clicked. */
    get opened() {
      return panel.shown ? panel.row : undefined
    },
    /** Opens a record; the one that is open is put away, unless by the double click that has opened it. */
    async toggle(row: Row) {
      if (isDoubleClick()) return
      const another = panel.row?.id !== row.id
      if (another && !(await confirmLeave(unsaved))) return
      panel.shown = another || !panel.shown
      panel.row = row
    },
  })
  provide(coveredKey, toRef(panel, 'shown'))
  return panel
}
