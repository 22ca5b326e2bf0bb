import { version } from '../../../package.json'
import { defineStore } from 'pinia'
import { shallowReactive } from 'vue'
import { $mMessage } from '../util/toast'
import { electronApi, isDesktop } from './bridge'
import { router } from './router'
import { addressOf, screenOf, type Query } from './screens'

/** A screen to open. Menu entries have these fields, too. */
export interface TabEntry {
  /** The tab's title, a Chinese source text. */
  name: string
  route: string
  query?: Query
  /** Opens the screen in another window instead of a tab. */
  param?: boolean
}

/** An open tab. Its query may contain whole records. */
export interface Tab {
  key: number
  name: string
  route: string
  query: Query
  /** The name of the record that the screen shows. */
  record?: string
  /** True for the menu's tab: it shows the entry that was chosen last, and can't be closed. */
  menu?: boolean
  /** Whether the screen has unsaved input. */
  unsaved?: () => boolean
}

const currencySigns: Record<string, string> = {
  CNY: '￥',
  USD: '$',
  EUR: '€',
  GBP: '£',
  JPY: '¥',
  KRW: '₩',
  RUB: '₽',
  INR: '₹',
  AUD: 'A$',
  CAD: 'C$',
  HKD: 'HK$',
  SGD: 'S$',
}

// Not from 0: after a reload, the browser's history still has the keys of earlier tabs.
let lastKey = Date.now()
// Shallow: records in the query belong to the screen that has opened the tab, and aren't made reactive here.
const tabOf = ({ name, route, query }: TabEntry): Tab =>
  shallowReactive({ key: ++lastKey, name, route, query: query ?? {} })

/** A tab's entry in the browser's history. It has the tab's key, because two tabs may have the same address. */
export const placeOf = (tab: Tab) => ({ ...addressOf(tab.route, tab.query), state: { tab: tab.key }, force: true })

