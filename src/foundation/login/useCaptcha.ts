import { nextTick, reactive, ref } from 'vue'
import { $http, type RequestOptions } from '../server/http'

/** A picture captcha, asked for at `path`. Once the server wants one, it stays until it is let go. */
export function useCaptcha(path: string, options: () => RequestOptions) {
  const empty = { needCaptcha: false, captchaId: '', captchaImg: '', captcha: '' }
  const captcha = reactive({ ...empty })
  const captchaInput = ref<{ focus(): void }>()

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
    captchaInput.value?.focus()
  }

  return { captcha, captchaInput, refreshCaptcha, demandCaptcha, leaveCaptcha: () => Object.assign(captcha, empty) }
}
