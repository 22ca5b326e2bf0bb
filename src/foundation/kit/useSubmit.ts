import { ElMessageBox } from 'element-plus'
import { nextTick, ref } from 'vue'
import { t } from '../i18n'
import { LostRequest } from '../server/send'
import { $mMessage } from '../util/toast'

/** Tells the user that a request was lost, and gives nothing then. For changes in place; buttons have `useSubmit`. */
export async function told<T>(request: Promise<T>): Promise<T | undefined> {
  try {
    return await request
  } catch (failure) {
    if (!(failure instanceof LostRequest)) throw failure
    $mMessage('服务暂时无法连接，请稍后重试', 'error')
  }
}

/**
 * One click, one write: busy until the action has ended, whatever its end; a second click does nothing meanwhile.
 * A lost request is told here; what the user has typed stays, and so does the keyboard: busy buttons let go of it.
 */
export function useSubmit<Args extends unknown[]>(action: (...args: Args) => Promise<unknown>) {
  const busy = ref(false)
  async function submit(...args: Args) {
    if (busy.value) return
    busy.value = true
    const pressed = document.activeElement as HTMLElement | null
    try {
      await told(action(...args))
    } finally {
      busy.value = false
      void nextTick(() => document.activeElement === document.body && pressed?.focus({ preventScroll: true }))
    }
  }
  return { busy, submit }
}

interface Question {
  title?: string
  /** What the button says that agrees; it is red where something is lost for good. */
  button?: string
  danger?: boolean
}

/** Asks first; "no", Escape and a click on the cross all mean no. */
export async function confirmed(question: string, { title, button, danger }: Question = {}): Promise<boolean> {
  return ElMessageBox.confirm(question, title ?? t('提示'), {
    type: 'warning',
    confirmButtonText: button,
    confirmButtonType: danger ? 'danger' : 'primary',
    closeOnHashChange: false,
  }).then(
    () => true,
    () => false,
  )
}

/** Asks before something is deleted. */
export const mayDelete = (question = t('确定要删除吗？'), title?: string) =>
  confirmed(question, { title, button: t('删除'), danger: true })
