/*
 * Distributes the messages of pages within the host. `emit` reaches the listeners added by `on`,
 * which answer a synchronous call by setting `returnValue`, while `answer` runs the one handler
 * that `handle` keeps for a channel and returns its result.
 */
import { EventEmitter } from 'node:events'
import type { WebContents, WebFrameMain } from './contents'

export interface IpcEvent {
  sender: WebContents
  senderFrame: WebFrameMain | null
}

export interface IpcMainEvent extends IpcEvent {
  returnValue: unknown
}

type Handler = (event: IpcEvent, ...values: unknown[]) => unknown

class IpcMain extends EventEmitter {
  readonly handlers = new Map<string, Handler>()

  constructor() {
    super()
    // Without a listener, an EventEmitter would throw when a page uses a channel with the name "error".
    this.on('error', () => {})
  }

  override on(channel: string, listener: (event: IpcMainEvent, ...values: unknown[]) => void) {
    return super.on(channel, listener)
  }

  handle(channel: string, handler: Handler) {
    this.handlers.set(channel, handler)
  }

  /**
   * Since this is async, a missing handler and one that throws both give a rejection, which
   * `WebContents` passes on to the page.
   */
  async answer(channel: string, event: IpcEvent, values: unknown[]) {
    const handler = this.handlers.get(channel)
    if (!handler) throw new Error(`No handler registered for '${channel}'`)
    return handler(event, ...values)
  }
}

export const ipcMain = new IpcMain()
