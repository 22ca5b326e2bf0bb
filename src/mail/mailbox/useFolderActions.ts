import { $mMessage, $tmMessage, t } from '@/foundation'
import { askText, confirmDelete, useSubmit } from '@/foundation/kit'
import { isBox, liesIn, shortName } from '../folders'
import { addBox, deleteAccount, deleteBox, pinAccount, purgeSpam, renameBox, updateBoxes } from '../mail.api'
import type { MailAccount, MailBox } from '../mail.types'
import { useMailboxes } from '../useMailboxes'

/** Asks for a folder's name. It can't contain "/", which separates a folder from the one that it lies in. */
async function askName(question: string, value?: string) {
  const fault = (name: string) => name.includes('/') && t('文件夹名称不能含有“/”')
  return (await askText(question, { value, fault }))?.trim()
}

/** What can be done with a mailbox and its folders, beside reading them. `emptied`: their mails are gone. */
export function useFolderActions(emptied: (accountId: number, folder?: MailBox) => void) {
  const mailboxes = useMailboxes()
  const question = '删除后不可恢复，确定删除？'

  async function readBoxes(accountId: number) {
    const { data } = await updateBoxes(accountId)
    const account = mailboxes.account(accountId)
    if (data && account) account.boxs = data
    return Boolean(data)
  }

  const { submit: updateFolders } = useSubmit(async ({ id }: MailAccount) => {
    if (await readBoxes(id)) $mMessage('成功更新文件夹信息')
  })

  const { submit: removeAccount } = useSubmit(async ({ id }: MailAccount) => {
    if (!(await confirmDelete(t(question))) || !(await deleteAccount(id)).ok) return
    mailboxes.accounts = mailboxes.accounts.filter((account) => account.id !== id)
    if (mailboxes.currentId === id) mailboxes.currentId = 0
    emptied(id)
    $mMessage('成功删除邮箱')
  })

  const { submit: pin } = useSubmit(async ({ id }: MailAccount) => {
    if (!(await pinAccount(id)).ok) return
    // The accounts may have been read anew meanwhile, and this one may be gone.
    const pinned = mailboxes.accounts.filter((account) => account.id === id)
    mailboxes.accounts = [...pinned, ...mailboxes.accounts.filter((account) => account.id !== id)]
    $mMessage('置顶成功')
  })

  const { submit: purge } = useSubmit(async ({ id, boxs }: MailAccount) => {
    const { data } = await purgeSpam(id)
    if (!data) return
    $tmMessage(t('成功清除{}封垃圾邮件', data.count))
    const spam = boxs.find((box) => isBox(box, '垃圾邮件'))
    if (spam) emptied(id, spam)
    await mailboxes.load()
  })

  /** `parent`: the folder in which the new one shall lie. */
  const { submit: add } = useSubmit(async (accountId: number, parent?: MailBox) => {
    const name = await askName(t('请输入文件夹名称'))
    if (!name) return
    const { data } = await addBox(accountId, parent ? `${parent.en}/${name}` : name)
    if (!data) return
    mailboxes.account(accountId)?.boxs.push(data)
    $mMessage('成功添加一个文件夹')
  })

  /** Renames a folder, then reads all: the paths of its sub-folders have changed, too. */
  const { submit: rename } = useSubmit(async (box: MailBox) => {
    const typed = await askName(t('请输入名称'), shortName(box))
    const name = box.cn.slice(0, box.cn.lastIndexOf('/') + 1) + typed
    if (!typed || name === box.cn || !(await renameBox(box, name)).ok) return
    box.cn = name
    $mMessage('修改成功')
    await readBoxes(box.account_id)
  })

  const { submit: remove } = useSubmit(async (box: MailBox) => {
    if (!(await confirmDelete(t(question))) || !(await deleteBox(box)).ok) return
    const account = mailboxes.account(box.account_id)
    if (account) account.boxs = account.boxs.filter(({ en }) => !liesIn(en, box))
    emptied(box.account_id, box)
  })

  return { updateFolders, removeAccount, pin, purge, add, rename, remove }
}
