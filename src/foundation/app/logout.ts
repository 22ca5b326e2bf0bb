import { clearSession } from '../session/session'
import { router } from './router'
import { tellAreas } from './screens'
import { useRootStore } from './store'

/** Ends the user's work in this window, unless he still wants to save something; the others follow. */
export async function logOut() {
  const store = useRootStore()
  if (store.hasUnsaved()) {
    const { mayDiscard } = await import('../kit/forms/useUnsaved')
    if (!(await mayDiscard())) return
  }
  clearSession()
  tellAreas('loggedOut')
  store.clearCatchs()
  await router.push('/login')
}
