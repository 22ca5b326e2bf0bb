import { defineStore } from 'pinia'
import { session } from '@/foundation'
import { getAccountList, getLabels } from './mail.api'
import type { EmailLabel, MailAccount, SearchHits } from './mail.types'

/** The user's mailboxes with their folders and unread numbers, and his labels: one state for all mail screens. */
export const useMailboxes = defineStore('mailboxes', {
  state: () => ({
    /** The user's own come first; administrators see those of others after them. */
    accounts: [] as MailAccount[],
    /** The mailbox in which the user works; 0 for none. New mails are sent from it. */
    currentId: 0,
    labels: [] as EmailLabel[],
    /** The last search, by mailbox and by the folder's `en`. While a mailbox has one, its folders show hits. */
    hits: {} as Record<number, Record<string, SearchHits>>,
  }),
  getters: {
    current: (state) => state.accounts.find(({ id }) => id === state.currentId),
    own: (state) => state.accounts.filter(({ user_id }) => user_id === session.user?.id),
    /** Unread mails in the top folders of the user's own mailboxes. */
    unseen(): number {
      const top = this.own.flatMap(({ boxs }) => boxs).filter(({ level }) => level === 1)
      return top.reduce((sum, box) => sum + box.unseen, 0)
    },
  },
  actions: {
    account(id: number) {
      return this.accounts.find((account) => account.id === id)
    },
    box(accountId: number, en: string) {
      return this.account(accountId)?.boxs.find((box) => box.en === en)
    },
    /** Reads accounts, folders and numbers; a search stays. */
    async load() {
      const { data } = await getAccountList()
      if (!data) return
      this.accounts = [...data.me, ...data.other]
      if (!this.current) this.currentId = 0
    },
    async loadLabels() {
      this.labels = (await getLabels()).data ?? this.labels
    },
    /** Until the numbers are read again, they follow what the user does. */
    countUnseen(accountId: number, en: string, change: number) {
      const box = this.box(accountId, en)
      if (box) box.unseen = Math.max(0, box.unseen + change)
    },
  },
})
