import { clearSession } from '../session/session'
import { router } from './router'
import { tellAreas } from './screens'
import { useRootStore } from './store'

/** Ends the user's work in this window; the others follow when they see the login record gone. */
export function logOut() {
  clearSession()
  tellAreas('loggedOut')
  useRootStore().clearCatchs()
  return router.push('/login')
}
