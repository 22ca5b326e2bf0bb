/*
 * Saves customers with their contacts, and answers the checks for names, sites, addresses and
 * phone numbers that are already taken. A form with a positive customer id goes to `update`; one
 * without passes the name check and the limits before `createCompany`. On both ways the contacts
 * go through `checkContacts` first and then to `storeContacts`, which makes the stored contacts
 * equal to the list it gets, so a caller must pass all that shall remain. Customers with an owner
 * and those in the pool are in one collection, so name checks find both.
 */
import { hasId, splitIds } from '../../src/customers/ids'
import type { Company, CompanyContact } from '../../src/customers/customers.types'
import { isAddress } from '../../src/foundation/util/texts'
import { actions, data, done, refuse, warn, type Call } from '../actions'
import { heedRefusal } from '../devletters/refusals'
import { blank, parseForm } from '../flow/forms'
import { normalized } from '../lists'
import { userName } from '../people'
import { orgset } from '../seed/organisation'
import { textIn, trimmed } from '../texts'
import { now } from '../time'
import { editableCompany, maySeeContacts, maySeePhone, visibleCompany } from './access'
import { changeCompany, emptyCompany } from './changes'
import { matchesSearch, samePhone, siteOf } from './companyMatch'
import { companyNamedLike } from './companyNames'
import { companyRow, redactedCompany } from './list'
import { checkCustomerLimit, checkLevelLimit, logOwnership } from './pool'
import { companies, contacts, contactsOf, type StoredCompany } from './records'
import { contactsAt } from './validity'

const companyFields = Object.keys(emptyCompany)
/** The fields of a contact that a form may write. */
export const emptyContact = {
  ...blank(
    '',
    'name sex email effect position phone other whatsapp twitter skype facebook linkedin instagram qq wechat',
    'unsubscribe bounce reply festival',
  ),
  remindme: 0,
} satisfies Record<Exclude<keyof CompanyContact, 'id' | 'unfamiliar_id' | 'last_sendmail'>, unknown>

/**
 * Fields that the record lacks stay absent instead of becoming blank, so an incomplete form
 * doesn't name them as changes.
 */
const pickFields = (fields: string[], record: object) =>
  Object.fromEntries(Object.entries(record).filter(([field]) => fields.includes(field)))

export const isSameText = (text: unknown, other: unknown) => normalized(text) === normalized(other)

/**
 * A contact with nothing but a sex or a reminder flag counts as empty.
 */
const isFilled = (contact: CompanyContact) =>
  Object.entries(parseForm(emptyContact, contact)).some(
    ([field, value]) => !['sex', 'remindme'].includes(field) && value,
  )

/** Another customer's contact with this address or, unless it is a public provider's, with one of the same domain. */
const holderOf = (email: string, companyId: number) =>
  contactsAt(email).find(({ company_id }) => company_id !== companyId)

/** The contact fields that the organisation can require, by their names in its settings. */
const requirable: Record<string, keyof CompanyContact> = {
  名称: 'name',
  邮箱: 'email',
  手机: 'phone',
  Whatsapp: 'whatsapp',
  Skype: 'skype',
  Facebook: 'facebook',
  Linkedin: 'linkedin',
  QQ: 'qq',
  Wechat: 'wechat',
  Instagram: 'instagram',
}

