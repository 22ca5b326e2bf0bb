import { defineStore } from 'pinia'
import { normalizeWaNumber } from './numbers'
import type { WAMessage, WaContact, WaUser } from './whatsapp.types'

/** The state of sending to a number, whichever list the partner was chosen from. */
interface SendingState {
  busy: boolean
  /** The last message got no answer, so it may have been sent or not. */
  doubtful: boolean
  /** The account from which the user has agreed to send, though the chat belongs to another one. */
  from?: number
  /** The stored partner, known since the first message was sent. */
  contact?: WaContact
  /** Sent messages that couldn't be stored in the chat. */
  sent: WAMessage[]
}

type WithNumber = { number: string }

/** The state of the WhatsApp connection: written by `WAClientManager`, read by screens and chats. */
export const useWhatsapp = defineStore('whatsapp', {
  state: () => ({
    /** The logged-in account. */
    wauser: null as WaUser | null,
    /** The accounts that the user may see. */
    accounts: [] as WaUser[],
    /** The running login: by the stored session or by a code. "elsewhere": another window has the connection. */
    login: '' as '' | 'auto' | 'qr' | 'elsewhere',
    syncing: false,
    /** By number. */
    sendingStates: {} as Record<string, SendingState>,
  }),
  getters: {
    sendingStateOf:
      ({ sendingStates }) =>
      (partner?: WithNumber): SendingState | undefined =>
        sendingStates[normalizeWaNumber(partner?.number)],
  },
  actions: {
    /** Replaces an account's record, or adds a new account. */
    putAccount(account: WaUser) {
      const at = this.accounts.findIndex(({ id }) => id === account.id)
      if (at < 0) this.accounts.push(account)
      else this.accounts[at] = account
    },
    ensureSendingState({ number }: WithNumber): SendingState {
      const key = normalizeWaNumber(number)
      this.sendingStates[key] ??= { busy: false, doubtful: false, sent: [] }
      return this.sendingStates[key]
    },
  },
})
