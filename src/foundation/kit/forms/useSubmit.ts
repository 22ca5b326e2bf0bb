import { ElMessageBox } from 'element-plus'
import { computed, getCurrentInstance, getCurrentScope, onScopeDispose, shallowReactive } from 'vue'
import { t } from '../../i18n'
import { LostRequest } from '../../server/send'
import { session } from '../../session/session'
import { lastTryToasts } from '../../util/lastTryToasts'
import { $mMessage } from '../../util/toast'
import { restoreFocus } from '../interaction/restoreFocus'
import { delays } from '../interaction/delays'
import { whatIsNeeded } from '../interaction/useReadsBeforeSubmit'

/**
 * Tells the user if a request was lost, and returns undefined then. For changes in place; buttons have `useSubmit`. `onDoubt` is called
 * if the change may have been stored all the same.
 */
export async function toastOnError<T>(request: Promise<T>, onDoubt?: () => void): Promise<T | undefined> {
  try {
    return await request
  } catch (failure) {
    if (!(failure instanceof LostRequest)) throw failure
    if (failure.status === 401 && session.ended) return // The login form says it.
    if (failure.tooLarge) return void $mMessage('文件过大，服务器不接收', 'error')
    if (failure.status === 200) console.error('This answer lacks what the client needs:', failure.address)
    if (failure.maybeDone) onDoubt?.()
    if (failure.text) return void $mMessage(failure.text, 'error')
    if (!failure.maybeDone) return void $mMessage('服务暂时无法连接，请稍后重试', 'error')
    $mMessage('服务没有回应，内容可能已经保存，请先核对', 'error', 6000)
  }
}

const writes = new Set<Promise<unknown>>()
/** Registers a save that is running: if the user leaves meanwhile, he is asked only if it fails. */
export function trackSave(ended: Promise<unknown>) {
  writes.add(ended)
  return ended.finally(() => writes.delete(ended))
}
/** Waits until `stored()` is true, or until no save is running any more. */
export async function untilSaved(stored: () => boolean) {
  while (writes.size && !stored()) await Promise.race(writes).catch(() => {})
}

/**
 * One click, one write: `const { busy, submit } = useSubmit(async () => …)`. `busy` lasts until the action has ended or failed; further
 * clicks do nothing meanwhile. The action waits for `useReadsBeforeSubmit`.
 * The rows of a list share one action (`busyWith(row)` is for a row's button), and so do the records that a detail shows in turn: a
 * click on another record waits until the first one is stored. Records are told apart by the argument's `id`, the component's `id` or
 * `recordOf`. If a request is lost, the user is told, and what he has typed stays. If it was lost after it was sent, the record may be
 * stored: the next click on it asks first. Busy buttons lose the focus, and get it back here.
 */
export function useSubmit<Args extends unknown[]>(
  action: (...args: Args) => Promise<unknown>,
  recordOf?: (...args: Args) => unknown,
) {
  const running = shallowReactive(new Map<unknown, Promise<unknown>>())
  const doubtful = new Set<unknown>()
  const form = getCurrentInstance()
  const shown = form?.props as { id?: unknown } | undefined
  const idOf = (...[first]: unknown[]) => (first as { id?: unknown } | undefined)?.id ?? shown?.id
  // When the component is gone, the action may wait for an answer that never comes.
  const gone = new Promise<void>((end) => getCurrentScope() && onScopeDispose(end))
  // An impatient user clicks several times and means it once: the click after the answer would turn a switch back.
  let ignored = { record: undefined as unknown, at: -Infinity }
  async function submit(...args: Args) {
    const record = (recordOf ?? idOf)(...args)
    const at = performance.now()
    if (running.has(record)) return void (ignored = { record, at })
    if (ignored.record === record && at - ignored.at < delays.impatience) return
    const act = async () => {
      const reading = whatIsNeeded(form)
      if (reading && !(await reading)) return
      if (
        doubtful.has(record) &&
        !(await confirmed(t('上次提交没有得到回应，可能已经保存。再次提交可能会重复，是否继续？')))
      )
        return
      doubtful.delete(record)
      // Remove the messages about the last try.
      for (const toast of lastTryToasts) toast.close()
      await toastOnError(action(...args), () => doubtful.add(record))
    }
    const ended = Promise.race([running.size ? Promise.allSettled(running.values()).then(act) : act(), gone])
    running.set(record, ended)
    writes.add(ended)
    try {
      await ended
    } finally {
      running.delete(record)
      writes.delete(ended)
      restoreFocus()
    }
  }
  const busyWith = (record: { id?: unknown }) => running.has(record.id)
  return { busy: computed(() => running.size > 0), busyWith, submit }
}

interface Question {
  title?: string
  /** The text of the button that agrees, "确定" without it. */
  button?: string
  /** The text of the other button, "取消" without it. */
  cancel?: string
  /** The button is red, as something is lost for good. */
  danger?: boolean
}

/** Asks the user a question. Escape and the cross mean no. */
export async function confirmed(question: string, { title, button, cancel, danger }: Question = {}): Promise<boolean> {
  return ElMessageBox.confirm(question, title ?? t('提示'), {
    type: 'warning',
    confirmButtonText: button,
    cancelButtonText: cancel,
    confirmButtonType: danger ? 'danger' : 'primary',
    closeOnHashChange: false,
  }).then(
    () => true,
    () => false,
  )
}

/** Asks before something is deleted. */
export const confirmDelete = (question = t('确定要删除吗？'), title?: string) =>
  confirmed(question, { title, button: t('删除'), danger: true })
