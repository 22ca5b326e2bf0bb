import { clearSession, readSession } from '../session/session'
import { router } from './router'
import { tellAreas } from './screens'
import { useRootStore } from './store'

/** Asks the user if there is unsaved input. False: he doesn't want to log out. */
export async function mayLogOut() {
  if (!useRootStore().hasUnsaved()) return true
  const { confirmDiscard } = await import('../kit/forms/useUnsaved')
  return confirmDiscard()
}

/** Logs out here and in the user's other windows; first asks about unsaved input. */
export async function logOut() {
  if (await mayLogOut()) await endWork()
}

/** Logs out without asking. */
export async function endWork() {
  const store = useRootStore()
  // Automatic login was this user's choice, not the next one's. After a login that has only expired, the choice stays.
  if (readSession()) localStorage.removeItem('autologin')
  clearSession()
  tellAreas('loggedOut')
  store.clearCatchs()
  await router.push('/login')
}
