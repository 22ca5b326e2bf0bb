import { addressOf, type Query } from '../app/screens'

export interface MenuItem {
  id: number
  name: string
  route: string
  query: Query
}

/** A top entry of the menu; `code` chooses its icon. */
export interface MenuGroup {
  id: number
  /** 1 to 12: the icon. */
  code: number
  name: string
  child: MenuItem[]
}

export interface MenuEntry {
  group: MenuGroup
  item: MenuItem
}

/** The menu as the service sends it: an entry's query is a text. */
export type SentMenu = (Omit<MenuGroup, 'child'> & { child?: (Omit<MenuItem, 'query'> & { query?: unknown })[] })[]

export function readMenu(sent: SentMenu): MenuGroup[] {
  return sent.map((group) => ({
    ...group,
    child: (group.child ?? []).map((item) => ({ ...item, query: readQuery(item.query) })),
  }))
}

function readQuery(text: unknown): Query {
  // Most entries have no query. Letting JSON.parse fail for each would delay the menu by some milliseconds.
  if (!text) return {}
  try {
    const query = typeof text === 'string' ? JSON.parse(text) : text
    return query && typeof query === 'object' ? query : {}
  } catch {
    return {}
  }
}

/** The menu entry of an address. Quotations, PIs and orders share one, and differ by the `type` in their query. */
export function entryAt(menu: MenuGroup[], path: string, query: Query): MenuEntry | undefined {
  const fits = (item: MenuItem) =>
    addressOf(item.route).path === path && (!item.query.type || String(item.query.type) === String(query.type))
  for (const group of menu.toReversed()) {
    const fitting = group.child.filter(fits)
    const item = fitting.find((item) => item.query.type) ?? fitting[0]
    if (item) return { group, item }
  }
}

/** The path of a help page, such as "首页/工作台", from its address or from a path with or without ".html". */
export function helpPath(path: string | undefined, helpSite: string): string {
  let text = (path ?? '').split('#')[0].split('?')[0]
  try {
    text = decodeURIComponent(text)
  } catch {
    // The text wasn't encoded: "%" belongs to it.
  }
  const base = helpSite.replace(/^https?:/, '') + '/help/zh/'
  const address = text.replace(/^https?:/, '')
  if (address.startsWith(base)) text = address.slice(base.length)
  return text.replace(/^\/+/, '').replace(/\.html$/, '')
}

export function entryOfHelp(menu: MenuGroup[], path: string | undefined, helpSite: string): MenuEntry | undefined {
  const searchedPath = helpPath(path, helpSite)
  for (const group of menu)
    for (const item of group.child)
      if (helpPath(`${group.name}/${item.name}`, helpSite) === searchedPath) return { group, item }
}

/** The help page of a menu entry. `english`: the entry's English name, for the English help. */
export function helpAddress({ group, item }: MenuEntry, helpSite: string, english?: string) {
  return (
    helpSite + (english === undefined ? `/help/zh/${group.name}/${item.name}.html` : `/help/en/index.html#${english}`)
  )
}
