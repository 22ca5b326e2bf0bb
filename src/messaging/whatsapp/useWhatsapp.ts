import { defineStore } from 'pinia'
import type { WaUser } from './whatsapp.types'

/** What the manager tells of itself; screens and the chat read it. */
export const useWhatsapp = defineStore('whatsapp', {
  state: () => ({
    /** The logged-in account. */
    wauser: null as WaUser | null,
    /** Those that the user may see. */
    accounts: [] as WaUser[],
    /** The login under way: by the stored session or by a code. */
    login: '' as '' | 'auto' | 'qr',
    syncing: false,
  }),
  actions: {
    /** Takes over an account's newest record, or a new account. */
    keep(account: WaUser) {
      const at = this.accounts.findIndex(({ id }) => id === account.id)
      if (at < 0) this.accounts.push(account)
      else this.accounts[at] = account
    },
  },
})
