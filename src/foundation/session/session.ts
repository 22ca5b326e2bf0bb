import { reactive } from 'vue'
import { isDesktop } from '../app/bridge'

/** The user as the server sent it at login; only the fields that the client reads are named. */
export interface SessionUser {
  id: number
  cname: string
  /** The address of the portrait. */
  e_signature?: string
  organization_id: number
  /** `rightCodes`: without them, buttons are missing and prices stay blank. */
  auths: number[]
  /** `roleCodes` */
  roles: number[]
  /** The account, with which the user logs in again after his login has ended. */
  email?: string
  phone?: string
}

export interface LoginRecord {
  user: SessionUser
  token: string
}

/** Who is logged in. All windows share the stored record; each page holds its own copy here. */
export const session = reactive<{
  user: SessionUser | null
  /** The login has gone while this page still works for its user: it acts for nobody until he has logged in again. */
  ended: boolean
}>({ user: null, ended: false })

/** The user of a screen that only exists after login. */
export function currentUser(): SessionUser {
  if (!session.user) throw new Error('nobody is logged in')
  return session.user
}

/** A cookie without a date ends with the browser; what pages store outlasts it. */
const browserIsOpen = 'velmora=open'

export function saveSession(reply: LoginRecord | null | undefined) {
  if (!reply) return
  document.cookie = browserIsOpen
  localStorage.setItem('user_info', JSON.stringify(reply.user))
  localStorage.setItem('token', reply.token)
  session.user = reply.user
  session.ended = false
}

export function clearSession() {
  localStorage.removeItem('user_info')
  localStorage.removeItem('token')
}

/** Whoever opens a shared computer's browser anew finds nobody logged in, but for who wished to be. */
export function endForgottenLogin() {
  const lasts = isDesktop || localStorage.getItem('autologin') === '1'
  if (!lasts && !document.cookie.includes(browserIsOpen)) clearSession()
}

export function readSession(): SessionUser | null {
  try {
    const user = JSON.parse(localStorage.getItem('user_info') ?? 'null')
    return user && typeof user === 'object' ? user : null
  } catch {
    return null
  }
}

export function storedToken() {
  return (!session.ended && localStorage.getItem('token')) || ''
}

/** The service no longer takes the token; somebody may have logged in anew meanwhile. */
export function endLogin(refusedToken: string) {
  if (!refusedToken || refusedToken !== storedToken()) return
  clearSession()
  session.ended = true
}

/**
 * Takes over what the server renewed: rights, roles and token, maybe name and picture. Without a stored user there is
 * nothing to renew, and a renewal that lacks something would end the login at the next request. Another window may have
 * logged somebody else in.
 */
export function refreshSession(
  update: Partial<Pick<SessionUser, 'auths' | 'roles' | 'cname' | 'e_signature'> & { token: string }> | null,
) {
  const user = readSession()
  const { auths, roles, token, cname, e_signature } = update ?? {}
  if (!user || user.id !== session.user?.id || !Array.isArray(auths) || !Array.isArray(roles) || !token) return
  const shown = { cname: cname ?? user.cname, e_signature: e_signature ?? user.e_signature }
  saveSession({ user: { ...user, ...shown, auths, roles }, token })
}
