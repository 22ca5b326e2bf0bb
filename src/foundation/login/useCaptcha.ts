import { nextTick, reactive, useTemplateRef } from 'vue'
import { $http, type RequestOptions } from '../server/http'

/**
 * A picture captcha, asked for at `path`. Once the server wants one, it stays until it is let go.
 * The screen shows it in a `CaptchaLine` with the ref "captchaLine".
 */
export function useCaptcha(path: string, options: () => RequestOptions) {
  const empty = { needCaptcha: false, captchaId: '', captchaImg: '', captcha: '' }
  const captcha = reactive({ ...empty })
  const line = useTemplateRef<{ focus(): void }>('captchaLine')
  const focusCaptcha = () => line.value?.focus()

  async function refreshCaptcha() {
    try {
      const { data } = await $http.get<{ captchaId: string; captchaImg: string }>(path, options())
      if (data?.captchaId)
        Object.assign(captcha, { captchaId: data.captchaId, captchaImg: data.captchaImg, captcha: '' })
    } catch (failure) {
      console.warn('获取验证码失败:', failure)
    }
  }

  async function demandCaptcha() {
    captcha.needCaptcha = true
    await refreshCaptcha()
    await nextTick()
    focusCaptcha()
  }

  const leaveCaptcha = () => Object.assign(captcha, empty)

  return { captcha, refreshCaptcha, demandCaptcha, focusCaptcha, leaveCaptcha }
}
