import { defineStore } from 'pinia'
import { shallowReactive } from 'vue'
import { $mMessage } from '../util/toast'
import { router } from './router'
import { addressOf, type Query } from './screens'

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
}

/** The customer that the customer screens have open; `id` 0 means none. */
export interface CurrentCompany {
  id: number
  [field: string]: unknown
}

const openOnce: Record<string, string> = {
  waybilladd: '已打开新增或修改出运单的标签页，请先关闭',
  offeradd: '已打开新增或修改报价订单的标签页，请先关闭',
  waitbuyproduct: '已打开新增或修改采购单的标签页，请先关闭',
}
const singleTab = ['writeemail', 'Scrivel', 'notice', 'customerlist']
/** These follow a request also when the menu's own tab shows them. */
const singleTabOfMenu = ['notice', 'customerlist']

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

let keys = 0
// Shallow: a query may hold whole records, and they stay the sender's own.
const tabOf = ({ name, route, query }: TabEntry): Tab => shallowReactive({ key: ++keys, name, route, query: query ?? {} })

export const useRootStore = defineStore('root', {
  state: () => ({
    /** Open tabs; the first one belongs to the menu and has no close button. */
    tabList: [] as Tab[],
    currTabIndex: 0,
    /** A screen shown over the tabs without one of its own (personal settings, a page loaded at a detail's address). */
    untabbed: null as Tab | null,
    basicCurrency: 'CNY',
    currentCompany: { id: 0 } as CurrentCompany,
  }),
  getters: {
    currentTab: (state): Tab | undefined => state.tabList[state.currTabIndex],
    /** The tab whose screen the user sees. */
    frontTab(state): Tab | undefined {
      return state.untabbed ?? this.currentTab
    },
    baseCurrencySign: (state) => currencySigns[state.basicCurrency] ?? state.basicCurrency,
  },
  actions: {
    newTabEvent(entry: TabEntry): void {
      const { route, param } = entry
      if (param) return this.routejump(route, entry.query, true)
      const open = this.tabList.findIndex((tab) => tab.route === route)
      if (openOnce[route] && open >= 0) return $mMessage(openOnce[route], 'warning')
      if (singleTab.includes(route)) {
        const from = singleTabOfMenu.includes(route) ? 0 : 1
        const index = this.tabList.findIndex((tab, at) => at >= from && tab.route === route)
        if (index >= 0) {
          Object.assign(this.tabList[index], { name: entry.name, query: entry.query ?? {} })
          return this.handleCommontabClick(this.tabList[index])
        }
      }
      this.commontab(entry)
    },
    /** Adds a tab and shows it. */
    commontab(entry: TabEntry) {
      this.tabList.push(tabOf(entry))
      this.handleCommontabClick(this.tabList.at(-1)!)
    },
    /** The menu's own tab: always a new screen, also for the entry that it shows already. */
    setFirstTab(entry: TabEntry) {
      this.tabList.splice(0, 1, tabOf(entry))
      this.handleCommontabClick(this.tabList[0])
    },
    handleCommontabClick(tab: Tab): void {
      this.follow(tab)
      router.push({ ...addressOf(tab.route, tab.query), state: { tab: tab.key } })
    },
    /** Makes a tab current; false when it is closed by now. */
    follow(tab: Tab | undefined) {
      const index = this.tabList.findIndex((open) => open.key === tab?.key)
      if (index < 0) return false
      this.currTabIndex = index
      this.untabbed = null
      return true
    },
    /** Closes a tab by its close icon: its left neighbour comes forward. The menu's own tab stays. */
    handleTabClose(tab: Tab) {
      const index = this.remove(tab)
      if (index > 0) this.handleCommontabClick(this.tabList[index - 1])
    },
    /** Closes the tab of a screen whose work is done; if it is in front, the last tab comes forward. */
    closeCurrentTab(closing?: Tab): void {
      const tab = closing ?? this.frontTab
      if (!tab) return
      const inFront = tab.key === this.frontTab?.key
      this.remove(tab)
      if (inFront && this.tabList.length) this.handleCommontabClick(this.tabList.at(-1)!)
    },
    /** Takes a tab out of the strip without changing what is in front; gives its former position. */
    remove(tab: Tab) {
      const index = this.tabList.findIndex((open) => open.key === tab.key)
      if (index < 1) return -1
      this.tabList.splice(index, 1)
      if (index < this.currTabIndex) this.currTabIndex--
      this.currTabIndex = Math.min(this.currTabIndex, this.tabList.length - 1)
      return index
    },
    clearCatchs() {
      this.$patch({ tabList: [], currTabIndex: 0, untabbed: null })
    },
    /** Shows a screen without a tab, or in a further window. */
    routejump(route: string, query?: Query, newWindow?: boolean): void {
      const address = addressOf(route, query)
      if (newWindow) return openWindow(router.resolve(address).href)
      this.untabbed = tabOf({ name: '', route, query })
      router.push({ ...address, state: { tab: this.untabbed.key } })
    },
    setBasicCurrency(code: string) {
      this.basicCurrency = code
    },
    setCurrentCompany(company: CurrentCompany) {
      this.currentCompany = company
    },
    clearCurrentCompany() {
      this.currentCompany = { id: 0 }
    },
  },
})

/** A further window with its own page, store and tabs. */
export function openWindow(hash: string = location.hash) {
  const url = location.href.split('#')[0] + hash
  if (window.ipcRendererApi) window.ipcRendererApi.send('open-newBrowser', { url })
  else window.open(url, '_blank')
}
