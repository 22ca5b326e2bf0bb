import { shallowReactive } from 'vue'

/**
 * The dialog that opens from a row (`subject`). The same row shows it again as it was left, another row gets a new one.
 */
export function useDrillDown<Subject extends object>() {
  const isShown = (subject: Subject) =>
    !!dialog.subject && Object.entries(subject).every(([name, value]) => Object(dialog.subject)[name] === value)

  const dialog = shallowReactive({
    subject: undefined as Subject | undefined,
    /** For the dialog's `key`. */
    key: 0,
    open: false,
    show(subject: Subject) {
      if (!isShown(subject)) Object.assign(dialog, { subject, key: dialog.key + 1 })
      dialog.open = true
    },
    /** The next click gets a new dialog, which reads its data again. */
    forget: () => void Object.assign(dialog, { subject: undefined, open: false }),
  })
  return dialog
}
