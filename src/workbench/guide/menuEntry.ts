import type { Query } from '@/foundation'

interface MenuItem {
  route: string
  query: Query
}
interface MenuGroup {
  child: MenuItem[]
}
export type Menu = MenuGroup[]
export interface MenuEntry {
  group: MenuGroup
  item: MenuItem
}

/** The menu's last entry for a route, of a certain type where several kinds of documents share it. */
export function menuEntry(menu: Menu, { route, type }: { route: string; type?: number }): MenuEntry | undefined {
  return menu
    .flatMap((group) => group.child.map((item) => ({ group, item })))
    .findLast(({ item }) => item.route === route && (!type || Number(item.query.type) === type))
}
