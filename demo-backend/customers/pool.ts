import { hasId, splitIds } from '../../src/customers/ids'
import type { MessageKind } from '../../src/foundation/util/messageKinds'
import { actions, data, done, refuse, type Call } from '../actions'
import { offers } from '../flow/records'
import { groupsOf } from '../lists'
import { poolAbove, staffOf, userName, worksAs } from '../people'
import { notify } from '../messages'
import { idList } from '../records'
import { companyLevels, users, type User } from '../seed/organisation'
import { textIn } from '../texts'
import { now } from '../time'
import { readIn } from '../wording'
import { editableCompanies, joinNames, mayChangeCompany, maySeeCompany, maySeeContacts, visibleCompany } from './access'
import { redactedCompany } from './list'
import { companies, companyLogs, companyProducts, contacts, contactsOf, summaries, type StoredCompany } from './records'

/** The kinds of entries in the log of owners. */
export const logTypes = {
  departmentDeleted: 1,
  poolClosed: 9,
  added: 2,
  transferred: 3,
  shared: 4,
  claimed: 5,
  pooled: 6,
  imported: 8,
  fallenUp: 10,
  dealtNoDeal: 11,
  dealtNoContact: 12,
  undealtNoDeal: 13,
  undealtNoContact: 14,
}

/** Names in the content are logged in Chinese, also if the user reads English. */
export function logOwnership({ user }: Call, companyid: number, kind: keyof typeof logTypes, content = () => '') {
  const entry = { companyid, type2: logTypes[kind], content: readIn('zh', content) }
  companyLogs.add({ ...entry, user_id: user.id, gmt_create: now() })
}

/** The customers with these ids that the caller may change, and the number of others. Refuses if he may change none. */
function splitEditable(call: Call, ids: unknown): [StoredCompany[], others: number] {
  const list = idList(ids).flatMap((id) => companies.get(id) ?? [])
  const editable = list.filter((company) => mayChangeCompany(call.user, company))
  return [editable.length ? editable : editableCompanies(call, ids), list.length - editable.length]
}

function receiverOf({ args }: Call) {
  const receiver = users.get(args.receiveuserid)
  return receiver && worksAs(receiver.id, 'sales') ? receiver : refuse('请先选择接收人')
}

/** Sends one message about several customers. A click on it opens the first one. */
export function notifyAboutCompanies(
  reader: number,
  list: StoredCompany[],
  text: string,
  before: string[],
  kind: MessageKind = 'customerMoved',
) {
  if (!list.length) return
  const [{ id: sourceid, name }] = list
  // The reader has to do something about these customers, so he needs all names.
  const shown = kind === 'customerFalls' ? list : list.slice(0, 3)
  const names = joinNames(shown) + (shown.length < list.length ? ' …' : '')
  const named = shown.map(({ id }) => id)
  notify(kind, reader, { text, values: [...before, String(list.length), names], keyword: name, sourceid, named })
}
/** Tells owners that they have lost customers, unless they have given them away themselves. */
function notifyOwners({ user }: Call, list: StoredCompany[], text: string) {
  for (const [owner, lost] of groupsOf(list, ({ user_id }) => user_id))
    if (owner && owner !== user.id) notifyAboutCompanies(owner, lost, text, [user.cname])
}

const without = (ids: string | undefined, id: number) =>
  splitIds(ids)
    .filter((other) => other !== String(id))
    .join(',')

/** How many more customers a user may have. */
function roomOf({ id, maxCompany }: User) {
  return Number(maxCompany) ? Number(maxCompany) - companies.by('user_id', id).length : Infinity
}
export function checkCustomerLimit(user: User, count = 1) {
  if (roomOf(user) < count) refuse('{}最多可拥有{}个客户', user.cname, user.maxCompany)
}

/** Moves a customer into the pool of his owner's department. */
export function moveToPool({ id, user_id }: StoredCompany) {
  const poolDep = poolAbove(users.get(user_id)!.depid)
  companies.save({ id, isOpen: 1, user_id: 0, formerUser: user_id, poolDep, shareids: '' })
}

/**
 * A salesperson may only have a certain number of customers of a level. `owners` get one more for each time they occur.
 */
export function checkLevelLimit(levelid: unknown, owners: number[]) {
  const level = companyLevels.get(levelid)
  const most = Number(level?.maxAdd)
  for (const [owner, added] of most ? groupsOf(owners.filter(Boolean), Number) : []) {
    const count = companies.by('user_id', owner).filter((company) => company.levelid === level!.id).length
    if (count + added.length > most) refuse('{}最多可拥有{}个{}级客户', userName(owner), most, level!.name)
  }
}

/** A customer of the pool, if the caller may use the pool. */
function pooledCompany({ user }: Call, id: number): StoredCompany {
  const company = companies.get(id) ?? refuse('客户不存在或已被删除')
  if (!company.isOpen) refuse('客户已被领取')
  return maySeeCompany(user, company) ? company : refuse('您没有权限执行此操作')
}

