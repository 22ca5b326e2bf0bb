import { onScopeDispose } from 'vue'

/**
 * Commands and events between screens that are open at the same time and not parent and child.
 * Areas add theirs with `declare module '@/foundation/app/bus' { interface BusEvents { … } }`.
 */
export interface BusEvents {
  /** The help assistant asks for the menu entry of a help page. */
  'mnav.openMenuByHelpPath': { path: string }
  openDwonloadCard: DownloadCard
}

/** One step of a download; all steps of one download carry the same `uid`. */
export interface DownloadCard {
  uid: string
  name: string
  loaded: number
  total: number
  finish: boolean
  /** Set when the download has failed. */
  failed?: boolean
}

type Handler<Name extends keyof BusEvents> = (payload: BusEvents[Name]) => void

const handlers = new Map<string, Set<(payload: never) => void>>()

/** Hands a payload to everybody who listens at this moment. */
export function emitBusEvent<Name extends keyof BusEvents>(
  name: Name,
  ...[payload]: BusEvents[Name] extends void ? [] : [BusEvents[Name]]
) {
  for (const handle of [...(handlers.get(name) ?? [])]) {
    try {
      handle(payload as never)
    } catch (failure) {
      console.error('bus', name, failure)
    }
  }
}

/** Listens for as long as the calling component lives. */
export function useBusEvent<Name extends keyof BusEvents>(name: Name, handle: Handler<Name>) {
  if (!handlers.has(name)) handlers.set(name, new Set())
  handlers.get(name)!.add(handle)
  onScopeDispose(() => handlers.get(name)!.delete(handle))
}
