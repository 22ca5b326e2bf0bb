import { onBeforeUnmount, ref } from 'vue'
import { t } from '../i18n'
import { restoreFocus } from '../kit/interaction/restoreFocus'
import type { RequestOptions } from '../server/http'
import { LostRequest } from '../server/send'

const timeout = 20_000

/**
 * Runs an action of a login screen, such as logging in; while it is `busy`, further calls do nothing. Requests with
 * `options()` end when the screen is closed, or after 20 seconds without an answer. `problem` tells the user what went
 * wrong.
 */
export function useAttempt() {
  const busy = ref(false)
  const problem = ref('')
  const closing = new AbortController()
  onBeforeUnmount(() => closing.abort())

  const options = (): RequestOptions => ({ signal: AbortSignal.any([closing.signal, AbortSignal.timeout(timeout)]) })

  async function attempt(action: () => Promise<unknown>) {
    if (busy.value) return
    busy.value = true
    problem.value = ''
    try {
      await action()
    } catch (failure) {
      problem.value = t('服务暂时无法连接，请稍后重试')
      if (!(failure instanceof LostRequest)) throw failure
    } finally {
      busy.value = false
      restoreFocus()
    }
  }

  return { busy, problem, options, attempt }
}
