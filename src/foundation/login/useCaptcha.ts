import { nextTick, reactive, useTemplateRef } from 'vue'
import { $http, type RequestOptions } from '../server/http'

/**
 * A captcha, whose picture is read from `path`. `showCaptcha` is called when the service asks for one, `hideCaptcha`
 * when it has accepted the answer. The screen needs a `CaptchaLine` with the ref "captchaLine".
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

  async function showCaptcha() {
    captcha.needCaptcha = true
    await refreshCaptcha()
    await nextTick()
    focusCaptcha()
  }

  const hideCaptcha = () => Object.assign(captcha, empty)

  return { captcha, refreshCaptcha, showCaptcha, focusCaptcha, hideCaptcha }
}