/** Checks contacts by the organisation's rules. `fails` has a text for each refused one. */
export function checkContacts(list: CompanyContact[], companyId: number, language: Call['language']) {
  const addressOf = ({ email }: CompanyContact) => email?.trim().toLowerCase()
  // True if the contact still has its stored address. Such a contact skips the checks of format,
  // repetition and other holders, so a customer with older data can still be saved.
  const isKept = (contact: CompanyContact) => contacts.get(contact.id)?.email?.toLowerCase() === addressOf(contact)
  // Start with the stored contacts' addresses: a new contact with the same one may be above them in the list.
  const seen = new Set(list.filter(isKept).map(addressOf))
  // One of the required fields is enough: with "邮箱,手机", a contact that has only a phone number
  // passes.
  const required = orgset().contactRequiredFields.split(',').filter(Boolean)

  function faultOf(contact: CompanyContact) {
    if (required.length && !required.some((field) => contact[requirable[field]])) {
      return textIn(language, '至少填写一项：{}', required.map((field) => textIn(language, field)).join(', '))
    }
    const email = addressOf(contact)
    if (!email || isKept(contact)) return
    const isRepeated = seen.has(email)
    // Noted even if the address is refused below. If two new contacts share an address that
    // belongs to another customer, the first is told the holder and the second that it is
    // repeated.
    seen.add(email)
    if (!isAddress(email)) return textIn(language, '邮箱格式不正确')
    if (isRepeated) return textIn(language, '邮箱重复')
    // For a new customer `companyId` is 0, so that no stored customer is exempt.
    const holder = holderOf(email, companyId)
    return holder && textIn(language, '邮箱已属于客户{}', companies.get(holder.company_id)?.name)
  }

  const fails: string[] = []
  // Empty contacts are dropped without a text in `fails`. If the user has cleared all fields of a
  // stored contact, it is therefore missing from `accepted`, and `storeContacts` deletes it.
  const accepted = list.filter(isFilled).filter((contact) => {
    const fault = faultOf(contact)
    if (fault) fails.push([contact.name, contact.email?.trim()].filter(Boolean).join(' ') + ': ' + fault)
    return !fault
  })
  return { accepted, fails }
}

/** Stores the contacts of a customer in this order, and deletes those that aren't in the list. */
export function storeContacts(companyId: number, list: CompanyContact[]) {
  const formerIds = contactsOf(companyId).map(({ id }) => id)
  const storedIds = list.map((contact, place) => {
    // Only an id that this customer's contacts already have is reused. With any other id the
    // contact is stored as a new one, so a form can't overwrite a contact of another customer.
    const id = formerIds.includes(Number(contact.id)) ? Number(contact.id) : undefined
    const fields = heedRefusal(parseForm(emptyContact, contact) as CompanyContact, contacts.get(id))
    // A contact that was a lead keeps the time of its last mail.
    const { last_sendmail } = contacts.get(id) ?? contact
    // The index becomes the place, so the first in the list is the primary contact, and places are
    // numbered from 0 again with each save.
    return contacts.save({ ...fields, last_sendmail, company_id: companyId, place, id }).id
  })
  contacts.remove(formerIds.filter((id) => !storedIds.includes(id)))
}

/**
 * Expects JSON text. An empty value passes as "{}", but an object that wasn't turned into text
 * becomes "[object Object]", which can't be parsed, and is refused.
 */
const socialsAreFine = (socials: unknown) => {
  try {
    return typeof JSON.parse(String(socials || '{}')) === 'object'
  } catch {
    return false
  }
}

/**
 * Has to run before the name is used: later steps call `company.name.trim()` without a check of
 * their own.
 */
function checkFields(company: Company) {
  if (!company.name?.trim()) refuse('请输入公司名称')
  if (!socialsAreFine(company.socials)) refuse('参数错误')
}

const plainNameOf = ({ name }: StoredCompany) => normalized(name)
const plainBrandOf = ({ brand }: StoredCompany) => normalized(brand)
export const companiesNamed = (name: unknown) => companies.by(plainNameOf, normalized(name))

/** Says which stored customer has the brand or nearly the name of a new one: he may be the same. */
export function similarityOf(name: string, { language }: Pick<Call, 'language'>): string | undefined {
  // An equal brand goes before a similar name, which is only searched for if no brand matches.
  const [branded] = companies.by(plainBrandOf, normalized(name))
  const similar = branded ?? companyNamedLike(name)
  const text = branded ? '与客户{}的品牌简称相同，负责人：{}' : '与客户{}的名称相近，负责人：{}'
  return similar && textIn(language, text, similar.name, userName(similar.user_id) || textIn(language, '公海'))
}

/** Codes of the name check: 1 free, 2 a colleague's, 3 in the public pool, 4 only alike, 5 the user's own. */
function checkName(name: string, { user, language }: Call) {
  // If several customers have this name, the first one alone decides the code.
  const [taken] = companiesNamed(name)
  if (taken?.isOpen) {
    const msg = textIn(language, '客户{}已存在公海中，需要立即领取吗？', taken.name)
    return { code: 3, msg, company: companyRow(taken) }
  }
  if (taken?.user_id === user.id) return { code: 5, msg: textIn(language, '您已有此客户') }
  if (taken) return { code: 2, msg: textIn(language, '客户已存在，负责人：{}', userName(taken.user_id)) }
  // Codes 1 and 4 let 'company/addCompanyandContacts' go on; with the others it stores nothing.
  const msg = similarityOf(name, { language })
  return msg ? { code: 4, msg } : { code: 1, msg: '' }
}

