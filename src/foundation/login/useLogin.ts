import { t } from '../i18n'
import { $http } from '../server/http'
import type { LoginRecord } from '../session/session'
import { useAttempt } from './useAttempt'
import { useCaptcha } from './useCaptcha'

/** A login that succeeded has a token; otherwise the message says what is wrong. */
type LoginReply = Partial<LoginRecord> & { locked?: boolean; needCaptcha?: boolean; message?: string }

/** The next password takes the place of the refused one, also after a click into it. */
function typeAnew() {
  const field = document.activeElement
  if (!(field instanceof HTMLInputElement)) return
  field.blur()
  field.select()
  field.focus()
}

/** Logs in by account and password, and by a captcha as soon as the service wants one. */
export function useLogin() {
  const { busy, problem, options, attempt } = useAttempt()
  const { captcha, refreshCaptcha, demandCaptcha, focusCaptcha, leaveCaptcha } = useCaptcha('user/getCaptcha', options)

  function login(account: string, pwd: string, enter: (record: LoginRecord) => unknown) {
    return attempt(async () => {
      const { needCaptcha, captchaId, captcha: typed } = captcha
      if (needCaptcha && !typed) {
        problem.value = t('请输入验证码')
        return focusCaptcha()
      }
      const request = { account, pwd, ...(needCaptcha && { captcha: typed, captchaId }) }
      const { kind, data } = await $http.post<LoginReply | null>('auth/login', request, options())
      if (kind !== 'data') return
      const { token, user, locked, message } = data ?? {}
      if (token && user) {
        leaveCaptcha()
        return enter({ token, user })
      }
      problem.value = t(message || '登录失败，请稍后重试')
      typeAnew()
      if (data?.needCaptcha && !locked) await demandCaptcha()
    })
  }

  return { busy, problem, options, captcha, refreshCaptcha, login }
}
