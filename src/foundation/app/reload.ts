import { ref } from 'vue'
import { t } from '../i18n'

/** True after the service got a new release: files of this page that weren't loaded yet no longer exist. */
export const outdated = ref(false)

let isAsking = false

/** Asks whether to reload the page, at `address` if given. The browser then asks about unsaved input. */
export async function offerReload(reason: string, address = location.href) {
  if (isAsking) return
  isAsking = true
  const dialogs = await import('../kit/forms/useSubmit').catch(() => undefined)
  // If the dialogs can't be loaded, only the login form was ever open: nothing is lost by reloading.
  if (!dialogs || (await dialogs.confirmed(reason, { button: t('重新加载'), cancel: t('稍后') }))) {
    history.replaceState(history.state, '', address)
    location.reload()
  }
  isAsking = false
}

/**
 * A file of the page's code couldn't be loaded. If the service's page has another main script by now, the file no
 * longer exists: offers to reload the page.
 */
export async function onChunkError() {
  const mainScript = document.querySelector('script[type=module]')?.getAttribute('src')
  const page = await fetch(location.pathname, { cache: 'no-store' }).then(
    (reply) => (reply.ok ? reply.text() : ''),
    () => '',
  )
  if (!mainScript || !page.includes('<script') || page.includes(mainScript)) return
  outdated.value = true
  void offerReload(t('客户端已有新版本，重新加载后才能打开其他页面'))
}
