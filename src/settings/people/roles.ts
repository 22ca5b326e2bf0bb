import { t } from '@/foundation'
import { confirmed } from '@/foundation/kit'

/** Role codes with a meaning of their own; which others there are, the service says. */
export const roles = { sales: 2, merchandiser: 3, staff: 8, shadow: 9 }

/** Whoever has this role works in the main account's name. */
export const maybeShadow = (code: number, ticked: boolean) =>
  code !== roles.shadow ||
  !ticked ||
  confirmed(t('选择影子角色实现不同的账号密码登陆主账号，登陆后所有操作都会记录到主账号上面，确定要勾选吗'))
