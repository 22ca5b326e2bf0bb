/*
 * Handles what hangs on a customer, namely notes and delivery addresses, as well as a search for
 * duplicate customers and an address book shared between users. Notes and delivery addresses take
 * their access rules from the customer they belong to, so handlers resolve that customer before
 * they read or write. Address book entries depend on their user_id instead: public ones are listed
 * for everyone, but only the owner gets past ownAddress to change or delete one.
 */
import dayjs from 'dayjs'
import { actions, data, done, refuse, type Call } from '../actions'
import { worksOnWaybill } from '../flow/access'
import { waybills } from '../flow/records'
import { userName } from '../people'
import { now } from '../time'
import { editableCompany, maySeeContacts, visibleCompany, worksInSales } from './access'
import {
  addressContacts,
  comments,
  companies,
  consignees,
  contactsOf,
  type StoredAddress,
  type StoredComment,
  type StoredCompany,
  type StoredContact,
} from './records'
import { matchesSearch, samePhone, siteOf } from './companyMatch'
import { redactedCompany } from './list'
import { shippedLastYear } from './times'

/**
 * Null and undefined become an empty string, while 0 stays '0'. Callers rely on the empty result
 * to refuse blank input.
 */
const text = (value: unknown) => String(value ?? '').trim()

/**
 * A note has no access rule of its own: it is handed out only after visibleCompany has been called
 * for its customer.
 */
function visibleComment(call: Call, id: unknown): StoredComment {
  const comment = comments.get(id) ?? refuse('附件不存在或已被删除')
  visibleCompany(call, comment.companyid)
  return comment
}

/**
 * The caller supplies the refusal for an entry of another user, so that it can name the action; a
 * missing entry is refused first, with a fixed text.
 */
function ownAddress({ user }: Call, id: unknown, refusal: string): StoredAddress {
  const entry = addressContacts.get(id) ?? refuse('联系人不存在或已被删除')
  return entry.user_id === user.id ? entry : refuse(refusal)
}

/**
 * The contact is partial because a company without contacts is tested with an empty object.
 */
type Match = (company: StoredCompany, contact: Partial<StoredContact>, word: string) => boolean

/** The test for each kind of duplicate. The word is trimmed and in lower case. */
const duplicateKinds: Record<string, Match> = {
  公司名: ({ name }, _, word) => matchesSearch(word, name),
  联系人邮箱: (_, { email }, word) => text(email).toLowerCase() === word,
  联系人邮箱后缀: (_, { email }, word) =>
    text(email)
      .toLowerCase()
      .endsWith('@' + word.replace(/^.*@/, '')),
  联系人手机: (_, { phone }, word) => samePhone(phone, word),
  公司域名: ({ url }, _, word) =>
    text(url)
      .split(';')
      .some((address) => !!address && siteOf(address) === siteOf(word)),
  公司编码: ({ companyCode }, _, word) => text(companyCode).toLowerCase() === word,
  公司电话: ({ phone }, _, word) => samePhone(phone, word),
}

