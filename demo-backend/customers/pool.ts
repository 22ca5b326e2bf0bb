import { splitIds } from '../../src/customers/ids'
import { actions, data, done, refuse, type Call } from '../actions'
import { offers } from '../flow/records'
import { poolAbove, userName } from '../people'
import { notify } from '../messages'
import { idList } from '../records'
import { users, type User } from '../seed/organisation'
import { textIn } from '../texts'
import { now } from '../time'
import { contactsShown, mayChange, ownCompany, seenCompany } from './access'
import { shownTo } from './list'
import { companies, companyLogs, contacts, contactsOf, summaries, type StoredCompany } from './records'

/** The kinds of the log that the service itself writes. */
export const logTypes = {
  departmentDeleted: 1,
  poolClosed: 9,
  added: 2,
  transferred: 3,
  shared: 4,
  claimed: 5,
  pooled: 6,
  imported: 8,
}

export function log({ user }: Call, companyid: number, kind: keyof typeof logTypes, content = '') {
  companyLogs.add({ companyid, type2: logTypes[kind], content, user_id: user.id, gmt_create: now() })
}

/** The named customers; refuses before anything changes when one of them isn't the caller's. */
export function ownCompanies(call: Call, ids: unknown): StoredCompany[] {
  const list = idList(ids).map((id) => ownCompany(call, id))
  return list.length ? list : refuse('请先选择客户')
}

/** Those of the named customers that are the caller's, and how many aren't; refuses when none is. */
function ownAmong(call: Call, ids: unknown): [StoredCompany[], others: number] {
  const list = idList(ids).flatMap((id) => companies.get(id) ?? [])
  const own = list.filter((company) => mayChange(call.user, company))
  return [own.length ? own : ownCompanies(call, ids), list.length - own.length]
}

function receiverOf({ args }: Call) {
  const receiver = users.get(args.receiveuserid)
  return receiver?.state === 1 && receiver.roles.includes(2) ? receiver : refuse('请先选择接收人')
}

const without = (ids: string | undefined, id: number) =>
  splitIds(ids)
    .filter((one) => one !== String(id))
    .join(',')

/** How many more customers somebody may hold. */
export function roomOf({ id, maxCompany }: User) {
  return Number(maxCompany) ? Number(maxCompany) - companies.filter(({ user_id }) => user_id === id).length : Infinity
}
export function needRoom(user: User, count = 1) {
  if (roomOf(user) < count) refuse('{}最多可拥有{}个客户', user.cname, user.maxCompany)
}

function claim(call: Call, id: number) {
  const company = companies.get(id) ?? refuse('客户不存在或已被删除')
  if (!company.isOpen) refuse('客户已被领取')
  needRoom(call.user)
  companies.save({ id, isOpen: 0, user_id: call.user.id, formerUser: 0 })
  log(call, id, 'claimed', userName(company.formerUser))
}

/** Deals outlive a customer's owner, never the customer. */
function deleteCompanies(list: StoredCompany[]) {
  const dealing = list.find(({ id }) => offers.by('company_id', id).length)
  if (dealing) refuse('客户{}有报价或订单，不能删除', dealing.name)
  for (const { id } of list) {
    contacts.remove(contactsOf(id).map((contact) => contact.id))
    summaries.remove(summaries.filter(({ companyid }) => companyid === id).map((summary) => summary.id))
  }
  companies.remove(list.map(({ id }) => id))
}

actions({
  'company/transferCompanys'(call) {
    const receiver = receiverOf(call)
    const [list, others] = ownAmong(call, call.args.companyids)
    needRoom(receiver, list.filter(({ user_id }) => user_id !== receiver.id).length)
    for (const { id, name, user_id, shareids } of list) {
      if (user_id === receiver.id) continue
      companies.save({ id, user_id: receiver.id, isOpen: 0, formerUser: 0, shareids: without(shareids, receiver.id) })
      log(call, id, 'transferred', `${userName(user_id)} → ${receiver.cname}`)
      const [text, values] = ['{}将客户{}转移给您', [call.user.cname, name]]
      notify(receiver.id, { text, values, keyword: name, sourceType: 1, sourceid: id })
    }
    if (others) return data(textIn(call.language, '成功转移{}个客户，{}个客户无权转移', list.length, others))
    return data(textIn(call.language, '已将{}个客户转移给{}', list.length, receiver.cname))
  },

  'company/shareCompanys'(call) {
    const receiver = receiverOf(call)
    const list = ownCompanies(call, call.args.companyids)
    for (const { id, name, user_id, shareids } of list) {
      if (user_id === receiver.id || splitIds(shareids).includes(String(receiver.id))) continue
      companies.save({ id, shareids: [...splitIds(shareids), receiver.id].join(',') })
      log(call, id, 'shared', `${userName(user_id)} → ${receiver.cname}`)
      const [text, values] = ['{}将客户{}共享给您', [call.user.cname, name]]
      notify(receiver.id, { text, values, keyword: name, sourceType: 1, sourceid: id })
    }
    return data(textIn(call.language, '已将{}个客户共享给{}', list.length, receiver.cname))
  },

  'company/movetoOpenseas'(call) {
    const [list, others] = ownAmong(call, call.args.ids)
    for (const { id, user_id, isOpen } of list) {
      if (isOpen) continue
      const poolDep = poolAbove(users.get(user_id)!.depid)
      companies.save({ id, isOpen: 1, user_id: 0, formerUser: user_id, poolDep, shareids: '' })
      log(call, id, 'pooled', String(call.args.remark ?? ''))
    }
    if (others) return data(textIn(call.language, '已将{}个客户移至公海，{}个客户无权操作', list.length, others))
    return data(textIn(call.language, '已将{}个客户移至公海', list.length))
  },

  'company/getCompanyFromOpensea'(call) {
    claim(call, call.id)
    return done()
  },

  'company/getCompanysFromOpenseas'(call) {
    const ids = idList(call.args.ids)
    const free = ids.filter((id) => companies.get(id)?.isOpen)
    needRoom(call.user, free.length)
    for (const id of free) claim(call, id)
    return data(textIn(call.language, '成功领取{}个客户，失败{}个', free.length, ids.length - free.length))
  },

  /** The pool's history is everybody's, also where the rest of its customers is shut. */
  'company/getOpensealog'(call) {
    const { id } = companies.get(call.id)?.isOpen ? call : seenCompany(call, call.id)
    const own = companyLogs.filter(({ companyid }) => companyid === id).reverse()
    return data(own.map((entry) => ({ ...entry, user_name: userName(entry.user_id) || textIn(call.language, '系统') })))
  },

  'company/DelCompanys'(call) {
    const list = ownCompanies(call, call.args.ids)
    deleteCompanies(list)
    return data(textIn(call.language, '已删除{}个客户', list.length))
  },

  'company/DelCompany2'(call) {
    deleteCompanies(ownCompanies(call, call.id))
    return done()
  },

  /** The contacts travel only to those who may read them. */
  'company/getOpenseaDetail'(call) {
    const { id, language } = call
    const company = companies.get(id)
    if (!company?.isOpen) refuse('客户已被领取')
    const list = contactsOf(id)
    return data({
      company: shownTo(call, company),
      contactlist: contactsShown(call, company) ? list : [],
      contactsummary: textIn(
        language,
        '{}个联系人，其中{}个有邮箱',
        list.length,
        list.filter(({ email }) => email).length,
      ),
    })
  },
})
