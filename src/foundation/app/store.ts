import { defineStore } from 'pinia'
import { shallowReactive } from 'vue'
import { $mMessage } from '../util/toast'
import { electronApi, isDesktop } from './bridge'
import { router } from './router'
import { addressOf, screenOf, type Query } from './screens'

/** What a screen asks for when it opens another one; a menu entry is used as it is. */
export interface TabEntry {
  /** The tab's title, a Chinese source text. */
  name: string
  route: string
  query?: Query
  /** Opens a further window instead of a tab. */
  param?: boolean
}

/** An open tab: one living screen with its own query, which may hold whole records. */
export interface Tab {
  key: number
  name: string
  route: string
  query: Query
  /** What its screen calls the record that it shows. */
  record?: string
  /** The menu's own tab shows the entry chosen last and can't be closed. */
  menu?: boolean
  /** Whether its screen has input that would be lost with it. */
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

// Not from 0: after a reload the browser's history still names the tabs of the former page.
let keys = Date.now()
// Shallow: a query may hold whole records, and they stay the sender's own.
const tabOf = ({ name, route, query }: TabEntry): Tab =>
  shallowReactive({ key: ++keys, name, route, query: query ?? {} })

/** A tab's place in the browser's history; two tabs may have the same address. */
export const placeOf = (tab: Tab) => ({ ...addressOf(tab.route, tab.query), state: { tab: tab.key }, force: true })

export const useRootStore = defineStore('root', {
  state: () => ({
    /** Open tabs; the menu's own one comes first. */
    tabList: [] as Tab[],
    currTabIndex: 0,
    /** A screen shown over the tabs without one of its own (personal settings, a page loaded at a detail's address). */
    untabbed: null as Tab | null,
    /** As it was last time, until the service has named it: what is shown at the start needn't be read twice. */
    basicCurrency: localStorage.getItem('basicCurrency') ?? 'CNY',
  }),
  getters: {
    currentTab: (state): Tab | undefined => state.tabList[state.currTabIndex],
    /** The tab whose screen the user sees. */
    frontTab(state): Tab | undefined {
      return state.untabbed ?? this.currentTab
    },
    /** The running release; a browser shows the page of the release that the service delivers. */
    currentAppVersion: (): string => (isDesktop ? electronApi.sync.app.getVersion() : '6.0.0'),
    baseCurrencySign: (state) => currencySigns[state.basicCurrency] ?? state.basicCurrency,
  },
  actions: {
    /** False if there may be only one of its kind, which is open: the user reads so. */
    newTabEvent(entry: TabEntry): boolean {
      const { route, param } = entry
      if (param) {
        this.routejump(route, entry.query, true)
        return true
      }
      const { openOnce, singleTab } = screenOf(route) ?? {}
      const open = this.tabList.filter((tab) => tab.route === route)
      if (openOnce && open.length) {
        // The message asks to close it, so it has to be one that can be closed.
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
    /** Adds a tab and shows it. */
    commontab(entry: TabEntry) {
      this.tabList.push(tabOf(entry))
      this.handleCommontabClick(this.tabList.at(-1)!)
    },
    /**
     * The menu's own tab: always a new screen, also for the entry that it shows already. One with unsaved input moves
     * into a tab of its own.
     */
    setFirstTab(entry: TabEntry) {
      const [first] = this.tabList
      if (first?.unsaved?.()) first.menu = false
      this.tabList.splice(0, first?.menu ? 1 : 0, Object.assign(tabOf(entry), { menu: true }))
      this.handleCommontabClick(this.tabList[0])
    },
    /** The page was loaded at the address of a menu entry: its screen stays and becomes the menu's own tab. */
    adoptFirstTab(name: string) {
      const tab = this.untabbed
      if (!tab) return
      this.untabbed = null
      this.tabList.unshift(Object.assign(tab, { name, menu: true }))
      this.follow(tab)
    },
    handleCommontabClick(tab: Tab): void {
      this.follow(tab)
      router.push(placeOf(tab))
    },
    /** Makes a tab current; false when it is closed by now. */
    follow(tab: Tab | undefined) {
      const index = this.tabList.findIndex((open) => open.key === tab?.key)
      if (index < 0) return false
      this.currTabIndex = index
      this.leaveUntabbed()
      return true
    },
    /** A screen without a tab goes when another one is shown; one with unsaved input gets a tab. */
    leaveUntabbed() {
      if (this.untabbed?.unsaved?.()) this.tabList.push(this.untabbed)
      this.untabbed = null
    },
    /** Closes a tab by its close icon: its left neighbour comes forward. The menu's own tab stays. */
    handleTabClose(tab: Tab) {
      const index = this.remove(tab)
      if (index >= 0) this.bringForward(this.tabList[Math.max(index - 1, 0)])
    },
    /** Closes the tab of a screen whose work is done; if it is in front, the last tab comes forward. */
    closeCurrentTab(closing?: Tab): void {
      const tab = closing ?? this.frontTab
      if (!tab) return
      const inFront = tab.key === this.frontTab?.key
      this.remove(tab)
      if (!inFront) return
      this.untabbed = null
      this.bringForward(this.tabList.at(-1))
    },
    /** Without any tab left, the frame opens the menu's first entry. */
    bringForward(tab: Tab | undefined) {
      if (tab) return this.handleCommontabClick(tab)
      this.leaveUntabbed()
      router.push('/mnav')
    },
    /** Takes a tab out of the strip without changing what is in front; gives its former position. */
    remove(tab: Tab) {
      const index = this.tabList.findIndex((open) => open.key === tab.key)
      if (index < 0 || this.tabList[index].menu) return -1
      this.tabList.splice(index, 1)
      if (index < this.currTabIndex) this.currTabIndex--
      this.currTabIndex = Math.max(0, Math.min(this.currTabIndex, this.tabList.length - 1))
      return index
    },
    /** Whether any screen of this window has input that would be lost with it. */
    hasUnsaved() {
      return [...this.tabList, this.untabbed].some((tab) => tab?.unsaved?.())
    },
    clearCatchs() {
      this.$patch({ tabList: [], currTabIndex: 0, untabbed: null })
    },
    /** Shows a screen without a tab, or in a further window. */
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

/** A further window with its own page, store and tabs; a browser uses the one of the same name again, but not itself. */
export function openWindow(hash = location.hash, name = '_target') {
  const url = location.href.split('#')[0] + hash
  if (window.ipcRendererApi) window.ipcRendererApi.send('open-newBrowser', { url })
  else window.open(url, window.name === name ? '_blank' : name)
}
