import { ElMessage } from 'element-plus'
import { t } from '../i18n'
import { passingErrors } from './passingErrors'

export type ToastType = 'success' | 'warning' | 'error' | 'info'

/**
 * Shows a text as it is, a long one until it can be read. A number in place of the type is the duration; 0 keeps the
 * toast until it is closed.
 */
export function $tmMessage(
  text: string,
  type: ToastType | number = 'success',
  duration = Math.max(2000, text.length * 50),
) {
  if (typeof type === 'number') return $tmMessage(text, 'success', type)
  const onClose = () => void passingErrors.delete(shown)
  const shown = ElMessage({ message: text, type, duration, offset: 60, showClose: !duration, grouping: true, onClose })
  if (type === 'error' && duration) passingErrors.add(shown)
}

/** Translates a Chinese source text and shows it. */
export function $mMessage(text: string, type: ToastType | number = 'success', duration = 3000) {
  $tmMessage(t(text), type, duration)
}

export const messageHelper = $tmMessage
