import { onScopeDispose, ref, shallowRef } from 'vue'
import { useRoute, useRouter, type RouteLocationNormalized } from 'vue-router'
import { basicinfo } from '../app/config'
import { useBusEvent } from '../app/bus'
import { screenAt, screenOf } from '../app/screens'
import { placeOf, useRootStore } from '../app/store'
import { isZh, t } from '../i18n'
import { useTakeLatest } from '../kit/interaction/useTakeLatest'
import { $http } from '../server/http'
import { onRenewedRights } from '../session/rights'
import { openWebsite } from '../util/openWebsite'
import { $mMessage } from '../util/toast'
import { entryAt, entryOfHelp, helpAddress, readMenu, type MenuEntry, type MenuGroup, type SentMenu } from './menu'

/** The user's menu, by groups. */
const getMenu = () => $http.get<SentMenu>('setting/getMenu')

/**
 * Reads the menu and opens its entries. Also shows the right screen after loading the page, and on back and forward.
 */
export function useMenu() {
  const store = useRootStore()
  const router = useRouter()
  const meun = shallowRef<MenuGroup[]>([])
  /** The group whose entries are listed. */
  const activeMeun = shallowRef<MenuGroup>()
  /** The entry whose screen is in the menu's tab. */
  const selected = shallowRef<MenuEntry>()
  const state = ref<'loading' | 'ready' | 'failed'>('loading')

  const takeLatest = useTakeLatest()
  async function read() {
    try {
      const { ok, data } = await takeLatest(getMenu())
      if (!ok || !data?.length) return false
      meun.value = readMenu(data)
      const unknown = meun.value.flatMap(({ child }) => child).filter(({ route }) => !screenOf(route))
      if (unknown.length) console.warn('The client has no screen for these menu entries:', unknown)
      return true
    } catch {
      return false
    }
  }

  async function load() {
    state.value = 'loading'
    state.value = (await read()) ? 'ready' : 'failed'
    if (state.value === 'ready') showFirstScreen()
  }

  /** Reads the menu again after a change of the user's rights, and leaves his screens open. */
  async function refresh() {
    if (state.value !== 'ready') return load()
    if (!(await read())) return
    const [group, entry] = [activeMeun.value, selected.value?.item]
    activeMeun.value = meun.value.find(({ id }) => id === group?.id)
    for (const group of meun.value)
      for (const item of group.child) if (item.id === entry?.id) selected.value = { group, item }
  }

  /** Opens the first menu entry. If the page was loaded at the address of another entry, selects that one instead. */
  function showFirstScreen() {
    if (!store.frontTab) return openFirst()
    const { path, query } = router.currentRoute.value
    const entry = store.untabbed && entryAt(meun.value, path, query)
    if (!entry) return
    select(entry)
    store.adoptFirstTab(entry.item.name)
  }

  function select(entry: MenuEntry) {
    selected.value = entry
    activeMeun.value = entry.group
  }

  function openFirst() {
    const group = meun.value.find((group) => group.child.length)
    if (group) open({ group, item: group.child[0] })
  }

  function open(entry: MenuEntry) {
    select(entry)
    store.setFirstTab(entry.item)
  }

  /** Shows the tab that belongs to the address, or else the address's screen without a tab. */
  function showRoute(to: RouteLocationNormalized) {
    const key = history.state?.tab
    const front = store.frontTab
    if (key && key === front?.key) return
    if (store.activateTab(store.tabList.find((tab) => tab.key === key))) return
    const screen = screenAt(String(to.params.screen))
    if (screen && !(key && front)) {
      const { key: tab } = store.showUntabbed(screen.route, { ...to.query })
      history.replaceState({ ...history.state, tab }, '')
    } else if (front) {
      // The browser's history led to a tab that has been closed.
      router.replace(placeOf(front))
    } else openFirst()
  }

  onScopeDispose(router.afterEach((to, _from, failure) => !failure && to.name === 'mnav' && showRoute(to)))
  useBusEvent('mnav.openMenuByHelpPath', ({ path }) => {
    const entry = entryOfHelp(meun.value, path, basicinfo.helpSite)
    if (entry) open(entry)
    else $mMessage('未找到对应菜单', 'warning')
  })
  onRenewedRights(refresh)
  showRoute(useRoute())
  void load()

  return {
    meun,
    activeMeun,
    selected,
    state,
    load,
    open,
    openHelp() {
      if (!selected.value) return
      openWebsite(helpAddress(selected.value, basicinfo.helpSite, isZh ? undefined : t(selected.value.item.name)))
    },
  }
}

export type Menu = ReturnType<typeof useMenu>
