import { formContextKey, formItemContextKey, useFormItemInputId, type ComponentSize } from 'element-plus'
import { inject, toRef } from 'vue'

interface FieldProps {
  id?: string
  size?: ComponentSize
  disabled?: boolean
}

/** What the form around a field says about it. Outside of forms, as in tables with hundreds of fields, it costs nothing. */
export function useFormField(props: FieldProps) {
  const form = inject(formContextKey, undefined)
  const item = inject(formItemContextKey, undefined)
  const check = (trigger: 'change' | 'blur') => void item?.validate(trigger).catch(() => {})
  return {
    id: item ? useFormItemInputId(props, { formItemContext: item }).inputId : toRef(() => props.id),
    size: toRef(() => props.size || item?.size || form?.size),
    disabled: toRef(() => props.disabled ?? form?.disabled),
    /** Has the form item check its rules for this event. */
    check: item && check,
  }
}
