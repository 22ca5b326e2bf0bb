import { ElMessage } from 'element-plus'
import { t } from '../i18n'
import { errorToasts } from './errorToasts'

export type ToastType = 'success' | 'warning' | 'error' | 'info'

/**
 * Shows a text without translating it. Long texts are shown longer. A number as `type` is the duration in milliseconds; with 0,
 * the toast stays until the user closes it, as do texts that are too long to be read in passing.
 */
export function $tmMessage(
  text: string,
  type: ToastType | number = 'success',
  duration = Math.max(2000, text.length * 50),
) {
  if (typeof type === 'number') return $tmMessage(text, 'success', type)
  if (text.length > 600) duration = 0
  const onClose = () => void errorToasts.delete(toast)
  const toast = ElMessage({ message: text, type, duration, offset: 60, showClose: !duration, grouping: true, onClose })
  if (type === 'error' && duration) errorToasts.add(toast)
}

/** Translates a Chinese source text and shows it. */
export function $mMessage(text: string, type: ToastType | number = 'success', duration = 3000) {
  $tmMessage(t(text), type, duration)
}

export const messageHelper = $tmMessage