function claim(call: Call, id: number) {
  const company = pooledCompany(call, id)
  checkCustomerLimit(call.user)
  companies.save({ id, isOpen: 0, user_id: call.user.id, formerUser: 0 })
  logOwnership(call, id, 'claimed', () => userName(company.formerUser))
}

/** Refuses to delete customers with quotations or orders. */
function deleteCompanies(list: StoredCompany[]) {
  const dealing = list.filter(({ id }) => offers.by('company_id', id).length)
  if (dealing.length) refuse('有报价或订单的客户不能删除：{}', joinNames(dealing))
  for (const { id } of list) {
    contacts.remove(contactsOf(id).map((contact) => contact.id))
    summaries.remove(summaries.filter(({ companyid }) => companyid === id).map((summary) => summary.id))
    companyProducts.remove(companyProducts.by('company_id', id).map((link) => link.id))
  }
  companies.remove(list.map(({ id }) => id))
}

actions({
  'company/transferCompanys'(call) {
    const receiver = receiverOf(call)
    const [list, others] = splitEditable(call, call.args.companyids)
    const moved = list.filter(({ user_id }) => user_id !== receiver.id)
    checkCustomerLimit(receiver, moved.length)
    if (receiver.id !== call.user.id)
      notifyAboutCompanies(receiver.id, moved, '{}将{}个客户转移给您：{}', [call.user.cname])
    notifyOwners(call, moved, '{}已从您名下转出{}个客户：{}')
    for (const { id, user_id, shareids } of moved) {
      companies.save({ id, user_id: receiver.id, isOpen: 0, formerUser: 0, shareids: without(shareids, receiver.id) })
      logOwnership(call, id, 'transferred', () => `${userName(user_id)} → ${userName(receiver.id)}`)
    }
    const done = others
      ? textIn(call.language, '成功转移{}个客户，{}个客户无权转移', list.length, others)
      : textIn(call.language, '已将{}个客户转移给{}', list.length, receiver.cname)
    // Quotations and orders aren't handed over with a customer: the answer tells if some stay with the former owner.
    const seen = staffOf(receiver)
    const staying = moved.flatMap(({ id }) => offers.by('company_id', id)).some(({ user_id }) => !seen.has(user_id))
    return data(staying ? textIn(call.language, '{}。报价和订单仍属于原创建人，可在其列表中“转移创建人”', done) : done)
  },

  'company/shareCompanys'(call) {
    const receiver = receiverOf(call)
    const list = editableCompanies(call, call.args.companyids)
    const fresh = list.filter(({ user_id, shareids }) => user_id !== receiver.id && !hasId(shareids, receiver.id))
    notifyAboutCompanies(receiver.id, fresh, '{}将{}个客户共享给您：{}', [call.user.cname], 'customerShared')
    for (const { id, user_id, shareids } of fresh) {
      companies.save({ id, shareids: [...splitIds(shareids), receiver.id].join(',') })
      logOwnership(call, id, 'shared', () => `${userName(user_id)} → ${userName(receiver.id)}`)
    }
    return data(textIn(call.language, '已将{}个客户共享给{}', list.length, receiver.cname))
  },

  'company/movetoOpenseas'(call) {
    const [list, others] = splitEditable(call, call.args.ids)
    notifyOwners(call, list, '{}已将您的{}个客户移至公海：{}')
    for (const company of list.filter(({ isOpen }) => !isOpen)) {
      moveToPool(company)
      logOwnership(call, company.id, 'pooled', () => String(call.args.remark ?? ''))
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
    checkCustomerLimit(call.user, free.length)
    for (const id of free) claim(call, id)
    // If the first answer was lost and the user claims again, customers that are already his count as claimed.
    const claimed = ids.filter((id) => companies.get(id)?.user_id === call.user.id).length
    return data(textIn(call.language, '成功领取{}个客户，失败{}个', claimed, ids.length - claimed))
  },

  /**
   * The log of a customer in the pool is open to all who use the pool, even if the rest of his record is restricted.
   */
  'company/getOpensealog'(call) {
    const { id } = (companies.get(call.id)?.isOpen ? pooledCompany : visibleCompany)(call, call.id)
    const entries = companyLogs.filter(({ companyid }) => companyid === id).reverse()
    return data(
      entries.map((entry) => ({ ...entry, user_name: userName(entry.user_id) || textIn(call.language, '系统') })),
    )
  },

  'company/DelCompanys'(call) {
    const list = editableCompanies(call, call.args.ids)
    deleteCompanies(list)
    return data(textIn(call.language, '已删除{}个客户', list.length))
  },

  'company/DelCompany2'(call) {
    deleteCompanies(editableCompanies(call, call.id))
    return done()
  },

  /** Contacts are only sent to users who may see them. */
  'company/getOpenseaDetail'(call) {
    const company = pooledCompany(call, call.id)
    const list = contactsOf(company.id)
    return data({
      company: redactedCompany(call, company),
      contactlist: maySeeContacts(call, company) ? list : [],
      contactsummary: textIn(
        call.language,
        '{}个联系人，其中{}个有邮箱',
        list.length,
        list.filter(({ email }) => email).length,
      ),
    })
  },
})
