import { t } from '../i18n'
import { $http, type RequestOptions } from '../server/http'
import type { LoginRecord } from '../session/session'
import { useAttempt } from './useAttempt'
import { useCaptcha } from './useCaptcha'

type LoginReply = Partial<LoginRecord> & {
  locked?: boolean
  needCaptcha?: boolean
  /** Without a token, what is wrong. */
  message?: string
}

interface LoginRequest {
  /** Phone number or mail address. */
  account: string
  pwd: string
  captchaId?: string
  captcha?: string
}
/** Logs a user in. */
const logIn = (request: LoginRequest, options: RequestOptions) =>
  $http.post<LoginReply | null>('auth/login', request, options)

/**
 * Selects the refused password, so that the user can type over it. Because of `blur`, `selectOnClick` also selects it
 * when the user clicks into the field.
 */
function selectPassword() {
  const field = document.activeElement
  if (!(field instanceof HTMLInputElement)) return
  field.blur()
  field.select()
  field.focus()
}

/** Logs in with account and password, and with a captcha if the service asks for one. */
export function useLogin() {
  const { busy, problem, options, attempt } = useAttempt()
  const { captcha, refreshCaptcha, showCaptcha, focusCaptcha, hideCaptcha } = useCaptcha('user/getCaptcha', options)

  function login(account: string, pwd: string, enter: (record: LoginRecord) => unknown) {
    return attempt(async () => {
      const { needCaptcha, captchaId, captcha: typed } = captcha
      if (needCaptcha && !typed) {
        problem.value = t('请输入验证码')
        return focusCaptcha()
      }
      const request = { account, pwd, ...(needCaptcha && { captcha: typed, captchaId }) }
      const { kind, data } = await logIn(request, options())
      if (kind !== 'data') return
      const { token, user, locked, message } = data ?? {}
      if (token && user) {
        hideCaptcha()
        return enter({ token, user })
      }
      problem.value = t(message || '登录失败，请稍后重试')
      selectPassword()
      if (data?.needCaptcha && !locked) await showCaptcha()
    })
  }

  return { busy, problem, options, captcha, refreshCaptcha, login }
}
