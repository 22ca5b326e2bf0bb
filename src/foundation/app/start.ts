import { createPinia } from 'pinia'
import { createApp } from 'vue'
import './loginControls.css'
import '../theme.css'
import { isZh, loadTexts, t } from '../i18n'
import FailedState from '../kit/details/FailedState.vue'
import { watchFocus } from '../kit/interaction/restoreFocus'
import { ignoreStrayDrops } from '../kit/interaction/drops'
import { selectOnClick } from '../kit/interaction/selectOnClick'
import { ignoreStrayClicks } from '../kit/interaction/strayClicks'
import { ignoreStrayKeys } from '../kit/interaction/strayKeys'
import { ignoreClicksOnMovedRows } from '../kit/lists/movedRows'
import { endForgottenLogin } from '../session/session'
import App from './App.vue'
import type { Area } from './area'
import { basicinfo, loadConfiguration } from './config'
import { controlStyles } from './controlStyles'
import { offerReload, onChunkError } from './reload'
import { router } from './router'
import { register, screenAt } from './screens'
import { $mMessage } from '../util/toast'
import { updateTodayAtMidnight } from '../util/today'

/** Screens of the main frame that belong to no area. */
const foundation: Area = {
  screens: [{ route: 'EWechatLogin', title: '企业微信登录', load: () => import('../login/wechat/WechatFrame.vue') }],
}

/** Starts the client. Settings and texts are loaded first, because screens use them as soon as they are created. */
export async function start(areas: Area[]) {
  document.documentElement.lang = isZh ? 'zh-CN' : 'en'
  endForgottenLogin()
  register([foundation, ...areas])
  addEventListener('vite:preloadError', onChunkError)
  fetchFirstScreen()
  try {
    await Promise.all([loadConfiguration(), loadTexts()])
  } catch (failure) {
    console.error(failure)
    await loadTexts().catch(() => {})
    createApp(FailedState, { onRetry: () => location.reload() }).mount('#app')
    return
  }
  document.title = basicinfo.title
  const app = createApp(App)
  app.config.errorHandler = reportError
  app.use(createPinia()).use(router).mount('#app')
  ignoreStrayKeys()
  ignoreStrayClicks()
  ignoreClicksOnMovedRows()
  selectOnClick()
  ignoreStrayDrops()
  watchFocus()
  updateTodayAtMidnight()
}

/** Tells the user of a gap in the screen: a component couldn't be drawn, perhaps because of a malformed answer. */
function reportError(failure: unknown, _component: unknown, source: string) {
  console.error(failure)
  // `runtime-…` is what Vue says in a built client: 0 for setup, 1 for render functions, 15 for updates.
  if (/(setup|render) function$|runtime-[01]$/.test(source)) $mMessage('部分内容无法显示，请稍后重试', 'error', 10_000)
  // After a failed update, Vue doesn't update the components around this one either, so only a reload helps. The reload
  // opens the first menu entry, as the same screen could fail again.
  else if (/^component update$|runtime-15$/.test(source)) void offerReload(t('部分内容无法显示，请重新加载'), '#/mnav')
}

/**
 * Loads the first screen's code together with the settings, but after the texts: modules may translate some at once.
 */
function fetchFirstScreen() {
  const path = /^#\/mnav\/([^?]+)/.exec(location.hash)?.[1]
  const fetchScreen = () => Promise.all([controlStyles(), import('../frame/MainFrame.vue'), screenAt(path!)?.load?.()])
  // Errors are reported when the code is used.
  if (path)
    void loadTexts()
      .then(fetchScreen)
      .catch(() => {})
}
