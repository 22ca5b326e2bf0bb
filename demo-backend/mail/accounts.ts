/*
 * Answers the requests that list, add, change and delete mailboxes and their folders. A mailbox
 * owns folders through `account_id`, and a folder holds titles through `box_id`, so deletions
 * remove the titles along with their folders. Requests that name an existing mailbox get it
 * through `visibleAccount`, and changes to an existing folder also go through `ownBox`. Stored
 * records are turned into client rows by `boxRow` and `accountRow`, which leave out the fields
 * that only the service needs.
 */
import { isEmail } from '../../src/foundation/util/texts'
import type { MailAccount, MailBox } from '../../src/mail/mail.types'
import { actions, data, done, mailActions, rawBody, refuse, type Call } from '../actions'
import { isAdmin, userName } from '../people'
import { demoPassword } from '../seed/organisation'
import { trimmed } from '../texts'
import { receiveWaiting } from './delivery'
import {
  accounts,
  boxes,
  countsUnread,
  isUnread,
  standardBoxes,
  titles,
  visibleAccount,
  type StoredAccount,
  type StoredBox,
} from './records'

/**
 * Both numbers are counted from the titles at each call, so nothing has to be updated when mails
 * come or go. A folder for which `countsUnread` is false shows 0 unseen, whatever it holds.
 */
export function boxRow({ waiting: _, ...box }: StoredBox): MailBox {
  const held = titles.by('box_id', box.id)
  return { ...box, count: held.length, unseen: countsUnread(box) ? held.filter(isUnread).length : 0 }
}

/** A mailbox as the client gets it, without the password. */
function accountRow({ pwd: _, place: __, ...account }: StoredAccount): MailAccount {
  return { ...account, userName: userName(account.user_id), boxs: boxes.by('account_id', account.id).map(boxRow) }
}

/**
 * The smallest `place` comes first; `set2top` relies on this.
 */
const mailboxesOf = (userId: number) => accounts.by('user_id', userId).toSorted((one, other) => one.place - other.place)

/**
 * `fields` overrides the defaults above it, but not `place`, which comes after it.
 */
export function addAccount(fields: Partial<StoredAccount> & Pick<StoredAccount, 'account' | 'user_id'>) {
  const account = accounts.add({
    org_id: 1,
    name: '',
    pwd: demoPassword,
    status: 0,
    imap_host: '127.0.0.1',
    imap_port: 993,
    smtp_host: '127.0.0.1',
    smtp_port: 465,
    smtp_starttls: 0,
    imap_ssl: 1,
    smtp_ssl: 1,
    only_send: 0,
    ...fields,
    place: accounts.next,
  })
  // Only the first five standard folders are created. `ownBox` recognises them by `en`, so it must
  // hold the standard name.
  for (const cn of standardBoxes.slice(0, 5)) boxes.add({ account_id: account.id, cn, en: cn, level: 1 })
  return account
}

/**
 * The folder must lie in the mailbox that the same request names: a missing folder and one of
 * another mailbox get the same refusal.
 */
function ownBox(call: Call): StoredBox {
  const { id } = visibleAccount(call, call.args.account_id)
  const box = boxes.get(call.args.box_id)
  if (box?.account_id !== id) refuse('文件夹不存在或已被删除')
  if (standardBoxes.includes(box.en)) refuse('系统文件夹不能修改或删除')
  return box
}

/**
 * Gives the folder itself too. The slash keeps out namesakes: for "A", "A/B" matches but "AB"
 * doesn't.
 */
const withSubfolders = ({ account_id, en }: StoredBox) =>
  boxes.filter((box) => box.account_id === account_id && (box.en === en || box.en.startsWith(en + '/')))

/**
 * Names are full paths and unique within a mailbox. One that ends with a slash would have an empty
 * last part.
 */
function freeName(accountId: number, name: string) {
  if (!name || name.endsWith('/')) refuse('请输入文件夹名称')
  if (boxes.by('account_id', accountId).some(({ en }) => en === name)) refuse('文件夹已存在')
  return name
}

actions({
  'email/getAccountList'({ user }) {
    const mine = mailboxesOf(user.id)
    const others = isAdmin(user) ? accounts.filter(({ user_id }) => user_id !== user.id) : []
    return data({ me: mine.map(accountRow), other: others.map(accountRow) })
  },

  'email/delAccount'(call) {
    call.need('administer')
    const { id } = visibleAccount(call, call.args.account_id)
    titles.remove(titles.by('account_id', id).map((title) => title.id))
    boxes.remove(boxes.by('account_id', id).map((box) => box.id))
    accounts.remove(id)
    return done()
  },

  'email/set2top'(call) {
    const { id, user_id } = visibleAccount(call, call.id)
    // Only this mailbox changes: with places 3, 5 and 8, it gets 2. The places are those of the
    // mailbox's owner, who needn't be the caller.
    accounts.save({ id, place: Math.min(...accounts.by('user_id', user_id).map(({ place }) => place)) - 1 })
    return done()
  },
})

