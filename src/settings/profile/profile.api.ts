import { $http } from '@/foundation'
import { cloneWithNulls } from '@/foundation/util'

/** The user's own record; it is written back whole. */
export interface UserProfile {
  id: number
  phone: string
  email: string
  cname: string
  /** A variable of document numbers. */
  ab: string
  /** The portrait. */
  e_signature: string
  /** "本周最重要": the most important task of the week. */
  import: string
  /** Empty unless the official WeChat account is linked. */
  openid: string
}

export const getProfile = () => $http.get<UserProfile>('user/getUser')
export const saveProfile = (profile: UserProfile) => $http.post('user/updateUser', cloneWithNulls(profile))
export const changePassword = (oldpwd: string, newpwd: string) => $http.post('user/changePwd', { oldpwd, newpwd })
export const unlinkWechat = () => $http.do('user/unbindwx')
/** Any answer that isn't empty means that enterprise WeChat is linked, and so does "done". */
export async function getWecomLink() {
  const reply = await $http.get<unknown>('wechatEnterpriseRequest/getWechatBindStatus')
  return { ok: reply.ok, data: reply.kind === 'done' || !!reply.data }
}
export const unlinkWecom = () => $http.do<unknown>('wechatEnterpriseRequest/unbind')
