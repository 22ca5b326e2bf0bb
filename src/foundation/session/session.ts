import { reactive } from 'vue'
import { isDesktop } from '../app/bridge'

/** The user as the service sent him at the login. Only the fields that the client reads are listed. */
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

/** The user of this page. The stored login in `localStorage` may be newer, as all windows share it. */
export const session = reactive<{
  user: SessionUser | null
  /** The login has ended, but the page is still open: requests have no token until the user has logged in again. */
  ended: boolean
}>({ user: null, ended: false })

/** The user, for code that only runs after the login. */
export function currentUser(): SessionUser {
  if (!session.user) throw new Error('nobody is logged in')
  return session.user
}

/** This cookie shows that the browser wasn't closed since the login: without a date, it is deleted then. */
const browserIsOpen = 'velmora=open'

export function saveSession(reply: LoginRecord | null | undefined) {
  if (!reply) return
  const { auths, roles } = reply.user
  if ([auths, roles].flat().some((code) => typeof code === 'string'))
    console.error('`auths` and `roles` have to be lists of numbers; texts give no rights:', { auths, roles })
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

/**
 * Ends a login of before the browser was closed, as others may use the computer. Not if the user chose automatic login.
 */
export function endForgottenLogin() {
  const mayStay = isDesktop || localStorage.getItem('autologin') === '1'
  if (!mayStay && !document.cookie.includes(browserIsOpen)) clearSession()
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

/** Ends the login after the service has refused its token, unless there is a newer token by now. */
export function endLogin(refusedToken: string) {
  if (!refusedToken || refusedToken !== storedToken()) return
  clearSession()
  session.ended = true
}

/**
 * Stores the rights, roles and token that the service has renewed, and the name and picture if it has sent them.
 * Ignores an incomplete renewal, which would end the login at the next request, and a renewal for a former user:
 * another one may have logged in through another window.
 */
export function refreshSession(
  update: Partial<Pick<SessionUser, 'auths' | 'roles' | 'cname' | 'e_signature'> & { token: string }> | null,
) {
  const user = readSession()
  const { auths, roles, token, cname, e_signature } = update ?? {}
  if (!user || user.id !== session.user?.id || !Array.isArray(auths) || !Array.isArray(roles) || !token) return
  const profile = { cname: cname ?? user.cname, e_signature: e_signature ?? user.e_signature }
  saveSession({ user: { ...user, ...profile, auths, roles }, token })
}
