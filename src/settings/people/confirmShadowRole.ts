import { roleCodes, t } from '@/foundation'
import { confirmed } from '@/foundation/kit'

/** Asks before the shadow role is given: its holder works in the main account's name. */
export const confirmShadowRole = (code: number, ticked: boolean) =>
  code !== roleCodes.shadow ||
  !ticked ||
  confirmed(t('选择影子角色实现不同的账号密码登陆主账号，登陆后所有操作都会记录到主账号上面，确定要勾选吗'))
