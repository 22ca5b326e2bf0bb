import { clearSession, readSession } from '../session/session'
import { router } from './router'
import { tellAreas } from './screens'
import { useRootStore } from './store'

/** Whether the user's work in this window may end; asks if he still wants to save something. */
export async function mayLogOut() {
  if (!useRootStore().hasUnsaved()) return true
  const { confirmDiscard } = await import('../kit/forms/useUnsaved')
  return confirmDiscard()
}

/** The user's other windows follow. */
export async function logOut() {
  if (await mayLogOut()) await endWork()
}

/** Logs out unasked. */
export async function endWork() {
  const store = useRootStore()
  // This user's wish: the next one may come by WeChat, where nobody asks. A login that has merely expired keeps it.
  if (readSession()) localStorage.removeItem('autologin')
  clearSession()
  tellAreas('loggedOut')
  store.clearCatchs()
  await router.push('/login')
}