const settings = ['pwd', 'name', 'imap_host', 'imap_port', 'smtp_host', 'smtp_port'] as const
const switches = ['smtp_starttls', 'imap_ssl', 'smtp_ssl', 'only_send'] as const

/** The settings that a form may change; ports may come as texts. */
function settingsOf(form: Partial<MailAccount>): Partial<StoredAccount> {
  // Every key is set even if the form lacks it: a missing text becomes empty and a missing switch
  // 0. Callers must therefore put values to be kept after this result.
  const texts = settings.map((key) => [key, /port/.test(key) ? Number(form[key]) : String(form[key] ?? '')])
  return Object.fromEntries([...texts, ...switches.map((key) => [key, form[key] ? 1 : 0])])
}

mailActions({
  /** The user's mailboxes, without their folders. */
  login: ({ user }) => data(mailboxesOf(user.id).map((account) => ({ ...accountRow(account), boxs: [] }))),

  auth_login({ args, user }) {
    const form: Partial<MailAccount> = JSON.parse(args.data)
    const account = trimmed(form.account)
    // Only an administrator can add a mailbox for somebody else; for others, `user_id` in the form
    // is ignored.
    const owner = isAdmin(user) && form.user_id ? Number(form.user_id) : user.id
    // The first fault counts. An address may exist once among the mailboxes of all users, in
    // whatever letter case.
    const fault = !isEmail(account)
      ? '邮箱格式不正确'
      : accounts.find((mailbox) => mailbox.account.toLowerCase() === account.toLowerCase())
        ? '此邮箱已添加'
        : form.pwd !== demoPassword && '登录失败，请检查授权码或密码'
    // The status is 3 for success too: the outcome shows in `errmsg` and `data`.
    if (fault) return rawBody({ status: 3, errmsg: fault, data: null })
    const added = addAccount({ ...settingsOf(form), account, user_id: owner })
    // Gives the first folder mails to fetch: `receiveWaiting` takes at most five at a time, so 12
    // arrive as 5, 5 and 2.
    boxes.save({ id: boxes.by('account_id', added.id)[0].id, waiting: 12 })
    return rawBody({ status: 3, errmsg: 'login imap server success', data: accountRow(added) })
  },

  edit_setting_pwd(call) {
    const form: Partial<MailAccount> = JSON.parse(call.args.data)
    const { id, pwd } = visibleAccount(call, form.id)
    // An empty password means that the stored one stays.
    if (form.pwd && form.pwd !== demoPassword) return data({ code: 1, errmsg: '登录失败，请检查授权码或密码' })
    const user_id = isAdmin(call.user) && form.user_id ? { user_id: Number(form.user_id) } : {}
    // `pwd` has to follow `settingsOf`, which would store an empty text for it. A newly typed
    // password also resets the status to 0.
    accounts.save({
      id,
      ...settingsOf(form),
      ...user_id,
      pwd: form.pwd || pwd,
      status: form.pwd ? 0 : accounts.get(id)!.status,
    })
    return data({ code: 2, errmsg: '' })
  },

  update_boxlist: (call) => data(boxes.by('account_id', visibleAccount(call, call.args.account_id).id).map(boxRow)),

  add_box(call) {
    const { id } = visibleAccount(call, call.args.account_id)
    const en = freeName(id, trimmed(call.args.name))
    return data(boxRow(boxes.add({ account_id: id, cn: en, en, level: en.split('/').length })))
  },

  rename_box(call) {
    const box = ownBox(call)
    const name = freeName(box.account_id, trimmed(call.args.name))
    for (const folder of withSubfolders(box)) {
      // Replaces only the leading path: renaming "Old" to "New" turns "Old/2024" into "New/2024".
      // The level is counted anew, as the new name may lie deeper or higher.
      const en = name + folder.en.slice(box.en.length)
      boxes.save({ id: folder.id, en, cn: en, level: en.split('/').length })
    }
    return done()
  },

  del_box(call) {
    for (const { id } of withSubfolders(ownBox(call))) {
      titles.remove(titles.by('box_id', id).map((title) => title.id))
      boxes.remove(id)
    }
    return done()
  },

  // Empties 垃圾邮件 but keeps the folder, and gives the number of titles removed.
  del_all_trash(call) {
    const { id } = visibleAccount(call, call.args.account_id)
    const spam = boxes.by('account_id', id).find(({ cn }) => cn === '垃圾邮件')
    const gone = titles.by('box_id', spam?.id ?? 0).map((title) => title.id)
    titles.remove(gone)
    return data({ count: gone.length })
  },

  back_get_mail_title(call) {
    const account = visibleAccount(call, call.args.account_id)
    // `send` refuses a mailbox with this status as well. A folder name that isn't found gives 0
    // instead of a refusal.
    if (account.status === 1) refuse('邮箱登录失败')
    const box = boxes.by('account_id', account.id).find(({ en }) => en === call.args.box_en)
    return data(box ? receiveWaiting(account, box) : 0)
  },
})
