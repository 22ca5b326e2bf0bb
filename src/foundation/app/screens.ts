import type { Area, FramePlace, NoticeRecord, Screen } from './area'

export type Query = Record<string, unknown>

let areas: Area[] = []
const screens = new Map<string, Screen>()

/** Called once, by the start-up file, with every area of the client. */
export function register(all: Area[]) {
  areas = all
  for (const area of all) for (const screen of area.screens) screens.set(screen.route, screen)
}

export const screenOf = (route: string) => screens.get(route)

/** Several routes may share an address; the first one stands for it, as the address alone can't tell them apart. */
export const screenAt = (path: string) => [...screens.values()].find((screen) => (screen.path ?? screen.route) === path)

export const framePieces = (place: FramePlace) => areas.flatMap((area) => area.frame?.[place] ?? [])

export function noticeTarget(notice: NoticeRecord) {
  for (const area of areas) {
    const target = area.noticeTarget?.(notice)
    if (target) return target
  }
}

/** Tells every area; one that fails keeps none of the others from hearing it. */
export function tellAreas(event: 'userChanged' | 'loggedOut' | 'quitting') {
  for (const area of areas) {
    try {
      area[event]?.()
    } catch (failure) {
      console.error(event, failure)
    }
  }
}

/** The address of a screen. Only flat values go into it; a tab keeps its whole query beside it. */
export function addressOf(route: string, query: Query = {}) {
  const flat = Object.entries(query).filter(([, value]) => ['string', 'number', 'boolean'].includes(typeof value))
  return {
    path: '/mnav/' + (screenOf(route)?.path ?? route),
    query: Object.fromEntries(flat.map(([key, value]) => [key, String(value)])),
  }
}