actions({
  'CompanyComment/gets'(call) {
    const { id } = visibleCompany(call, call.args.company_id)
    return data(comments.filter(({ companyid }) => companyid === id).reverse())
  },

  /** Adds a note for each file, or one without a file. */
  'CompanyComment/add2'(call) {
    const companyid = visibleCompany(call, call.args.companyid).id
    const content = text(call.args.content) || refuse('请输入内容')
    // The single null makes the loop below run once when there are no files. Two files give two
    // notes with the same content.
    const files: StoredComment['file'][] = call.args.filelist?.length ? call.args.filelist : [null]
    const stored = files.map((file) => {
      // Copies only these three fields of what the request sent; null passes through as null.
      const kept = file && { name: file.name, url: file.url, size: file.size }
      return comments.add({ companyid, content, file: kept, gmt_create: now() })
    })
    return data(stored)
  },

  /** Changes the text of a note. Its file stays. */
  'CompanyComment/add'(call) {
    const { id } = visibleComment(call, call.id)
    return data(comments.save({ id, content: text(call.args.content) || refuse('请输入内容') }))
  },

  'CompanyComment/del'(call) {
    comments.remove(visibleComment(call, call.id).id)
    return done()
  },

  /**
   * Users who work on a shipment need the addresses for its customs documents, even if they may not see the customer.
   */
  'CompanyConsignee/getList'(call) {
    // One shipment the user works on is enough. In that case visibleCompany is not called, since
    // it could refuse this user.
    const shipped = waybills.by('companyid', Number(call.args.companyid)).some(worksOnWaybill(call.user))
    const id = shipped ? Number(call.args.companyid) : visibleCompany(call, call.args.companyid).id
    return data(consignees.filter(({ companyid }) => companyid === id))
  },

  'CompanyConsignee/add'(call) {
    const { id, consignee, address, contacts, phone } = call.args
    // For an existing address the customer comes from the stored row, not from the request, so an
    // edit can't move it to another customer.
    const companyid = editableCompany(call, id ? consignees.get(id)?.companyid : call.args.companyid).id
    if (!consignee) refuse('请输入收货人')
    if (!address) refuse('请输入收货地址')
    const fields = { companyid, consignee, address, contacts: text(contacts), phone: text(phone) }
    // The time is stored in whole seconds since 1970.
    return data(consignees.save({ ...fields, id, updateTime: dayjs().unix() }))
  },

  'CompanyConsignee/del'(call) {
    const { id, companyid } = consignees.get(call.id) ?? refuse('收货地址不存在或已被删除')
    editableCompany(call, companyid)
    consignees.remove(id)
    return done()
  },

  /** Searches all customers, so that no two salespeople work on the same one. */
  'company/duplicateCustomer'({ args, user }) {
    if (!worksInSales(user)) refuse('您没有权限执行此操作')
    const matches = duplicateKinds[args.type] ?? refuse('参数错误')
    const word = text(args.keyword).toLowerCase()
    // An empty word would equal the blank email or code of every company that lacks one. An
    // unknown type is refused before this point, even without a keyword.
    if (!word) return data([])
    const shipped = shippedLastYear()
    const lines = companies.rows.flatMap((company) => {
      const people = contactsOf(company.id)
      // The owner gets a new name here because userName is also the imported function.
      const {
        name: company_name,
        companyCode,
        countryName,
        phone,
        url,
        userName: owner,
        ...times
      } = redactedCompany({ user }, company, shipped)
      const open = maySeeContacts({ user }, company)
      // The order matters: filtering first means that a closed company yields its one line only if
      // something matched, and the contact is blanked only after the test has used it.
      return (people.length ? people : [undefined])
        .filter((contact) => matches(company, contact ?? {}, word))
        .slice(0, open ? undefined : 1)
        .map((contact) => (open ? contact : undefined))
        .map((contact) => ({
          company_name,
          companyCode,
          country_cname: countryName,
          company_phone: phone,
          url,
          name: contact?.name ?? '',
          email: contact?.email ?? '',
          phone: contact?.phone ?? '',
          userName: owner,
          last_contact: times.last_contact,
          gmt_create: times.gmt_create,
        }))
    })
    // The limit counts lines, not companies, so the last company may appear with only some of its
    // contacts.
    return data(lines.slice(0, 200))
  },

  'contact/getlist'({ args, user }) {
    // Private entries of other users drop out before the keyword is applied.
    const list = addressContacts
      .filter(({ attr, user_id }) => attr === '公开' || user_id === user.id)
      .filter(({ name, company, email, phone, department }) =>
        matchesSearch(args.keyword, name, company, email, phone, department),
      )
    // Each entry is copied before the owner's name is added, so the stored rows stay unchanged.
    return data({ list: list.map((entry) => ({ ...entry, user_cname: userName(entry.user_id) })).reverse() })
  },

  'contact/addContact'(call) {
    // Any attr other than '私有', including none at all, is stored as '公开', which makes the entry
    // visible to everyone.
    const { id, name, company, email, phone, department, type, attr, remark } = call.args
    if (!text(name)) refuse('请输入姓名')
    const fields = {
      name,
      company,
      email,
      phone,
      department,
      type,
      attr: attr === '私有' ? attr : '公开',
      remark,
    } as const
    if (!id) return data(addressContacts.add({ ...fields, user_id: call.user.id }))
    // The fields carry no user_id, since only a new entry is given an owner. ownAddress runs
    // before save, so a refusal leaves the entry as it was.
    return data(addressContacts.save({ ...fields, id: ownAddress(call, id, '不能修改他人的通讯录').id }))
  },

  'contact/delContact'(call) {
    addressContacts.remove(ownAddress(call, call.id, '不能删除他人的通讯录').id)
    return done()
  },
})
