import { createHash, randomBytes, timingSafeEqual } from 'node:crypto'
import { rightCodes, roleCodes } from '../src/foundation/session/codes'
import type { LoginEntry } from '../src/settings/people/people.api'
import { actions, data, done, openActions, refuse, type Call } from './actions'
import { drawCode } from './captcha'
import { isActiveUser, worksAs } from './people'
import { accountsAt, push, signOutChannels } from './push'
import { collection, type Row } from './records'
import { buildUser, hashPassword, users, type User } from './seed/organisation'
import { textIn, trimmed } from './texts'
import { now } from './time'
import { readFor } from './wording'

interface Login extends Row {
  userId: number
  /** The shadow account that works in this user's name. */
  shadow?: number
  /** Only its hash is kept. */
  token: string
  ends: number
  /** A digest of the user's rights and name as the client last received them. */
  rights: string
}

const logins = collection<Login>('logins')
export const loginLogs = collection<LoginEntry & Row & { userId: number }>('loginLogs')

const minutes = 60_000
const days = 24 * 60 * minutes
const hash = (text: string) => createHash('sha256').update(text).digest('hex')
/** Fixes captchas and verification codes, for tests. */
const newCode = (length: number) =>
  process.env.DEMO_CODE || Array.from(randomBytes(length), (byte) => byte % 10).join('')

/** A digest of the user's rights, name and picture. The name is in his language: after a change, his client gets it anew. */
const rightsOf = ({ auths, roles, cname, e_signature }: User) =>
  hash(JSON.stringify({ auths, roles, cname, e_signature }))

const loginOf = (token: string) =>
  token ? logins.find((login) => login.token === hash(token) && login.ends > Date.now()) : undefined

const isShadow = ({ roles }: User) => roles.includes(roleCodes.shadow)

/** The account that has logged in: the user's own, or a shadow account in the user's name. */
export function accountOf(token: string): User {
  const { userId, shadow = userId } = loginOf(token)!
  return users.get(shadow)!
}

export function userOfToken(token: string): User | undefined {
  const user = users.get(loginOf(token)?.userId)
  if (!isActiveUser(user?.id)) return
  const account = accountOf(token)
  return account === user || (isActiveUser(account.id) && isShadow(account)) ? user : undefined
}

export function issueToken(userId: number, account = userId) {
  const token = randomBytes(24).toString('hex')
  logins.remove(logins.filter((login) => login.ends < Date.now()).map((login) => login.id))
  const rights = rightsOf(users.get(userId)!)
  const shadow = account === userId ? undefined : account
  logins.add({ userId, shadow, token: hash(token), ends: Date.now() + 7 * days, rights })
  return token
}

/** The user's own fields that the client stores. */
function sessionUser({ id, cname, e_signature, organization_id, auths, roles, email, phone, depid }: User) {
  return { id, cname, e_signature, organization_id, auths, roles, email, phone, depid }
}

/** A shadow account works in the main account's name. */
export function logIn(account: User) {
  // untranslated: `seed/places.ts` has their English.
  loginLogs.add({ userId: account.id, addr: '浙江省', addr2: '宁波市', createTime: now() })
  const main = isShadow(account) && users.find(({ id }) => worksAs(id, 'mainAccount'))
  const user = main || account
  return { token: issueToken(user.id, account.id), user: sessionUser(user) }
}

/** Tells the user's open clients that his rights, his name or his picture have changed. */
export const renewRights = (userId: number) =>
  readFor(userId, () => {
    const { auths, roles, cname, e_signature } = users.get(userId)!
    for (const account of accountsAt(userId)) {
      const data = { auths, roles, cname, e_signature, token: issueToken(userId, account) }
      push(userId, { kind: 'renewedRights', data }, account)
    }
  })

/** When `renewOutdated` last told a user's clients of changed rights. */
const toldAt = new Map<number, number>()

/** Tells a client of changed rights with its next request, if it was closed or offline when they changed. */
export function renewOutdated(token: string, pause = 5000) {
  const { userId, rights } = loginOf(token)!
  const outdated = readFor(userId, () => rightsOf(users.get(userId)!) !== rights)
  if (!outdated || Date.now() - (toldAt.get(userId) ?? 0) < pause) return
  toldAt.set(userId, Date.now())
  renewRights(userId)
}

/** Tells the client once its push channel is open, in case it asked before. */
export const renewOpened = (token: string) => renewOutdated(token, 0)

/** Ends every login of an account that was closed or has a new password, and those in its name. */
export function signOut(userId: number) {
  logins.remove(logins.filter((login) => [login.userId, login.shadow].includes(userId)).map((login) => login.id))
  signOutChannels(userId)
}

/** An account or address for comparing: letter case and spaces make no difference. */
const plain = (account: unknown) =>
  String(account ?? '')
    .replace(/\s/g, '')
    .toLowerCase()

export const userByAccount = (account: unknown) => {
  const wanted = plain(account)
  return users.find((user) => !!wanted && [user.email, user.phone].some((account) => plain(account) === wanted))
}

export function passwordFits(user: User | undefined, password: unknown) {
  const stored = user?.password || hashPassword('', 'nobody')
  const given = hashPassword(String(password ?? ''), stored.split(':')[0])
  return !!user?.password && timingSafeEqual(Buffer.from(given), Buffer.from(stored))
}

export function setPassword(userId: number, password: unknown) {
  if (String(password ?? '').length < 6) refuse('至少输入6个字符')
  users.save({ id: userId, password: hashPassword(String(password), randomBytes(8).toString('hex')) })
}

