/*
 * Registers the `wa/` actions that bind WhatsApp accounts to users, list their chat partners, and
 * store and read messages. Messages belong to a partner by `contactid` and partners to an account
 * by `waid`, so the right to a chat is derived from the user of its account. Reading a chat takes
 * `visiblePartner`, while adding partners or messages takes `ownAccount`, which may hand the
 * account to the caller. Numbers that `syncFilter` turns down are left out of the list of
 * partners, or answered with null and not stored.
 */
import type { MessageQuery, NewMessage, StoredMessage } from '../../src/messaging/whatsapp/whatsapp.types'
import { normalizeWaNumber } from '../../src/messaging/whatsapp/numbers'
import { actions, data, done, refuse, type Call } from '../actions'
import { maySeeCompany } from '../customers/access'
import { numberTest } from '../customers/companyMatch'
import { companies, contacts, leads } from '../customers/records'
import { holds, within } from '../lists'
import { isActiveUser, staffOf, userName } from '../people'
import { companyLevels, type User } from '../seed/organisation'
import { now } from '../time'
import { accounts, messagesOf, partners, waMessages, type Account, type Message } from './records'

const visibleAccounts = (user: User) => {
  const staff = staffOf(user)
  return accounts.filter(({ userid }) => staff.has(userid))
}

/**
 * Whether the account's user has left the company: then any user who sees the account takes it over by logging in with
 * its number.
 */
const isFree = ({ userid }: Account) => !isActiveUser(userid)

/**
 * For an account whose user has left, the reply gives the caller's id but still the former user's
 * name: if user 3 asks about an account of user 7, who has left, `userid` is 3 and `userName` that
 * of user 7. Nothing is saved here.
 */
const accountRow =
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

/** The account, if the caller may write into its chats: it is his own, or becomes it because its user has left. */
function ownAccount({ user }: Call, account?: Account) {
  if (!account) refuse('账号不存在')
  if (account.userid === user.id) return account
  // That the user has left isn't enough: the account must also lie within the caller's staff.
  if (!isFree(account) || !staffOf(user).has(account.userid)) refuse('他人已绑定此whatsapp账号')
  return accounts.save({ id: account.id, userid: user.id })
}

function visiblePartner(call: Call, id: unknown) {
  const partner = partners.get(id) ?? refuse('记录不存在或已被删除')
  visibleAccount(call, partner.waid)
  return partner
}

