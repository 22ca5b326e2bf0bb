import { ref } from 'vue'
import { t } from '../i18n'

/** The service has a new release: pieces of this page that weren't fetched yet are gone. */
export const outdated = ref(false)

let asking = false

/** Asks before the page starts anew, at another `address` if need be; the browser itself asks about what isn't saved. */
export async function offerReload(reason: string, address = location.href) {
  if (asking) return
  asking = true
  const piece = await import('../kit/forms/useSubmit').catch(() => undefined)
  // Without it, only the login form is there.
  if (!piece || (await piece.confirmed(reason, { button: t('重新加载'), cancel: t('稍后') }))) {
    history.replaceState(history.state, '', address)
    location.reload()
  }
  asking = false
}

/** A piece didn't come: if the service's page names another script by now, it never will. */
export async function pieceLost() {
  const own = document.querySelector('script[type=module]')?.getAttribute('src')
  const page = await fetch(location.pathname, { cache: 'no-store' }).then(
    (reply) => (reply.ok ? reply.text() : ''),
    () => '',
  )
  if (!own || !page.includes('<script') || page.includes(own)) return
  outdated.value = true
  void offerReload(t('客户端已有新版本，重新加载后才能打开其他页面'))
}
