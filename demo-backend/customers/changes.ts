/*
 * Changes customers singly or in groups, logs what changed, and merges two customers into one.
 * Changed fields go through `changeCompany`, which checks the level, saves, and compares the texts
 * of the logged fields before and after; `company/getCompanyHistory` turns the logged rows into
 * lines. `changeCompany` doesn't check whether the user may edit the customer, so its callers get
 * the customer from `editableCompany` or `editableCompanies` first.
 */
import type { Company, CompanyFields } from '../../src/customers/customers.types'
import { hasId, splitIds } from '../../src/customers/ids'
import { actions, data, done, refuse, type Call } from '../actions'
import { countries } from '../countries'
import { changedFields } from '../flow/changes'
import { blank, labelsOf } from '../flow/forms'
import { isAdmin, isManager, userName } from '../people'
import { moveCustomerRows } from '../records'
import { companyLevels, orgset } from '../seed/organisation'
import { textIn } from '../texts'
import { now } from '../time'
import { readIn } from '../wording'
import { editableCompanies, editableCompany, maySeePhone, visibleCompany } from './access'
import { checkLevelLimit } from './pool'
import {
  companies,
  companyChanges,
  companyProducts,
  contacts,
  contactsOf,
  dictionaryEntries,
  type DictionaryField,
  labels,
  type StoredCompany,
} from './records'

/** The fields that a form may write. Other fields of a customer have actions of their own. */
export const emptyCompany = blank(
  '',
  'name brand companyCode country_id city firstArea levelid jinzhan type source source_detail industry url product',
  'labelids socials phone other allowDebt payName address remark bgInfo billCode billName billAddress billPhone',
  'billBankname billAccount',
) satisfies Record<keyof CompanyFields, ''>

/**
 * These stay out of the log, and a merge takes them as one block, so that one customer's account
 * isn't combined with the other's billing name.
 */
const billing = ['billCode', 'billName', 'billAddress', 'billPhone', 'billBankname', 'billAccount'] as const
/** The fields in the log of changes, with their labels. */
const loggedFields = labelsOf(
  emptyCompany,
  { name: '公司名', brand: '品牌简称' },
  { unlogged: ['city', 'firstArea', 'socials', 'allowDebt', ...billing] },
)

/**
 * Ids become names, and an id without an entry becomes an empty text. Labels come in the order of
 * their table, so `labelids` of "3,1" and "1,3" give the same text and don't count as a change.
 */
function shownText(field: string, value: unknown): string {
  if (field === 'levelid') return companyLevels.get(value)?.name ?? ''
  if (field === 'country_id') return countries.find(({ id }) => id === value)?.countryCname ?? ''
  if (field === 'labelids')
    return labels
      .filter(({ id }) => hasId(String(value ?? ''), id))
      .map(({ name }) => name)
      .join(',')
  return String(value ?? '')
}

/**
 * Reads the stored record by its id, not the one passed in, so the same argument gives the old
 * texts before a save and the new ones after it. `zh` keeps the log independent of the caller's
 * language.
 */
const loggedTexts = ({ id }: StoredCompany): Record<string, string> =>
  readIn('zh', () => {
    const company = companies.get(id)!
    const fields = Object.keys(loggedFields) as (keyof typeof loggedFields)[]
    return Object.fromEntries(fields.map((field) => [field, shownText(field, company[field])]))
  })

/**
 * Refuses a level that the user may not give. `freed`: a customer that is removed, whose place in his level is free.
 */
function checkLevel(
  { user }: Call,
  company: StoredCompany,
  { levelid }: Partial<StoredCompany>,
  freed?: StoredCompany,
) {
  // A form may send the level along unchanged, even if the user may not edit levels. `Number`
  // makes "3" and 3 equal.
  if (levelid === undefined || Number(levelid) === Number(company.levelid)) return
  if (orgset().companyLevelNoedit && !isManager(user) && !isAdmin(user)) refuse('没有销售管理权限，不能修改客户级别')
  // In a merge, taking over the level of the removed customer doesn't raise the number of
  // customers in it, so the limit isn't checked.
  if (Number(levelid) !== Number(freed?.levelid)) checkLevelLimit(levelid, [company.user_id])
}

/** Stores the fields, and logs the changes. */
export function changeCompany(call: Call, former: StoredCompany, fields: Partial<StoredCompany>): StoredCompany {
  checkLevel(call, former, fields)
  // Has to be taken before the save, as the old texts can't be read afterwards.
  const before = loggedTexts(former)
  const stored = companies.save({ ...fields, id: former.id })
  const changed = changedFields([before, loggedTexts(former)], loggedFields)
  if (changed.length)
    companyChanges.add({ companyid: former.id, user_id: call.user.id, createTime: now(), fields: changed })
  return stored
}

/** Gives all chosen customers the same dictionary entry. */
const updateAll = (field: DictionaryField) => (call: Call) => {
  // `call.id` is the id of the entry, but customers store its name.
  const entry = dictionaryEntries(field).find(({ id }) => id === call.id) ?? refuse('参数错误')
  // The whole list is checked before the loop starts, so one customer that the caller may not
  // change stops the action before anything is written.
  for (const company of editableCompanies(call, call.args.companyids))
    changeCompany(call, company, { [field]: entry.name })
  return done()
}

/**
 * Only these are copied from what the user chose in a merge; other fields sent along are ignored.
 */
