import { onScopeDispose, ref, watch } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { logOut } from '../app/logout'
import { tellAreas } from '../app/screens'
import { useRootStore } from '../app/store'
import { currentUser, readSession, session } from '../session/session'

let formerUser: number | undefined

/**
 * All windows work for the user whose login is stored; nothing of a former one goes on. One with unsaved input keeps it
 * when the login ends: it is `locked` until the same user has logged in again, here or in another window.
 */
export function useOneUser() {
  Object.assign(session, { user: readSession(), ended: false })
  const { id } = currentUser()
  const store = useRootStore()
  const locked = ref(false)
  if (formerUser !== undefined && formerUser !== id) {
    store.$reset()
    tellAreas('userChanged')
  }
  formerUser = id

  watch(
    () => session.ended,
    (ended) => {
      locked.value = ended && store.hasUnsaved()
      if (!ended || locked.value) return
      tellAreas('loggedOut')
      sessionStorage.setItem('loginEnded', '1')
      location.replace(location.pathname + location.search)
    },
    { flush: 'sync' },
  )

  /** Another window has changed the login. The token is written last. */
  function follow({ key }: StorageEvent) {
    if (key !== null && key !== 'token') return
    const user = readSession()
    if (user?.id === id) Object.assign(session, { user, ended: false })
    else if (store.hasUnsaved()) session.ended = true
    else if (!user) void logOut()
    else {
      // What runs in the host outlives the page.
      tellAreas('userChanged')
      location.hash = '#/mnav'
      location.reload()
    }
  }
  window.addEventListener('storage', follow)
  onScopeDispose(() => window.removeEventListener('storage', follow))

  const keepUnsaved = (event: Event) => store.hasUnsaved() && event.preventDefault()
  window.addEventListener('beforeunload', keepUnsaved)
  onScopeDispose(() => window.removeEventListener('beforeunload', keepUnsaved))

  // The browser's way back ends at the work's beginning; only a logout leads out.
  onBeforeRouteLeave(() => !readSession() && !store.hasUnsaved())

  return { locked }
}
