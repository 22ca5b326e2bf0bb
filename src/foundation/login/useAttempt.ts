import { onBeforeUnmount, ref } from 'vue'
import { t } from '../i18n'
import { restoreFocus } from '../kit/interaction/restoreFocus'
import type { RequestOptions } from '../server/http'
import { LostRequest } from '../server/send'

const patience = 20_000

/**
 * One thing that a login screen asks of the service: busy until it has ended, a second try meanwhile does nothing.
 * Its requests end with the screen, and a service that stays silent counts as lost. What went wrong stands in `problem`.
 */
export function useAttempt() {
  const busy = ref(false)
  const problem = ref('')
  const left = new AbortController()
  onBeforeUnmount(() => left.abort())

  const options = (): RequestOptions => ({ signal: AbortSignal.any([left.signal, AbortSignal.timeout(patience)]) })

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
