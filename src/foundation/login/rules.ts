import type { FormItemRule } from 'element-plus'

export const required = (message: string): FormItemRule => ({ required: true, message, trigger: 'blur' })

/** Texts are translated on the ordinary screens and stay Chinese on those of enterprise WeChat. */
export function passwordRules(text: (source: string) => string, form: { pwd: string }) {
  const long: FormItemRule = { min: 6, message: text('至少输入6个字符'), trigger: 'blur' }
  const same: FormItemRule = {
    validator: (_rule, repeated) => repeated === form.pwd,
    message: text('两次输入密码不一致'),
    trigger: 'blur',
  }
  return { pwd: [required(text('请输入密码')), long], pwd2: [required(text('请再次输入密码')), long, same] }
}