/**
 * Owner 0 puts the customer into the pool. Names, limits and contacts aren't checked here, so the
 * callers have to do it before.
 */
export function createCompany(company: Company, list: CompanyContact[], owner: number): StoredCompany {
  // The form's fields come first, so that the values below replace whatever it sent for owner,
  // pool or sharing.
  const stored = companies.add({
    ...(pickFields(companyFields, company) as Partial<Company>),
    name: company.name.trim(),
    user_id: owner,
    isOpen: owner ? 0 : 1,
    poolDep: owner ? 0 : 1,
    creditLimit: 0,
    shareids: '',
    fouceids: '',
    gmt_create: now(),
  })
  storeContacts(stored.id, list)
  return stored
}

function update(call: Call, company: Company, list: CompanyContact[]) {
  const former = editableCompany(call, company.id)
  const { id } = former
  // Two customers may have one name since earlier: both can still be changed.
  const [other] = isSameText(company.name, former.name) ? [] : companiesNamed(company.name)
  if (other) refuse('客户已存在，负责人：{}', userName(other.user_id) || textIn(call.language, '公海'))
  const { accepted, fails } = checkContacts(list, id, call.language)
  // Refuse all: the form shows the stored contacts afterwards, so the text of a refused one would be lost.
  if (fails.length) refuse('{}', fails.join('; '))
  // The user's form lacked the phone number and the contacts that the pool hides from him: keep them.
  const phone = maySeePhone(call, former) ? {} : { phone: former.phone }
  // Without these, `storeContacts` would delete the contacts that the user couldn't see. They are
  // put before his own, so the primary contact stays the same.
  const hidden = maySeeContacts(call, former) ? [] : contactsOf(id)
  changeCompany(call, former, pickFields(companyFields, { ...company, ...phone }))
  storeContacts(id, [...hidden, ...accepted])
  // Reads the customer again after both writes, so the form gets what is stored now.
  return data({ code: 7, msg: '', contactfials: [], digest: '', ...companyWithContacts(call, id) })
}

/** A customer in the pool has "公海" in place of his owner's name. */
function companyWithContacts(call: Call, id: number) {
  const company = companies.get(id)!
  const owner = company.isOpen ? { userName: textIn(call.language, '公海') } : {}
  return {
    company: { ...redactedCompany(call, company), ...owner },
    customerList: maySeeContacts(call, company) ? contactsOf(id) : [],
  }
}

function contactWarning(call: Call, field: 'email' | 'phone', companyId = 0) {
  const value = trimmed(call.args[field])
  const holder =
    value &&
    (field === 'email'
      ? holderOf(value, companyId)
      : contacts.find((contact) => contact.company_id !== companyId && samePhone(contact.phone, value)))
  // A contact whose customer no longer exists gives no warning.
  const company = holder && companies.get(holder.company_id)
  if (!company) return done()
  warn('{}已属于客户{}，负责人：{}', value, company.name, userName(company.user_id) || textIn(call.language, '公海'))
}