const mergeFields = (
  'name companyCode levelid country_id jinzhan type source source_detail industry product url labelids phone other ' +
  'address remark bgInfo'
).split(' ')

/** Fields that the user doesn't choose in a merge, in groups that stay together. */
const otherFieldGroups = [
  ...(Object.keys(emptyCompany) as (keyof CompanyFields)[])
    .filter((field) => ![...mergeFields, ...billing].includes(field))
    .map((field) => [field]),
  billing,
]
/** The kept customer's values, if he has any in the group, else the other's. The city is that of the chosen country. */
function mergedOtherFields(main: Company, other: Company, country_id: unknown): Partial<Company> {
  // The text "{}" is truthy but holds nothing, so it counts as empty.
  const isFilled = (field: keyof Company) => !!main[field] && main[field] !== '{}'
  // If main has country 5, the other 7, and "7" is chosen, area and city come from the other. If
  // neither has the chosen country, main's stay. Both are set after the groups below, and so
  // replace what these gave.
  const { firstArea, city } = [main, other].find((company) => company.country_id === Number(country_id)) ?? main
  return {
    ...Object.fromEntries(
      otherFieldGroups.flatMap((group) => group.map((field) => [field, (group.some(isFilled) ? main : other)[field]])),
    ),
    firstArea,
    city,
  }
}

const union = (ids?: string, others?: string) => [...new Set([...splitIds(ids), ...splitIds(others)])].join(',')
/**
 * Compares the times as texts, skipping unset ones; without any, the result is empty.
 */
const earliest = (...times: (string | undefined)[]) => times.filter(Boolean).sort()[0] ?? ''

actions({
  'company/updateCompanysLevel'(call) {
    const level = companyLevels.get(call.id) ?? refuse('参数错误')
    const list = editableCompanies(call, call.args.companyids)
    // Customers already in the level take no new place. An owner appears once for each customer
    // that moves: three customers of user 7, one of them there already, give [7, 7].
    checkLevelLimit(level.id, list.filter(({ levelid }) => levelid !== level.id).map(({ user_id }) => user_id)) // prettier-ignore
    for (const company of list) changeCompany(call, company, { levelid: level.id })
    return done()
  },
  'company/updateCompanysType': updateAll('type'),
  'company/updateCompanysIndustry': updateAll('industry'),
  'company/updateCompanysSource': updateAll('source'),

  'company/getCompanyHistory'(call) {
    const { id } = visibleCompany(call, call.id)
    const changes = companyChanges.filter(({ companyid }) => companyid === id).reverse()
    // Only the label is translated; the values appear as they were logged, with "-" for an empty
    // one.
    const line = ({ label, before, after }: (typeof changes)[number]['fields'][number]) =>
      `${textIn(call.language, label)}: ${before || '-'} → ${after || '-'}`
    const v2 = changes.map(({ fields, createTime, user_id }) => {
      return { targetid: id, content: fields.map(line).join('; '), createTime, userName: userName(user_id) }
    })
    return data({ v1: { list: [], infokeys: [] }, v2 })
  },

  /** The customer whose name was chosen stays, and gets all records of the other one. */
  'company/mergeCompany'(call) {
    const { id1, id2, data: chosen = {} } = call.args
    const pair = [editableCompany(call, id1), editableCompany(call, id2)]
    if (pair[0].id === pair[1].id) refuse('请选择两个不同的客户')
    if (pair[0].user_id !== pair[1].user_id) refuse('同一个负责人的两个客户才能合并')
    // If both have the same name, the first one stays.
    const main = pair.find(({ name }) => name === chosen.name) ?? refuse('参数错误')
    const other = pair.find((company) => company !== main)!
    // `changeCompany` checks the level again, but only after the other customer is removed. A
    // refusal has to come before the first write.
    checkLevel(call, main, chosen, other)
    // The other customer's contacts go behind those of main: if main has 3, they get places 3, 4
    // and so on. They are looked up by the other's id, so this comes before the rows move.
    const place = contactsOf(main.id).length
    contactsOf(other.id).forEach(({ id }, index) => contacts.save({ id, place: place + index }))
    companies.remove(other.id)
    moveCustomerRows(other.id, main.id)
    const followed = companyProducts.filter(({ company_id }) => company_id === main.id)
    // Both may have followed the same product. Of the product ids 4, 9, 4 the third link goes, as
    // 4 was first found at index 0.
    const duplicates = followed.filter(
      ({ productid }, index) => followed.findIndex((link) => link.productid === productid) < index,
    )
    companyProducts.remove(duplicates.map(({ id }) => id))
    // Later entries win: the user's choices replace the merged values, and the phone rule replaces
    // a chosen phone.
    changeCompany(call, main, {
      ...mergedOtherFields(main, other, chosen.country_id),
      ...Object.fromEntries(mergeFields.filter((field) => field in chosen).map((field) => [field, chosen[field]])),
      // If the pool hides phone numbers from the user, he can't have chosen one.
      ...(!maySeePhone(call, main) && { phone: main.phone || other.phone }),
      shareids: union(main.shareids, other.shareids),
      fouceids: union(main.fouceids, other.fouceids),
      payName: union(main.payName, other.payName),
      creditLimit: Math.max(main.creditLimit, other.creditLimit),
      gmt_create: earliest(main.gmt_create, other.gmt_create),
    })
    return done()
  },
})
