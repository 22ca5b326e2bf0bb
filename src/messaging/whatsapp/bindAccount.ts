import { $mMessage, currentUser } from '@/foundation'
import type { WhatsappClient } from './client'
import type { ChatNumbers } from './numbers'
import { useWhatsapp } from './useWhatsapp'
import { addAccount, getStart, updateAccountStatus } from './whatsapp.api'
import type { WaUser } from './whatsapp.types'

/**
 * Deletes the stored session. Otherwise each further login would use it and be refused again, without showing a code.
 */
const forget = (client: WhatsappClient) => client.call('logout').catch((failure) => console.warn(failure))

/**
 * The user's account with the number that has logged in; a new number gets one. undefined: the number belongs to another
 * user, or the service refuses it. A disabled account is enabled again only by a login with a code.
 */
export async function bindAccount(
  client: WhatsappClient,
  numbers: ChatNumbers,
  autoLogin: boolean,
): Promise<WaUser | undefined> {
  const store = useWhatsapp()
  try {
    const meid = await numbers.getLoginNumber()
    const start = await getStart()
    if (!start.data) return
    store.accounts = start.data.wauserlist
    const account = store.accounts.find((other) => other.meid === meid)
    if (!account) {
      const { data } = await addAccount({ meid, name: client.account?.name || currentUser().cname })
      if (data) store.putAccount(data)
      else await forget(client)
      return data
    }
    if (account.userid !== currentUser().id) {
      $mMessage('他人已绑定此whatsapp账号', 'error')
      await forget(client)
      return
    }
    if (account.status === 0) return account
    if (autoLogin) {
      $mMessage('此WhatsApp账号已被禁用，扫描二维码登录后可重新启用', 'warning', 0)
      localStorage.removeItem('clientId')
      return
    }
    if (!(await updateAccountStatus({ ...account, status: 0 })).ok) return
    const enabled: WaUser = { ...account, status: 0 }
    store.putAccount(enabled)
    return enabled
  } catch (failure) {
    console.warn(failure)
    $mMessage('Whatsapp账号信息拉取失败，请稍后重试！', 'error')
  }
}
