import { t, $mMessage, $tmMessage } from '@/foundation'
import { useSubmit } from '@/foundation/kit'
import { flatFolders, folderTree, isBox } from '../folders'
import { fetchNewMail } from '../mail.api'
import type { MailAccount, MailBox } from '../mail.types'
import { useMailboxes } from '../useMailboxes'

/**
 * Fetches new mail from the providers in batches. `begin` is called first; what it returns is called at the end, to
 * show the folder.
 */
export function useSync(begin: () => (box: MailBox) => unknown) {
  const mailboxes = useMailboxes()

  async function syncBox(box: MailBox, told: boolean) {
    for (let any = false; ; any = true) {
      const { data: count = 0 } = await fetchNewMail(box)
      if (!(count > 0)) return any
      if (told) $tmMessage(t('成功同步{}封邮件', count))
    }
  }

  /** Fetches all folders but the drafts, which are written in the client. */
  const { busy, submit: syncAccount } = useSubmit(async ({ boxs }: MailAccount) => {
    try {
      for (const box of flatFolders(folderTree(boxs))) if (!isBox(box, '草稿箱')) await syncBox(box, false)
    } finally {
      await mailboxes.load()
    }
  })

  const { submit: syncFolder } = useSubmit(async (box: MailBox) => {
    const open = begin()
    if (!(await syncBox(box, true))) return
    await mailboxes.load()
    open(box)
  })

  async function syncCurrent() {
    const { current, accounts } = mailboxes
    if (!accounts.length) return
    if (!current) return $mMessage('请先选择邮箱', 'error')
    if (current.only_send === 1) return $mMessage('此邮箱已经设置为仅用来发信，不可同步', 'error')
    if (current.status === 1) return $mMessage('邮箱登录失败', 'error')
    const open = begin()
    await syncAccount(current)
    const inbox = mailboxes.account(current.id)?.boxs.find(({ level }) => level === 1)
    if (inbox) open(inbox)
  }

  return { busy, syncAccount, syncFolder, syncCurrent }
}
