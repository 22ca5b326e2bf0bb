import { shallowReactive } from 'vue'
import { provideGuards, useScreenTab } from '../../app/tab'
import { mayDiscard } from '../forms/useUnsaved'

/** Which record of a list lies open in its `SidePanel`. */
export function useSidePanel<Row extends { id: unknown }>() {
  const unsaved = provideGuards()
  useScreenTab().guard(unsaved)

  const panel = shallowReactive({
    shown: false,
    /** Its detail stays built while the panel is put away. */
    row: undefined as Row | undefined,
    /** For the table's `current`: the record that is in sight, even if another one was clicked. */
    get opened() {
      return panel.shown ? panel.row : undefined
    },
    /** Opens a record; the one that is open is put away. */
    async toggle(row: Row) {
      const another = panel.row?.id !== row.id
      if (another && unsaved() && !(await mayDiscard())) return
      panel.shown = another || !panel.shown
      panel.row = row
    },
  })
  return panel
}
