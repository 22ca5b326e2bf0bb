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
import { offerReload, pieceLost } from './reload'
import { router } from './router'
import { register, screenAt } from './screens'
import { $mMessage } from '../util/toast'
import { followDays } from '../util/today'

/** The foundation's own screen inside the main frame. */
const foundation: Area = {
  screens: [{ route: 'EWechatLogin', title: '企业微信登录', load: () => import('../login/wechat/WechatFrame.vue') }],
}

/** Sets the page up: configuration and texts first, since every screen needs them when it is created. */
export async function start(areas: Area[]) {
  document.documentElement.lang = isZh ? 'zh-CN' : 'en'
  endForgottenLogin()
  register([foundation, ...areas])
  addEventListener('vite:preloadError', pieceLost)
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
  app.config.errorHandler = tellGap
  app.use(createPinia()).use(router).mount('#app')
  ignoreStrayKeys()
  ignoreStrayClicks()
  ignoreClicksOnMovedRows()
  selectOnClick()
  ignoreStrayDrops()
  watchFocus()
  followDays()
}

/** A piece that can't be drawn, as when a reply has not the form it should, leaves a gap that the user must know of. */
function tellGap(failure: unknown, _piece: unknown, place: string) {
  console.error(failure)
  // The built page knows setup and render functions by number only.
  if (/(setup|render) function$|runtime-[01]$/.test(place)) $mMessage('部分内容无法显示，请稍后重试', 'error', 10_000)
  // From then on, what is around the piece isn't drawn anew either. The same screen could fail again.
  else if (/^component update$|runtime-15$/.test(place)) void offerReload(t('部分内容无法显示，请重新加载'), '#/mnav')
}

/** What the address asks for is fetched while the configuration is on its way; modules may hold translated texts. */
function fetchFirstScreen() {
  const path = /^#\/mnav\/([^?]+)/.exec(location.hash)?.[1]
  const fetchScreen = () => Promise.all([controlStyles(), import('../frame/MainFrame.vue'), screenAt(path!)?.load?.()])
  // Whoever draws a piece reports its failure.
  if (path)
    void loadTexts()
      .then(fetchScreen)
      .catch(() => {})
}
