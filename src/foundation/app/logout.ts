import { clearSession, readSession } from '../session/session'
import { router } from './router'
import { tellAreas } from './screens'
import { useRootStore } from './store'

/** Asks whether to log out if there is unsaved input. */
export async function confirmLogOut() {
  if (!useRootStore().hasUnsaved()) return true
  const { confirmDiscard } = await import('../kit/forms/useUnsaved')
  return confirmDiscard()
}

/** Logs out here and in the user's other windows; first asks about unsaved input. */
export async function logOut() {
  if (await confirmLogOut()) await logOutNow()
}

export async function logOutNow() {
  const store = useRootStore()
  // Automatic login was this user's choice, not the next one's. After a login that has only expired, the choice stays.
  if (readSession()) localStorage.removeItem('autologin')
  clearSession()
  tellAreas('loggedOut')
  store.clearCatchs()
  await router.push('/login')
}
