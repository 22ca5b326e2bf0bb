import type { Area, FramePlace, NoticeRecord, Screen } from './area'

export type Query = Record<string, unknown>

let areas: Area[] = []
const screens = new Map<string, Screen>()

/** Called once at the start, with all areas of the client. */
export function register(allAreas: Area[]) {
  areas = allAreas
  for (const area of areas)
    for (const screen of area.screens) screens.set(screen.route, { ...screen, load: loadOnce(screen.load) })
}

/** Keeps the code of a screen once it is loaded: another `import()` would delay the screen by some frames. */
function loadOnce(load: Screen['load']): Screen['load'] {
  let code: Awaited<ReturnType<typeof load>> | undefined
  return async () => (code ??= await load())
}

export const screenOf = (route: string) => screens.get(route)

/** The screen at an address below `/mnav/`. If several screens share the address, the first one. */
export const screenAt = (path: string) => [...screens.values()].find((screen) => (screen.path ?? screen.route) === path)

export const framePieces = (place: FramePlace) => areas.flatMap((area) => area.frame?.[place] ?? [])

export function noticeTarget(notice: NoticeRecord) {
  for (const area of areas) {
    const target = area.noticeTarget?.(notice)
    if (target) return target
  }
}

/** Calls the handler of each area. An error in one doesn't stop the others. */
export function tellAreas(event: 'userChanged' | 'loggedOut' | 'quitting') {
  for (const area of areas) {
    try {
      area[event]?.()
    } catch (failure) {
      console.error(event, failure)
    }
  }
}

/** The address of a screen, with the texts, numbers and booleans of its query. The tab keeps the whole query. */
export function addressOf(route: string, query: Query = {}) {
  const flat = Object.entries(query).filter(([, value]) => ['string', 'number', 'boolean'].includes(typeof value))
  return {
    path: '/mnav/' + (screenOf(route)?.path ?? route),
    query: Object.fromEntries(flat.map(([key, value]) => [key, String(value)])),
  }
}