actions({
  'company/getCompany': (call) => data(redactedCompany(call, visibleCompany(call, call.id))),
  'company/getCompanyAndContactList': (call) => data(companyWithContacts(call, visibleCompany(call, call.id).id)),

  'company/addCompanyandContacts'(call) {
    // The defaults let a request without a customer end in the refusal for a missing name.
    const { company = {} as Company, contacts: list = [] } = call.args
    checkFields(company)
    if (company.id > 0) return update(call, company, list)
    const { code, ...name } = checkName(company.name, call)
    if (code !== 1 && code !== 4) return data({ code, contactfials: [], digest: '', customerList: [], ...name })
    checkCustomerLimit(call.user)
    checkLevelLimit(company.levelid, [call.user.id])
    const { accepted, fails } = checkContacts(list, 0, call.language)
    // Nothing is stored if each filled contact was refused. If one of three is refused, the
    // customer is saved with the other two, and the answer names the refused one. A customer
    // without contacts is saved, too.
    if (fails.length && !accepted.length) return data({ code: 1, msg: '', contactfials: fails, digest: '' })
    const { id } = createCompany(company, accepted, call.user.id)
    logOwnership(call, id, 'added')
    const digest = textIn(call.language, '客户{}已保存，成功添加{}个联系人', company.name.trim(), accepted.length)
    return data({ code: 7, msg: '', contactfials: fails, digest, ...companyWithContacts(call, id) })
  },

  'company/addOpenSeaAndContacts'(call) {
    const { company = {} as Company, contacts: list = [] } = call.args
    checkFields(company)
    // Stricter than for an own customer: an equal name or a single refused contact stops it all.
    // The limits don't apply, as there is no owner.
    const [taken] = companiesNamed(company.name)
    if (taken) refuse('客户已存在，负责人：{}', userName(taken.user_id) || textIn(call.language, '公海'))
    const { accepted, fails } = checkContacts(list, 0, call.language)
    if (fails.length) refuse('{}', fails.join('; '))
    logOwnership(call, createCompany(company, accepted, 0).id, 'added')
    return data(textIn(call.language, '客户{}已添加到公海', company.name.trim()))
  },

  'company/checkCompanyName': (call) => data(checkName(String(call.args.name ?? ''), call)),

  'company/matchCompanyName'({ args }) {
    // An empty search text matches no customer.
    const matching = companies.filter(({ name }) => !!normalized(args.name) && matchesSearch(args.name, name))
    return data(matching.slice(0, 20).map(({ name }) => name))
  },

  'company/checkCompanyDomain'({ args, language }) {
    // Addresses without a site are dropped; otherwise an empty one could match a stored address
    // that has no site either.
    const domains = String(args.url ?? '')
      .split(';')
      .map(siteOf)
      .filter(Boolean)
    const taken = companies.find(
      ({ url }) => !!url && url.split(';').some((address) => domains.includes(siteOf(address))),
    )
    if (!taken) return done()
    warn('网址已属于客户{}，负责人：{}', taken.name, userName(taken.user_id) || textIn(language, '公海'))
  },

  'company/ContactEmailRepeat': (call) => contactWarning(call, 'email', Number(call.args.company_id)),
  'company/ContactPhoneRepeat': (call) => contactWarning(call, 'phone'),

  'company/setContactToTop'(call) {
    const contact = contacts.get(call.id) ?? refuse('联系人不存在或已被删除')
    editableCompany(call, contact.company_id)
    // One less than the smallest place: with 0, 1 and 2 the contact gets -1, and the others
    // needn't be saved.
    contacts.save({ id: contact.id, place: Math.min(...contactsOf(contact.company_id).map(({ place }) => place)) - 1 })
    return done()
  },

  'company/fouceCompanys'(call) {
    for (const id of splitIds(call.args.ids)) {
      const { fouceids } = visibleCompany(call, id)
      // A user who already follows the customer isn't added twice. For user 12, "3,8" becomes
      // "3,8,12".
      if (!hasId(fouceids, call.user.id))
        companies.save({ id: Number(id), fouceids: [...splitIds(fouceids), call.user.id].join(',') })
    }
    return done()
  },

  'company/unfouceCompany'(call) {
    const company = visibleCompany(call, call.id)
    const fouceids = splitIds(company.fouceids)
      .filter((id) => id !== String(call.user.id))
      .join(',')
    return data({ fouceids: companies.save({ id: company.id, fouceids }).fouceids })
  },

  'company/getShareDetail'(call) {
    return data(
      splitIds(visibleCompany(call, call.id).shareids).map((id) => ({ id: Number(id), cname: userName(Number(id)) })),
    )
  },

  /** Ends the sharing with users who aren't in the list. `shareCompanys` shares with new ones. */
  'company/updateShare'(call) {
    const company = editableCompany(call, call.args.companyid)
    // With "3,5,8" stored and "5,9" sent, "5" remains: 9 isn't added.
    const kept = splitIds(company.shareids).filter((id) => hasId(call.args.userids, id))
    companies.save({ id: company.id, shareids: kept.join(',') })
    return done()
  },
})