/** Customers' contacts with a WhatsApp number, as far as the caller may see them, without the public pool. */
function customerContacts({ user }: Call) {
  const staff = staffOf(user)
  return contacts.rows.flatMap(({ id, whatsapp, name = '', company_id }) => {
    const company = whatsapp && companies.get(company_id)
    if (!company || company.isOpen || !maySeeCompany(user, company, staff)) return []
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

/**
 * Tells for a number whether its chat is synchronised. If the user has chosen customers only, other chats are private,
 * also those stored before.
 */
function syncFilter(call: Call): (number: string) => boolean {
  // A setting of 1, '1' or true restricts the chats; a missing one becomes NaN and lets each
  // number pass.
  if (Number(call.user.settings.wasync) !== 1) return () => true
  // The tests are built once for each call and reused for each number. Without customers or leads
  // the list is empty, and `some` then turns down each number.
  const tests = [...customerContacts(call), ...leadContacts(call)].map(({ whatsapp }) => numberTest(whatsapp))
  return (number) => tests.some((isSame) => isSame(number))
}

function withQuoted(message: Message): StoredMessage {
  // An empty `rawData` counts as an empty object. The quoted message is attached as stored,
  // without a quotation of its own, and is null if none is found.
  const { quotedMsgid } = JSON.parse(message.rawData || '{}') as { quotedMsgid?: string }
  const quoted = quotedMsgid && waMessages.by('messageid', quotedMsgid)[0]
  return { ...message, quotedMsg: quoted || null }
}

function findMessages({ contactid, newid, oldid, keyword, startDate, endDate, hasfile }: MessageQuery) {
  const messages = messagesOf(Number(contactid))
  const placeOf = (id?: string) => messages.findIndex((message) => message.id === Number(id))
  // `messages` runs from newest to oldest, so `newid` is left out and `oldid` is still included:
  // for ids 9, 8, 7, 6, 5 with `newid` 8 and `oldid` 6, the slice from 2 to 4 gives 7 and 6. An
  // unknown `newid` gives place -1 and so starts at the newest, while an unknown `oldid` ends at 0
  // and gives nothing.
  const end = oldid ? placeOf(oldid) + 1 : messages.length
  return messages.slice(newid ? placeOf(newid) + 1 : 0, end).filter((message) => {
    if (!holds(keyword, message.body)) return false
    if (Number(hasfile) && !message.fileurl) return false
    return within(startDate, endDate, message.timestamp)
  })
}

const messageFields =
  'type, timestamp, fromMe, body, hasQuotedMsg, messageid, rawData, filename, fileurl, filesize, mimetype'.split(', ')

actions({
  'wa/beforeInit': (call) =>
    data({ userset: call.user.settings, wauserlist: visibleAccounts(call.user).map(accountRow(call)) }),

  'wa/getWaContactlist'(call) {
    const account = visibleAccount(call, call.id)
    const cl1 = [...partners.by('waid', account.id)].sort((one, other) => other.laststamp - one.laststamp)
    return data({ cl1, cl2: customerContacts(call), cl3: leadContacts(call) })
  },

  'wa/addwauser'(call) {
    const { args, user } = call
    const meid = normalizeWaNumber(args.meid)
    if (!meid) refuse('参数错误')
    const account = accounts.by('meid', meid)[0]
    if (account && account.userid !== user.id && !isFree(account)) refuse('他人已绑定此whatsapp账号')
    const newAccount = { meid, name: String(args.name ?? ''), headimg: '', createTime: now() }
    // Logging in again keeps the id of a known account, and with it the partners that refer to it
    // by `waid`. Status and user come last, so they replace the stored ones.
    return data(accountRow(call)(accounts.save({ ...(account ?? newAccount), status: 0, userid: user.id })))
  },

  'wa/updateAccountStatus'(call) {
    accounts.save({ id: visibleAccount(call, call.id).id, status: Number(call.args.status) ? 1 : 0 })
    return done()
  },

  /** The chat partner with this number in an account that the caller sees, preferably his own. */
  'wa/getWacontant'({ args, user }) {
    const ids = new Set(visibleAccounts(user).map(({ id }) => id))
    const found = partners.by('number', normalizeWaNumber(args.number)).filter(({ waid }) => ids.has(waid))
    return data(found.find(({ waid }) => accounts.get(waid)?.userid === user.id) ?? found[0])
  },

  'wa/comparisonWaContact2'(call) {
    const account = ownAccount(call, accounts.by('meid', normalizeWaNumber(call.args.number))[0])
    const isSynchronised = syncFilter(call)
    return data(partners.by('waid', account.id).filter(({ number }) => isSynchronised(number)))
  },

  'wa/addWaContact'(call) {
    const { args } = call
    const { id: waid } = ownAccount(call, accounts.get(args.waid))
    const number = normalizeWaNumber(args.number)
    if (!number) refuse('参数错误')
    if (!syncFilter(call)(number)) return data(null)
    // A repeated call returns the stored partner unchanged, even with another name or `laststamp`,
    // and adds no second one with the same number.
    const partner = partners.by('waid', waid).find((other) => other.number === number)
    if (partner) return data(partner)
    const laststamp = Number(args.laststamp) || 0
    return data(partners.add({ waid, number, name: String(args.name ?? ''), isDel: false, laststamp, headimg: '' }))
  },

  'wa/getmsglist'(call) {
    const query = call.args as MessageQuery
    visiblePartner(call, query.contactid)
    const found = findMessages(query)
    const size = Number(query.size) || 50
    // `index` counts pages from 1, and anything lower or unreadable means the first: `index` 3
    // with `size` 20 starts at 40. A `size` of 0 becomes 50.
    const start = (Math.max(Number(query.index) || 1, 1) - 1) * size
    return data(found.slice(start, start + size).map(withQuoted))
  },

  'wa/addwamessage'(call) {
    const { args } = call
    const partner = visiblePartner(call, args.contactid)
    ownAccount(call, accounts.get(partner.waid))
    if (!args.messageid) refuse('参数错误')
    if (!syncFilter(call)(partner.number)) return data(null)
    // A `messageid` is compared only within this partner's chat, so sending the same message twice
    // returns the first copy.
    const previous = waMessages
      .by('messageid', String(args.messageid))
      .find((message) => message.contactid === partner.id)
    if (previous) return data(withQuoted(previous))
    // Only the named fields are taken from the request, missing ones as empty texts; `contactid`
    // comes from the checked partner.
    const fields = Object.fromEntries(messageFields.map((name) => [name, args[name] ?? '']))
    const message = waMessages.add({ ...(fields as unknown as NewMessage), contactid: partner.id })
    // `laststamp` only grows here, so storing older messages afterwards doesn't move the chat in
    // lists sorted by it.
    if (message.timestamp > partner.laststamp) partners.save({ id: partner.id, laststamp: message.timestamp })
    return data(withQuoted(message))
  },

  /** The numbers of messages and partners of each account in a period. */
  'wa/getMessageCount'({ args, user }) {
    const range = { startDate: args.startDate, endDate: args.endDate, size: 0 }
    return data(
      visibleAccounts(user).map((account) => {
        const accountPartners = partners.by('waid', account.id)
        const found = accountPartners.flatMap(({ id }) => findMessages({ ...range, contactid: id }))
        const [sent, received] = [1, 0].map((fromMe) => found.filter((message) => message.fromMe === fromMe))
        // Counts distinct partners: five messages sent to two partners give `smc` 5 and `scc` 2.
        // `cac` counts the partners regardless of the period.
        const people = (some: Message[]) => new Set(some.map(({ contactid }) => contactid)).size
        return {
          userName: userName(account.userid),
          number: account.meid,
          cac: accountPartners.length,
          smc: sent.length,
          scc: people(sent),
          rmc: received.length,
          rcc: people(received),
        }
      }),
    )
  },
})
