import { defineStore } from 'pinia'
import { normalizeWaNumber } from './numbers'
import type { WAMessage, WaContact, WaUser } from './whatsapp.types'

/** What is under way with somebody, whichever list he was chosen from. */
interface Talk {
  busy: boolean
  /** What was sent last got no answer. */
  doubtful: boolean
  /** The account from which he is written to on purpose, though his chat is another one's. */
  from?: number
  /** His chat, since something was sent to him. */
  contact?: WaContact
  /** What has reached him and isn't among the stored messages of his chat. */
  sent: WAMessage[]
}

type Somebody = { number: string }

/** What the manager tells of itself; screens and the chat read it. */
export const useWhatsapp = defineStore('whatsapp', {
  state: () => ({
    /** The logged-in account. */
    wauser: null as WaUser | null,
    /** Those that the user may see. */
    accounts: [] as WaUser[],
    /** The login under way: by the stored session or by a code. "elsewhere": another window has it. */
    login: '' as '' | 'auto' | 'qr' | 'elsewhere',
    syncing: false,
    /** By number. */
    talks: {} as Record<string, Talk>,
  }),
  getters: {
    talkOf:
      ({ talks }) =>
      (somebody?: Somebody): Talk | undefined =>
        talks[normalizeWaNumber(somebody?.number)],
  },
  actions: {
    /** Takes over an account's newest record, or a new account. */
    keep(account: WaUser) {
      const at = this.accounts.findIndex(({ id }) => id === account.id)
      if (at < 0) this.accounts.push(account)
      else this.accounts[at] = account
    },
    talkWith({ number }: Somebody): Talk {
      const key = normalizeWaNumber(number)
      this.talks[key] ??= { busy: false, doubtful: false, sent: [] }
      return this.talks[key]
    },
  },
})
