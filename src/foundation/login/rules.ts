import type { FormItemRule } from 'element-plus'

export const required = (message: string): FormItemRule => ({ required: true, message, trigger: 'blur' })

/** Rules for a password and its repetition. The screens of enterprise WeChat leave the messages in Chinese. */
export function passwordRules(translate: (source: string) => string, form: { pwd: string }) {
  const longEnough: FormItemRule = { min: 6, message: translate('至少输入6个字符'), trigger: 'blur' }
  const same: FormItemRule = {
    validator: (_rule, repeated) => repeated === form.pwd,
    message: translate('两次输入密码不一致'),
    trigger: 'blur',
  }
  return {
    pwd: [required(translate('请输入密码')), longEnough],
    pwd2: [required(translate('请再次输入密码')), longEnough, same],
  }
}
