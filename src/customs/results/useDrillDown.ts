import { shallowReactive } from 'vue'

/** A dialog about what was clicked: the same click shows it again as it was left, any other begins anew. */
export function useDrillDown<Subject extends object>() {
  const dialog = shallowReactive({
    subject: undefined as Subject | undefined,
    /** For the dialog's `key`. */
    key: '',
    open: false,
    show(subject: Subject) {
      const key = JSON.stringify(subject)
      if (!dialog.subject || key !== dialog.key) Object.assign(dialog, { subject, key })
      dialog.open = true
    },
    /** The next click asks anew. */
    forget: () => void Object.assign(dialog, { subject: undefined, open: false }),
  })
  return dialog
}
