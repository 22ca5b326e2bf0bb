import { shallowReactive } from 'vue'

/** Which record of a list lies open in its `SidePanel`. */
export function useSidePanel<Row extends { id: unknown }>() {
  const panel = shallowReactive({
    shown: false,
    /** Its detail stays built while the panel is put away. */
    row: undefined as Row | undefined,
    /** Opens a record; the one that is open is put away. */
    toggle(row: Row) {
      panel.shown = panel.row?.id !== row.id || !panel.shown
      panel.row = row
    },
  })
  return panel
}
