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

/** The last menu entry for a route. `type` tells quotations, PIs and orders apart, which share a route. */
export function menuEntry(menu: Menu, { route, type }: { route: string; type?: number }): MenuEntry | undefined {
  return menu
    .flatMap((group) => group.child.map((item) => ({ group, item })))
    .findLast(({ item }) => item.route === route && (!type || Number(item.query.type) === type))
}
