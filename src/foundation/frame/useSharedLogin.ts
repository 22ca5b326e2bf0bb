import { onScopeDispose, ref, watch } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { logOut } from '../app/logout'
import { tellAreas } from '../app/screens'
import { useRootStore } from '../app/store'
import { currentUser, readSession, session } from '../session/session'

let formerUser: number | undefined

/**
 * All windows of a browser share one login: this window follows when the user logs out, or another one logs in,
 * elsewhere. If the login ends while there is unsaved input, the window stays, but is `locked` until the same user has
 * logged in again, here or in another window.
 */
export function useSharedLogin() {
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

  /** Another window has changed the stored login. It writes the token last, so the rest is complete then. */
  function follow({ key }: StorageEvent) {
    if (key !== null && key !== 'token') return
    const user = readSession()
    if (user?.id === id) Object.assign(session, { user, ended: false })
    else if (store.hasUnsaved()) session.ended = true
    else if (!user) void logOut()
    else {
      // Tell the areas before the reload: what they have started in the desktop host would go on for the former user.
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

  // The browser's back button doesn't lead out of the main frame; only a logout does.
  onBeforeRouteLeave(() => !readSession() && !store.hasUnsaved())

  return { locked }
}
