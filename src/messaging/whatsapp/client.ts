/*
 * Links the page to a client in the host over IPC. Each instance makes its own run id, sends it
 * with every request and ignores events of other runs, even those with the same clientId. It
 * listens from construction on, so events during start arrive too.
 */
import { ipcRendererApi } from '@/foundation'
import { Util } from '@/foundation/util'
import type { WhatsappAccount, WhatsappCalls, WhatsappEvent } from '@/host/channels'

/** The page's end of a WhatsApp client, which itself runs in the host. */
export class WhatsappClient {
  /** Set when the client is ready. */
  account?: WhatsappAccount
  readonly clientId: string
  readonly #run = Util.guid()
  readonly #stopListening: () => void

  constructor(clientId: string, onEvent: (event: WhatsappEvent) => void) {
    this.clientId = clientId
    const listener = ({ run, ...event }: WhatsappEvent & { run: string }) => {
      if (run === this.#run) onEvent(event)
    }
    ipcRendererApi.on('whatsapp', listener)
    this.#stopListening = () => ipcRendererApi.off('whatsapp', listener)
  }

  start() {
    return ipcRendererApi.invoke('whatsapp-start', this.#run, this.clientId)
  }

  call<Name extends keyof WhatsappCalls>(name: Name, ...values: Parameters<WhatsappCalls[Name]>) {
    return ipcRendererApi.invoke('whatsapp-call', this.#run, name, ...values) as ReturnType<WhatsappCalls[Name]>
  }

  /**
   * Listening stops only after the host has answered, so events sent while it ends still arrive.
   */
  async end() {
    await this.call('end')
    this.#stopListening()
  }
}
