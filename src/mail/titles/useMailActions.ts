/*
 * Carries out what a user does with listed mails: the service is asked first, and titles and
 * folder counts change only after it has agreed. Actions on several mails run through `each`,
 * which keeps a mail out of a second one while the first is running. Mails that were moved,
 * archived or deleted end in `left`, which corrects the counts and then tells the caller.
 */
import { t } from '@/foundation'
import { confirmDelete, toastOnError, useSubmit } from '@/foundation/kit'
import { openedMail } from '../address'
import { openCompose } from '../index'
import {
  archiveMails,
  deleteMails,
  flagMails,
  getMail,
  labelMails,
  moveMails,
  unlabelMail,
  type FlagChange,
} from '../mail.api'
import type { EmailLabel, MailDetail, MailTitle, TitleLabel } from '../mail.types'
import { useMailboxes } from '../useMailboxes'
import { setFlag, type Flag } from './flags'

const flagChanges: Record<FlagChange, [flag: Flag, add: boolean]> = {
  seen: ['Seen', true],
  unseen: ['Seen', false],
  addstar: ['star', true],
  removestar: ['star', false],
}

/**
 * The account is read from the first mail, so the list must not be empty and its mails must share
 * one account.
 */
const about = (titles: MailTitle[]) => ({ account_id: titles[0].account_id, ids: titles.map(({ id }) => id) })

/** The actions on listed mails. `dropped` is called with mails that were moved or deleted. */
export function useMailActions(dropped: (ids: number[]) => void) {
  const mailboxes = useMailboxes()

  /** Sets a flag. The folder's number of unread mails changes only if "Seen" really did. */
  function mark(title: MailTitle, flag: Flag, add: boolean) {
    if (setFlag(title, flag, add) && flag === 'Seen') mailboxes.countUnseen(title, add ? -1 : 1)
  }

  function left(titles: MailTitle[], to?: string) {
    mailboxes.countLeft(titles, to)
    dropped(titles.map(({ id }) => id))
  }

  // Shared by all actions built with `each`, so a mail that is being moved can't be deleted at the
  // same time.
  const atWork = new Set<number>()
  /** Leaves out mails for which a request is still running. */
  const each =
    <Args extends unknown[]>(work: (titles: MailTitle[], ...args: Args) => Promise<unknown>) =>
    async (titles: MailTitle[], ...args: Args) => {
      const free = titles.filter(({ id }) => !atWork.has(id))
      // Also keeps an empty list from `about`, which reads the first mail.
      if (!free.length) return
      for (const { id } of free) atWork.add(id)
      // Releases the mails after a failure, too, or they would ignore later actions. Only `free`
      // is released, as the others belong to another request.
      await toastOnError(work(free, ...args)).finally(() => free.forEach(({ id }) => atWork.delete(id)))
    }

  const flag = each(async (titles: MailTitle[], op: FlagChange) => {
    if ((await flagMails(about(titles), op)).ok) for (const title of titles) mark(title, ...flagChanges[op])
  })

  const move = each(async (titles: MailTitle[], to: string) => {
    if ((await moveMails(about(titles), to)).ok) left(titles, to)
  })

  const destroy = each(async (titles: MailTitle[]) => {
    const question = t('将要连同邮件服务商的邮件一并删除，删除后不可恢复，确定删除？')
    // Asked inside `each`, so the mails stay reserved while the question is open.
    if ((await confirmDelete(question)) && (await deleteMails(about(titles))).ok) left(titles)
  })

  const archive = each(async (titles: MailTitle[]) => {
    const { ok, data } = await archiveMails(about(titles))
    if (!ok) return
    // A new folder comes with its numbers.
    if (data?.box) mailboxes.account(titles[0].account_id)?.boxs.push(data.box)
    // Naming the target as well would count the mails twice in a new folder.
    left(titles, data?.box ? undefined : '已归档')
  })

  const label = each(async (titles: MailTitle[], { id }: EmailLabel) => {
    const { data } = await labelMails(about(titles).ids, id)
    // The answer covers all the mails; one without a row in it gets an empty list.
    if (data) for (const title of titles) title.labels = data.filter(({ title_id }) => title_id === title.id)
  })

  async function unlabel(title: MailTitle, { id }: TitleLabel) {
    if ((await toastOnError(unlabelMail(id)))?.ok) title.labels = title.labels.filter((label) => label.id !== id)
  }

  /** Without its content a mail can still be answered, only not quoted. */
  const { submit: answer } = useSubmit(async (title: MailTitle, cmd: 'replyFromDetail' | 'replyAll') => {
    const { data } = await getMail(title.id)
    // If the content fails to come, the mail stays unread.
    if (data) mark(title, 'Seen', true)
    const detail: MailDetail = data ?? { ...title, title_id: title.id, html: '', attachments: [] }
    openCompose({ cmd, detail: openedMail(detail) })
  })

  return { mark, flag, move, destroy, archive, label, unlabel, answer }
}

export type MailActions = ReturnType<typeof useMailActions>