/** Codes that were shown or sent and wait for their answer, by captcha id or address. */
const codes = new Map<string, { code: string; since: number; tries: number; wrong: number }>()
const lasting = 10 * minutes

function remember(key: string, code: string, tries = 1) {
  for (const [old, { since }] of codes) if (since + lasting < Date.now()) codes.delete(old)
  codes.set(key, { code, since: Date.now(), tries, wrong: 0 })
}

/** Each code answers once; one that was sent may be mistyped a few times before. */
function codeFits(key: string, typed: unknown) {
  const sent = codes.get(key)
  if (!sent || sent.since + lasting <= Date.now() || sent.wrong >= sent.tries) return false
  if (sent.code !== trimmed(typed)) return void sent.wrong++
  return codes.delete(key)
}

function newCaptcha() {
  const captchaId = randomBytes(12).toString('hex')
  const code = newCode(4)
  remember(captchaId, code)
  return data({ captchaId, captchaImg: drawCode(code) })
}

const purposes: Record<string, string> = { register: '注册', findpwd: '找回密码', export: '导出客户' }

/** The demo service can't send mail or text messages: it prints the code in the terminal. */
export function sendCode(address: unknown, purpose: unknown) {
  const to = plain(address)
  // Terminals obey control characters: remove them.
  if (!/^[^\s\p{C}]+$/u.test(to) || !purposes[String(purpose)]) refuse('请输入正确的手机号或邮箱')
  const key = `${purpose} ${to}`
  const previous = codes.get(key)
  // After a wrong attempt, a new code has to wait: otherwise each new code would allow more guesses.
  if (previous?.wrong && previous.since + minutes > Date.now()) refuse('刚才输错了验证码，请一分钟后重新获取')
  const code = newCode(6)
  remember(key, code, 5)
  console.log(`${purposes[String(purpose)]}验证码 / verification code: ${to} ${code}`)
}

export function needCode(address: unknown, purpose: string, typed: unknown) {
  const to = plain(address)
  if (!codeFits(`${purpose} ${to}`, typed)) refuse('验证码错误或已过期')
}

export function registerUser({ args }: Call, email: string, phone: string) {
  if (!email && !phone) refuse('请先获取验证码')
  if (userByAccount(email) || userByAccount(phone)) refuse('该账号已注册')
  if (!trimmed(args.orgname)) refuse('请输入公司名')
  if (String(args.pwd ?? '').length < 6) refuse('至少输入6个字符')
  needCode(email || phone, 'register', args.code)
  const cname = String(args.username || args.orgname)
  const auths = Object.values(rightCodes)
  const user = users.add({
    ...buildUser({ email, cname, auths, roles: [roleCodes.mainAccount, roleCodes.sales] }),
    phone,
    createTime: now(),
  })
  setPassword(user.id, args.pwd)
  return user
}

/** Wrong passwords in a row, by account. */
const failures = new Map<string, { count: number; lockedUntil: number }>()
const captchaAfter = 3
const lockAfter = 6

openActions({
  'auth/login'({ args, language }) {
    const account = plain(args.account)
    const failed = failures.get(account) ?? { count: 0, lockedUntil: 0 }
    const refusal = (locked: boolean, text: string, ...values: unknown[]) =>
      data({ locked, needCaptcha: !locked && failed.count >= captchaAfter, message: textIn(language, text, ...values) })
    const locked = () =>
      refusal(true, '账号已锁定，请{}分钟后重试', Math.ceil((failed.lockedUntil - Date.now()) / minutes))

    if (failed.lockedUntil > Date.now()) return locked()
    if (failed.count >= captchaAfter && !codeFits(String(args.captchaId), args.captcha))
      return refusal(false, args.captcha ? '验证码错误' : '请输入验证码')

    const user = userByAccount(account)
    if (!user || !passwordFits(user, args.pwd)) {
      failed.count++
      if (failed.count >= lockAfter) Object.assign(failed, { count: 0, lockedUntil: Date.now() + 5 * minutes })
      failures.set(account, failed)
      return failed.lockedUntil > Date.now() ? locked() : refusal(false, '账号或密码错误')
    }
    failures.delete(account)
    if (!isActiveUser(user.id)) return refusal(false, '账号已停用，请联系管理员')
    return data(logIn(user))
  },

  'user/getCaptcha': newCaptcha,
  'verCode/getRegisterCaptcha': newCaptcha,

  'verCode/getEmailVercode'({ args }) {
    sendCode(args.address, args.purpose)
    return done()
  },

  /** Text messages cost money: a picture captcha comes first. */
  'verCode/getRegisterPhoneValidateCode'({ args }) {
    if (!args.captchaId) return data({ needCaptcha: true, sent: false })
    if (!codeFits(args.captchaId, args.captcha)) refuse('验证码错误')
    sendCode(args.phone, 'register')
    return data({ needCaptcha: false, sent: true })
  },

  'user/getPhoneValidateCode'({ args }) {
    sendCode(args.phone, args.cmd)
    return done()
  },

  'user/regeister'(call) {
    registerUser(call, String(call.args.email ?? ''), String(call.args.phone ?? ''))
    return done()
  },

  'user/findPassword'({ args }) {
    if (String(args.pwd ?? '').length < 6) refuse('密码过短，请重新输入')
    needCode(args.account, 'findpwd', args.code)
    const user = userByAccount(args.account) ?? refuse('账号不存在')
    setPassword(user.id, args.pwd)
    signOut(user.id)
    failures.delete(plain(args.account))
    return done()
  },
})

actions({
  'user/getUserinfo': ({ user }) => data(sessionUser(user)),
})
