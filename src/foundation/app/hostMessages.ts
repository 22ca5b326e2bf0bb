import { language } from '../i18n'
import { lettersUnderWay } from '../server/lettersUnderWay'
import { guid } from '../util/texts'
import { chromeAPI, ipcRendererApi, isDesktop } from './bridge'
import { emitBusEvent } from './bus'
import { tellAreas } from './screens'
import { useRootStore } from './store'

/** Handles the messages that the desktop host sends to every page. */
export function handleHostMessages() {
  if (!isDesktop) return
  ipcRendererApi.send('language', language)
  ipcRendererApi.on('rendererLog', (value) => console.log(value))
  ipcRendererApi.on('download-failed', (name) =>
    emitBusEvent('openDwonloadCard', { uid: guid(), name, loaded: -1, total: -1, finish: false, failed: true }),
  )
  const isSending = () => lettersUnderWay.size > 0
  ipcRendererApi.on('closing', () => ipcRendererApi.send('unsaved', useRootStore().hasUnsaved() || isSending()))
  window.addEventListener('beforeunload', (event) => isSending() && event.preventDefault())
  ipcRendererApi.on('appWillQuit', () => {
    console.log('app will quit closing whatsapp and chromium')
    tellAreas('quitting')
    chromeAPI.chekWhatsAppProcess().catch((failure) => console.warn(failure))
  })
  // No spell checking: the desktop client has no dictionary for most texts that are typed here.
  document.addEventListener('focusin', ({ target }) => {
    if (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) target.spellcheck = false
  })
}
