import { formContextKey, formItemContextKey, useFormItemInputId, type ComponentSize } from 'element-plus'
import { inject, toRef } from 'vue'

interface FieldProps {
  id?: string
  size?: ComponentSize
  disabled?: boolean
}

/** The id, size and disabled state that a field gets from the form around it. Outside of forms, as in large tables, this costs nothing. */
export function useFormField(props: FieldProps) {
  const form = inject(formContextKey, undefined)
  const item = inject(formItemContextKey, undefined)
  const check = (trigger: 'change' | 'blur') => void item?.validate(trigger).catch(() => {})
  return {
    id: item ? useFormItemInputId(props, { formItemContext: item }).inputId : toRef(() => props.id),
    size: toRef(() => props.size || item?.size || form?.size),
    disabled: toRef(() => props.disabled ?? form?.disabled),
    /** Checks the form item's rules for this event. */
    check: item && check,
  }
}
