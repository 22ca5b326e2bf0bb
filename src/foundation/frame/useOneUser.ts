import { onScopeDispose } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { logOut } from '../app/logout'
import { tellAreas } from '../app/screens'
import { useRootStore } from '../app/store'
import { currentUser, readSession, session } from '../session/session'

let formerUser: number | undefined

/** All windows work for the user whose login is stored; nothing of a former one goes on. */
export function useOneUser() {
  session.user = readSession()
  const { id } = currentUser()
  if (formerUser !== undefined && formerUser !== id) {
    useRootStore().$reset()
    tellAreas('userChanged')
  }
  formerUser = id

  function readAgain(event: StorageEvent) {
    if (event.key !== null && event.key !== 'user_info') return
    const user = readSession()
    if (!user) void logOut()
    else if (user.id === id) session.user = user
    else {
      location.hash = '#/mnav'
      location.reload()
    }
  }
  window.addEventListener('storage', readAgain)
  onScopeDispose(() => window.removeEventListener('storage', readAgain))

  // The browser's way back ends at the work's beginning; only a logout leads out.
  onBeforeRouteLeave(() => !readSession())
}
