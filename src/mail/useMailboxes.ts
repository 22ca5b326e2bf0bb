import { defineStore } from 'pinia'
import { session } from '@/foundation'
import { isBox } from './folders'
import { getAccountList, getLabels } from './mail.api'
import type { EmailLabel, MailAccount, MailBox, MailTitle, SearchHits } from './mail.types'
import { hasFlag } from './titles/flags'

/** Numbers of the last request and of the last one answered: older answers that come late are dropped. */
let [asked, answered] = [0, 0]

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
      const request = ++asked
      const { data } = await getAccountList()
      if (!data || request < answered) return
      answered = request
      this.accounts = [...data.me, ...(data.other ?? [])]
      for (const box of this.accounts.flatMap(({ boxs }) => boxs)) box.unseen ??= 0
      if (!this.current) this.currentId = 0
    },
    async loadLabels() {
      this.labels = (await getLabels()).data ?? this.labels
    },
    /** Changes a folder's number of unread mails, until it is read again. */
    countUnseen({ account_id, box_en }: Pick<MailTitle, 'account_id' | 'box_en'>, change: number) {
      const box = this.box(account_id, box_en)
      if (box) box.unseen = Math.max(0, box.unseen + change)
    },
    /** Mails have left their folder, perhaps for another one: unread numbers and hits follow. */
    countLeft(titles: MailTitle[], to?: string) {
      for (const title of titles) {
        if (!hasFlag(title, 'Seen')) {
          this.countUnseen(title, -1)
          const target = this.account(title.account_id)?.boxs.find(({ cn }) => cn === to)
          if (target && !isBox(target, '已删除', '垃圾邮件')) target.unseen++
        }
        const hits = this.hits[title.account_id]?.[title.box_en]
        if (!hits?.idlist.includes(title.id)) continue
        hits.idlist = hits.idlist.filter((id) => id !== title.id)
        hits.count--
      }
    },
    /** The hits of the last search in a folder; undefined if its mailbox isn't being searched. */
    hitsIn({ account_id, en }: MailBox): SearchHits | undefined {
      const found = this.hits[account_id]
      return found && (found[en] ?? { count: 0, idlist: [] })
    },
  },
})