export const useRootStore = defineStore('root', {
  state: () => ({
    /** Open tabs; the menu's tab comes first. */
    tabList: [] as Tab[],
    currTabIndex: 0,
    /** The screen that is shown without a tab: personal settings, or a page that was loaded at a detail's address. */
    untabbed: null as Tab | null,
    /** The currency of the last session, until the service sends it: usually the same, so the first screen can stay. */
    basicCurrency: localStorage.getItem('basicCurrency') ?? 'CNY',
  }),
  getters: {
    currentTab: (state): Tab | undefined => state.tabList[state.currTabIndex],
    /** The tab whose screen the user sees. */
    frontTab(state): Tab | undefined {
      return state.untabbed ?? this.currentTab
    },
    /** The version of the desktop client, or in a browser that of the page. */
    currentAppVersion: (): string => (isDesktop ? electronApi.sync.app.getVersion() : version),
    baseCurrencySign: (state) => currencySigns[state.basicCurrency] ?? state.basicCurrency,
  },
  actions: {
    /** Opens a screen. False if only one tab of it is allowed, which is open already: the user sees a message. */
    newTabEvent(entry: TabEntry): boolean {
      const { route, param } = entry
      if (param) {
        this.routejump(route, entry.query, true)
        return true
      }
      const { openOnce, singleTab } = screenOf(route) ?? {}
      const open = this.tabList.filter((tab) => tab.route === route)
      if (openOnce && open.length) {
        // The message asks the user to close this tab, which he couldn't if it stayed the menu's tab.
        for (const tab of open) tab.menu = false
        $mMessage(openOnce, 'warning')
        return false
      }
      const single = singleTab && open.find((tab) => (!tab.menu || singleTab === 'menu') && !tab.unsaved?.())
      if (single) {
        Object.assign(single, { name: entry.name, query: entry.query ?? {} })
        this.handleCommontabClick(single)
      } else this.commontab(entry)
      return true
    },
    /** Opens a screen in a new tab. */
    commontab(entry: TabEntry) {
      this.tabList.push(tabOf(entry))
      this.handleCommontabClick(this.tabList.at(-1)!)
    },
    /**
     * Opens a menu entry in the menu's tab, as a new screen even if the tab already shows this entry. A screen with
     * unsaved input stays open in an ordinary tab.
     */
    setFirstTab(entry: TabEntry) {
      const [first] = this.tabList
      if (first?.unsaved?.()) first.menu = false
      this.tabList.splice(0, first?.menu ? 1 : 0, Object.assign(tabOf(entry), { menu: true }))
      this.handleCommontabClick(this.tabList[0])
    },
    /** Puts the screen without a tab into the menu's tab: the page was loaded at the address of a menu entry. */
    adoptFirstTab(name: string) {
      const tab = this.untabbed
      if (!tab) return
      this.untabbed = null
      this.tabList.unshift(Object.assign(tab, { name, menu: true }))
      this.activateTab(tab)
    },
    handleCommontabClick(tab: Tab): void {
      this.activateTab(tab)
      router.push(placeOf(tab))
    },
    /** Makes a tab the current one; false if it has been closed. */
    activateTab(tab: Tab | undefined) {
      const index = this.tabList.findIndex((open) => open.key === tab?.key)
      if (index < 0) return false
      this.currTabIndex = index
      this.leaveUntabbed()
      return true
    },
    /** Closes the screen without a tab, as another one is to be shown. With unsaved input, it gets a tab instead. */
    leaveUntabbed() {
      if (this.untabbed?.unsaved?.()) this.tabList.push(this.untabbed)
      this.untabbed = null
    },
    /** Closes a tab for the user and shows its left neighbour. The menu's tab stays open. */
    handleTabClose(tab: Tab) {
      const index = this.remove(tab)
      if (index >= 0) this.bringForward(this.tabList[Math.max(index - 1, 0)])
    },
    /** Closes the tab of a screen whose work is done. If it was in front, the last tab is shown. */
    closeCurrentTab(closing?: Tab): void {
      const tab = closing ?? this.frontTab
      if (!tab) return
      const inFront = tab.key === this.frontTab?.key
      this.remove(tab)
      if (!inFront) return
      this.untabbed = null
      this.bringForward(this.tabList.at(-1))
    },
    /** Shows a tab. Without one, the main frame opens the first menu entry. */
    bringForward(tab: Tab | undefined) {
      if (tab) return this.handleCommontabClick(tab)
      this.leaveUntabbed()
      router.push('/mnav')
    },
    /** Removes a tab and returns the position that it had, or -1 if it can't be closed. Shows no other tab. */
    remove(tab: Tab) {
      const index = this.tabList.findIndex((open) => open.key === tab.key)
      if (index < 0 || this.tabList[index].menu) return -1
      this.tabList.splice(index, 1)
      if (index < this.currTabIndex) this.currTabIndex--
      this.currTabIndex = Math.max(0, Math.min(this.currTabIndex, this.tabList.length - 1))
      return index
    },
    /** Whether any screen of this window has unsaved input. */
    hasUnsaved() {
      return [...this.tabList, this.untabbed].some((tab) => tab?.unsaved?.())
    },
    clearCatchs() {
      this.$patch({ tabList: [], currTabIndex: 0, untabbed: null })
    },
    /** Shows a screen without a tab, or in another window. */
    routejump(route: string, query?: Query, newWindow?: boolean): void {
      if (newWindow) return openWindow(router.resolve(addressOf(route, query)).href, '_blank')
      router.push(placeOf(this.showUntabbed(route, query)))
    },
    showUntabbed(route: string, query?: Query) {
      this.leaveUntabbed()
      return (this.untabbed = tabOf({ name: screenOf(route)?.title ?? route, route, query }))
    },
    setBasicCurrency(code: string) {
      this.basicCurrency = code
      localStorage.setItem('basicCurrency', code)
    },
  },
})

/** Opens another window. A browser uses an open window with the same name again, unless it is this one. */
export function openWindow(hash = location.hash, name = '_target') {
  const url = location.href.split('#')[0] + hash
  if (window.ipcRendererApi) window.ipcRendererApi.send('open-newBrowser', { url })
  else window.open(url, window.name === name ? '_blank' : name)
}
