import { onScopeDispose } from 'vue'

/**
 * Events between open screens and dialogs that aren't parent and child.
 * Areas add theirs with `declare module '@/foundation/app/bus' { interface BusEvents { … } }`.
 */
export interface BusEvents {
  /** Opens the menu entry that a help page describes. */
  'mnav.openMenuByHelpPath': { path: string }
  openDwonloadCard: DownloadCard
}

/** The progress of a download. All events of a download have the same `uid`. */
export interface DownloadCard {
  uid: string
  name: string
  loaded: number
  total: number
  finish: boolean
  failed?: boolean
}

type Handler<Name extends keyof BusEvents> = (payload: BusEvents[Name]) => void

const handlers = new Map<string, Set<(payload: never) => void>>()

/** Calls the handlers of an event. An error in one of them doesn't stop the others. */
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

/** Handles an event until the calling component is unmounted. */
export function useBusEvent<Name extends keyof BusEvents>(name: Name, handle: Handler<Name>) {
  if (!handlers.has(name)) handlers.set(name, new Set())
  handlers.get(name)!.add(handle)
  onScopeDispose(() => handlers.get(name)!.delete(handle))
}
