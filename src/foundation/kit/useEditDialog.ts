import { reactive } from 'vue'
import { Util } from '../util'

/** State of a dialog that edits a copy: the list behind it changes only when the copy has been saved. */
export function useEditDialog<Form extends object>(empty: () => Form) {
  const dialog = reactive({
    open: false,
    form: empty() as Form,
    /** Opens on a copy of a record, or on a new one. */
    edit(record?: Partial<Form>) {
      dialog.form = { ...empty(), ...(record && Util.deepClone(record)) } as typeof dialog.form
      dialog.open = true
    },
  })
  return dialog
}
