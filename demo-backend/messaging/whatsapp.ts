import dayjs from 'dayjs'
import type { MessageQuery, NewMessage, StoredMessage } from '../../src/messaging/whatsapp/whatsapp.types'
import { normalizeWaNumber } from '../../src/messaging/whatsapp/numbers'
import { actions, data, done, refuse, type Call } from '../actions'
import { maySee } from '../customers/access'
import { companies, contacts, leads } from '../customers/records'
import { holds } from '../lists'
import { isActiveUser, staffOf, userName } from '../people'
import { companyLevels, type User } from '../seed/organisation'
import { now } from '../time'
import { accounts, messagesOf, partners, waMessages, type Account, type Message } from './records'

const seenAccounts = (user: User) => {
  const staff = staffOf(user)
  return accounts.filter(({ userid }) => staff.has(userid))
}

/** The number of somebody who has left goes to whoever logs in with it next: all who see it may. */
const isFree = ({ userid }: Account) => !isActiveUser(userid)

const shownAccount =
  ({ user }: Pick<Call, 'user'>) =>
  (account: Account) => ({
    ...account,
    userid: isFree(account) ? user.id : account.userid,
    userName: userName(account.userid),
  })

function visibleAccount({ user }: Call, id: unknown) {
  const account = accounts.get(id) ?? refuse('账号不存在')
  return staffOf(user).has(account.userid) ? account : refuse('您没有权限执行此操作')
}

/** Only the user of an account writes into its chats. */
function ownAccount({ user }: Call, account?: Account) {
  if (!account) refuse('账号不存在')
  if (account.userid === user.id) return account
  if (!isFree(account) || !staffOf(user).has(account.userid)) refuse('他人已绑定此whatsapp账号')
  return accounts.save({ id: account.id, userid: user.id })
}

function seenPartner(call: Call, id: unknown) {
  const partner = partners.get(id) ?? refuse('记录不存在或已被删除')
  visibleAccount(call, partner.waid)
  return partner
}

/** The customers' contacts with a number, as far as the caller may see them; those of the public pool are nobody's. */
function customerContacts({ user }: Call) {
  const staff = staffOf(user)
  return contacts.rows.flatMap(({ id, whatsapp, name = '', company_id }) => {
    const company = whatsapp && companies.get(company_id)
    if (!company || company.isOpen || !maySee(user, company, staff)) return []
    const { user_id, shareids = '', levelid } = company
    const levelName = companyLevels.get(levelid)?.name ?? ''
    return [{ id, whatsapp, name, companyName: company.name, companyid: company.id, user_id, shareids, levelName }]
  })
}

function leadContacts({ user }: Call) {
  const staff = staffOf(user)
  return leads
    .filter(({ whatsapp, user_id }) => !!whatsapp && staff.has(user_id))
    .map(({ id, company_name = '', whatsapp = '', contact_person = '', user_id }) => ({
      id,
      company_name,
      whatsapp,
      contact_person,
      user_id,
    }))
}

/** Whose chats are kept. Who has chosen only customers' keeps private ones to himself, also those stored before. */
function keeps(call: Call): (number: string) => boolean {
  if (Number(call.user.settings.wasync) !== 1) return () => true
  const known = [...customerContacts(call), ...leadContacts(call)].map(({ whatsapp }) => normalizeWaNumber(whatsapp))
  const numbers = new Set(known)
  return (number) => numbers.has(number)
}

function withQuoted(message: Message): StoredMessage {
  const { quotedMsgid } = JSON.parse(message.rawData || '{}') as { quotedMsgid?: string }
  const quoted = quotedMsgid && waMessages.by('messageid', quotedMsgid)[0]
  return { ...message, quotedMsg: quoted || null }
}

function findMessages({ contactid, newid, oldid, keyword, startDate, endDate, hasfile }: MessageQuery) {
  const all = messagesOf(Number(contactid))
  const placeOf = (id?: string) => all.findIndex((one) => one.id === Number(id))
  const end = oldid ? placeOf(oldid) + 1 : all.length
  const day = ({ timestamp }: Message) => dayjs.unix(timestamp).format('YYYY-MM-DD')
  return all.slice(newid ? placeOf(newid) + 1 : 0, end).filter((message) => {
    if (!holds(keyword, message.body)) return false
    if (Number(hasfile) && !message.fileurl) return false
    return (!startDate || day(message) >= startDate) && (!endDate || day(message) <= endDate)
  })
}

