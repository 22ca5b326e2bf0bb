import { ElMessage } from 'element-plus'
import { t } from '../i18n'
import { lastTryToasts } from './lastTryToasts'

export type ToastType = 'success' | 'warning' | 'error' | 'info'

/**
 * Shows a text without translating it, at least as long as people need to read it. A number as `type` is the duration in
 * milliseconds; with 0, the toast stays until the user closes it. Texts that are too long to be read in passing stay until the
 * user closes them or submits again.
 */
export function $tmMessage(text: string, type: ToastType | number = 'success', duration = 2000) {
  if (typeof type === 'number') return $tmMessage(text, 'success', type)
  const isLong = text.length > 200
  const shownFor = isLong ? 0 : duration && Math.max(duration, text.length * 50)
  const onClose = () => void lastTryToasts.delete(toast)
  const toast = ElMessage({
    message: text,
    type,
    duration: shownFor,
    offset: 60,
    showClose: !shownFor,
    grouping: true,
    onClose,
  })
  if (duration && (isLong || type === 'error')) lastTryToasts.add(toast)
}

/** Translates a Chinese source text and shows it. */
export function $mMessage(text: string, type: ToastType | number = 'success', duration = 3000) {
  $tmMessage(t(text), type, duration)
}

export const messageHelper = $tmMessage
