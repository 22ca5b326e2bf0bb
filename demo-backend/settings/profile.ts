/*
 * Answers the signed-in user's requests about their own account: the profile, the password and two
 * separate WeChat links. One link is the openid on the user's own record, the other the userId on
 * records of wechatPeople, so removing one leaves the other. Handlers take the account from the
 * caller's session, not from an id in the arguments.
 */
import type { UserProfile } from '../../src/settings/profile/profile.api'
import { actions, data, done, refuse } from '../actions'
import { parseForm } from '../flow/forms'
import { accountOf, passwordFits, renewRights, setPassword, signOut } from '../login'
import { users, type User } from '../seed/organisation'
import { wechatPeople } from '../wechat'

const profile = ({ id, phone, email, cname, ab, e_signature, openid = '', focus = '' }: User): UserProfile => ({
  id,
  phone,
  email,
  cname,
  ab,
  e_signature,
  openid,
  import: focus,
})
const boundTo = (user: User) => wechatPeople.by('userId', user.id)

actions({
  'user/getUser': ({ user }) => data(profile(user)),
  'user/updateUser'({ args, user }) {
    // The form's import field is stored as focus; profile turns it back when reading.
    const { import: focus, ...fields } = parseForm({ cname: '', ab: '', e_signature: '', import: '' }, args)
    if (!fields.cname.trim()) refuse('姓名不能为空')
    users.save({ id: user.id, ...fields, focus })
    renewRights(user.id)
    return done()
  },
  'user/changePwd'({ args, token }) {
    const account = accountOf(token)
    if (!passwordFits(account, args.oldpwd)) refuse('原密码错误')
    setPassword(account.id, args.newpwd)
    signOut(account.id)
    return done()
  },

  'user/unbindwx'({ user }) {
    users.save({ id: user.id, openid: '' })
    return done()
  },
  'wechatEnterpriseRequest/getWechatBindStatus': ({ user }) => data(boundTo(user)[0]?.name),
  'wechatEnterpriseRequest/unbind'({ user }) {
    // A userId of 0 takes the record out of what boundTo finds.
    for (const { id } of boundTo(user)) wechatPeople.save({ id, userId: 0 })
    return data(true)
  },
})