const messageFields =
  'type, timestamp, fromMe, body, hasQuotedMsg, messageid, rawData, filename, fileurl, filesize, mimetype'.split(', ')

actions({
  'wa/beforeInit': (call) =>
    data({ userset: call.user.settings, wauserlist: seenAccounts(call.user).map(shownAccount(call)) }),

  'wa/getWaContactlist'(call) {
    const account = visibleAccount(call, call.id)
    const cl1 = [...partners.by('waid', account.id)].sort((one, other) => other.laststamp - one.laststamp)
    return data({ cl1, cl2: customerContacts(call), cl3: leadContacts(call) })
  },

  'wa/addwauser'(call) {
    const { args, user } = call
    const meid = normalizeWaNumber(args.meid)
    if (!meid) refuse('参数错误')
    const known = accounts.by('meid', meid)[0]
    if (known && known.userid !== user.id && !isFree(known)) refuse('他人已绑定此whatsapp账号')
    const fresh = { meid, name: String(args.name ?? ''), headimg: '', createTime: now() }
    return data(shownAccount(call)(accounts.save({ ...(known ?? fresh), status: 0, userid: user.id })))
  },

  'wa/updateAccountStatus'(call) {
    accounts.save({ id: visibleAccount(call, call.id).id, status: Number(call.args.status) ? 1 : 0 })
    return done()
  },

  /** The partner with this number among the accounts that the caller sees. */
  'wa/getWacontant'({ args, user }) {
    const ids = new Set(seenAccounts(user).map(({ id }) => id))
    const found = partners.by('number', normalizeWaNumber(args.number)).filter(({ waid }) => ids.has(waid))
    return data(found.find(({ waid }) => accounts.get(waid)?.userid === user.id) ?? found[0])
  },

  'wa/comparisonWaContact2'(call) {
    const account = ownAccount(call, accounts.by('meid', normalizeWaNumber(call.args.number))[0])
    const kept = keeps(call)
    return data(partners.by('waid', account.id).filter(({ number }) => kept(number)))
  },

  'wa/addWaContact'(call) {
    const { args } = call
    const { id: waid } = ownAccount(call, accounts.get(args.waid))
    const number = normalizeWaNumber(args.number)
    if (!number) refuse('参数错误')
    if (!keeps(call)(number)) return data(null)
    const known = partners.by('waid', waid).find((one) => one.number === number)
    if (known) return data(known)
    const laststamp = Number(args.laststamp) || 0
    return data(partners.add({ waid, number, name: String(args.name ?? ''), isDel: false, laststamp, headimg: '' }))
  },

  'wa/getmsglist'(call) {
    const query = call.args as MessageQuery
    seenPartner(call, query.contactid)
    const found = findMessages(query)
    const size = Number(query.size) || 50
    const start = (Math.max(Number(query.index) || 1, 1) - 1) * size
    return data(found.slice(start, start + size).map(withQuoted))
  },

  'wa/addwamessage'(call) {
    const { args } = call
    const partner = seenPartner(call, args.contactid)
    ownAccount(call, accounts.get(partner.waid))
    if (!args.messageid) refuse('参数错误')
    if (!keeps(call)(partner.number)) return data(null)
    const known = waMessages.by('messageid', String(args.messageid)).find((one) => one.contactid === partner.id)
    if (known) return data(withQuoted(known))
    const fields = Object.fromEntries(messageFields.map((name) => [name, args[name] ?? '']))
    const message = waMessages.add({ ...(fields as unknown as NewMessage), contactid: partner.id })
    if (message.timestamp > partner.laststamp) partners.save({ id: partner.id, laststamp: message.timestamp })
    return data(withQuoted(message))
  },

  /** How much each account has written and received. */
  'wa/getMessageCount'({ args, user }) {
    const range = { startDate: args.startDate, endDate: args.endDate, size: 0 }
    return data(
      seenAccounts(user).map((account) => {
        const own = partners.by('waid', account.id)
        const found = own.flatMap(({ id }) => findMessages({ ...range, contactid: id }))
        const [sent, received] = [1, 0].map((fromMe) => found.filter((one) => one.fromMe === fromMe))
        const people = (some: Message[]) => new Set(some.map(({ contactid }) => contactid)).size
        return {
          userName: userName(account.userid),
          number: account.meid,
          cac: own.length,
          smc: sent.length,
          scc: people(sent),
          rmc: received.length,
          rcc: people(received),
        }
      }),
    )
  },
})
