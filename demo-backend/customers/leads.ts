/*
 * Lists, exports, adds, edits, deletes, transfers and imports leads, within the leads of the
 * caller's staff: handlers reach stored leads through leadsOf or an index built from it. New
 * records are tested by fault, cut down by only and passed through heedRefusal before they are
 * stored. Duplicates are found in two ways: leadAdder turns them away when a list is added, while
 * leadIndex finds the lead that an imported row may complete. Both keep their index up to date
 * while leads are stored.
 */
import type { LeadQuery, UnfamiliarContact } from '../../src/customers/customers.types'
import { isAddress } from '../../src/foundation/util/texts'
import { actions, data, done, pages, refuse, type Call } from '../actions'
import { countryNamed } from '../countries'
import { heedRefusal, marksMatch } from '../devletters/refusals'
import { selectedPeople } from '../flow/lists/conditions'
import { groupsOf } from '../lists'
import { staffOf, worksAs } from '../people'
import { idList, pageOf } from '../records'
import { users } from '../seed/organisation'
import { completion, differ, peopleIndex, toRecord, type FieldColumn } from '../completing'
import { importRows, templateFile } from '../imports'
import { exportSheet } from '../sheets'
import { textIn } from '../texts'
import { now } from '../time'
import { matchesSearch, plainName, siteOf } from './companyMatch'
import { leads, type Lead } from './records'
import { isSameText } from './save'

/**
 * One table serves the template, the import, the export and, through `fields`, the choice of what
 * is stored, so a column added here takes effect in all of them.
 */
const columns: FieldColumn<UnfamiliarContact>[] = [
  { title: '公司名', also: ['company name'], field: 'company_name', required: true, width: 32 },
  { title: '网址', field: 'web', width: 28 },
  { title: '邮箱', field: 'email', width: 30, holds: 'address' },
  { title: '联系人', also: ['contact person', 'contact name'], field: 'contact_person' },
  { title: '手机号', also: ['手机', '电话'], field: 'phone' },
  { title: '职位', field: 'position' },
  { title: '标签', field: 'label' },
  { title: '数据来源', field: 'engine' },
  { title: '国别', also: ['国家地区', '国家'], field: 'country', find: (name) => countryNamed(name) ?? name },
  { title: '产品', field: 'product' },
  { title: 'Linkedin', field: 'linkedin' },
  { title: 'Facebook', field: 'facebook' },
  { title: 'Whatsapp', field: 'whatsapp' },
  { title: 'Instagram', field: 'instagram' },
  { title: '星级', field: 'star' },
  { title: '备注', field: 'remark', width: 30 },
]
const fields: (keyof UnfamiliarContact)[] = [
  ...columns.map(({ field }) => field),
  'effect',
  'source_type',
  'back_email',
  'unsubscribe',
]

/** Columns that can be changed for many leads at once. */
const batchColumns: Record<string, keyof UnfamiliarContact> = {
  公司名: 'company_name',
  标签: 'label',
  产品: 'product',
  数据来源: 'engine',
}

const fault = ({ company_name, email, web }: UnfamiliarContact) => {
  if (!company_name && !email && !web) return '公司名，邮箱，网址至少存在一个才能保存成陌生客户'
  return email && !isAddress(email) ? '邮箱格式输入不正确' : ''
}

/**
 * Copies listed fields only, so that an `id` or `user_id` in a request can't get into the record.
 * An absent field stays absent, and null becomes an empty text. `country` is taken out first,
 * because it is stored under the name that countryNamed finds, or as written if it finds none.
 */
const only = ({ country, ...record }: UnfamiliarContact): UnfamiliarContact => ({
  ...Object.fromEntries(
    fields.filter((field) => field in record).map((field) => [field, record[field as keyof typeof record] ?? '']),
  ),
  ...(country !== undefined && { country: countryNamed(country) ?? country }),
})

function checked(record: UnfamiliarContact): UnfamiliarContact {
  if (fault(record)) refuse(fault(record))
  return only(record)
}

export function leadsOf(user: Call['user']): Lead[] {
  const staff = staffOf(user)
  return leads.filter(({ user_id }) => staff.has(user_id))
}

const ownLead = (call: Call, id: unknown): Lead =>
  leadsOf(call.user).find((lead) => lead.id === Number(id)) ?? refuse('陌生客户不存在或已被删除')

/** The leads of the caller's staff with the ids of the request. */
export function requestedLeads(call: Call): Lead[] {
  const wanted = idList(call.args.ids)
  return leadsOf(call.user).filter(({ id }) => wanted.includes(id))
}

/**
 * Owner and times come after the spread, so no value of the record can replace them. The list
 * relies on `gmt_create` for its order and its period.
 */
const add = ({ user }: Call, record: UnfamiliarContact) =>
  leads.add({ ...heedRefusal(only(record)), user_id: user.id, gmt_create: now(), last_sendmail: '' })

/**
 * Splits at Chinese and Latin commas: 'Sales, ,CEO，' gives 'sales' and 'ceo'. Empty parts have to
 * go, as every position contains an empty text.
 */
const words = (text?: string) =>
  (text ?? '')
    .toLowerCase()
    .split(/[，,]/)
    .map((word) => word.trim())
    .filter(Boolean)

/**
 * Compares two records of a company: people by name and address, records without a person by the site, if there is one.
 */
const isSame = (record: UnfamiliarContact, lead: Lead) =>
  record.contact_person || record.email
    ? isSameText(record.contact_person, lead.contact_person) && isSameText(record.email, lead.email)
    : !record.web || siteOf(record.web) === siteOf(lead.web ?? '')

/** Creates a function that adds a lead, or returns false if the same one exists. */
function leadAdder(call: Call) {
  const byCompany = groupsOf(leadsOf(call.user), ({ company_name }) => plainName(company_name))
  return (record: UnfamiliarContact) => {
    const leadsOfCompany = byCompany.get(plainName(record.company_name)) ?? []
    if (leadsOfCompany.some((lead) => isSame(record, lead))) return false
    // Puts the new lead into the map too, so that a second copy of it later in the same list is
    // turned away.
    byCompany.set(plainName(record.company_name), [...leadsOfCompany, add(call, record)])
    return true
  }
}

const hasPerson = ({ contact_person, email }: UnfamiliarContact) => !!(contact_person || email)
const personOf = ({ contact_person: name, email, phone, whatsapp, company_name, web }: UnfamiliarContact) => {
  return { name, email, phone, whatsapp, company: plainName(company_name), site: siteOf(web ?? '') }
}

/** The leads of the caller's staff, among which the rows of a sheet are searched. */
function leadIndex({ user }: Call) {
  const people = peopleIndex((id) => leads.get(id) && personOf(leads.get(id)!))
  const byCompany = new Map<string, number[]>()
  // Runs for each stored lead at first, then after each row that stores something. A completed
  // lead is entered again under its company, which makes no difference to find, as it takes the
  // first match.
  function add(lead: Lead) {
    people.add(lead.id)
    const company = plainName(lead.company_name)
    byCompany.set(company, [...(byCompany.get(company) ?? []), lead.id])
  }
  for (const lead of leadsOf(user)) add(lead)

  /** A lead without a person may become that of the row, unless he has another phone number. */
  function find(record: UnfamiliarContact): Lead | undefined {
    const found = hasPerson(record) && people.find(personOf(record))
    if (found) return leads.get(found)
    const ofCompany = (byCompany.get(plainName(record.company_name)) ?? []).flatMap((id) => leads.get(id) ?? [])
    // Sites exclude a lead only if both sides have one and they differ.
    const ofSite = ofCompany.filter(({ web }) => !record.web || !web || siteOf(record.web) === siteOf(web))
    const nameless = ofSite.filter((lead) => !hasPerson(lead))
    // A row without a person prefers a lead without one, but accepts a lead with a person too, so
    // that the company isn't added again.
    if (!hasPerson(record)) return nameless[0] ?? ofSite[0]
    return nameless.find((lead) => !differ(['phone', 'whatsapp'], personOf(lead), personOf(record)))
  }
  return { add, find }
}

function foundLeads(call: Call): Lead[] {
  const query = call.args as LeadQuery
  const positions = words(query.position)
  const owners = selectedPeople(call.args.belongtype, call.args.belongid, call.user)
  const limit = Number(query.limit) || Infinity
  const counts = new Map<string, number>()
  // The country test is turned round by `!==`: with countryInvert '1', a lead of the country gives
  // true !== true and is left out, while a lead of another gives false !== true and stays.
  const matching = leadsOf(call.user).filter((lead) => {
    // A lead without a star counts as 0. Periods compare the first ten characters of the creation
    // time as text, so both end days are included.
    return (
      matchesSearch(query.keyword, lead.email, lead.company_name, lead.product, lead.web) &&
      (!query.companyName || lead.company_name === query.companyName) &&
      (!query.country || (lead.country === query.country) !== (query.countryInvert === '1')) &&
      (!query.star?.length || query.star.some((star) => Number(star) === Number(lead.star || 0))) &&
      (!query.label || lead.label === query.label) &&
      (!query.engine || lead.engine === query.engine) &&
      (!positions.length || positions.some((position) => lead.position?.toLowerCase().includes(position))) &&
      (!query.effect ||
        (query.effect === '排除无效' ? lead.effect !== '无效' : (lead.effect || '未知') === query.effect)) &&
      marksMatch(lead.back_email, query.back_email) &&
      marksMatch(lead.unsubscribe, query.unsubscribe) &&
      (!query.startdate || lead.gmt_create!.slice(0, 10) >= query.startdate) &&
      (!query.enddate || lead.gmt_create!.slice(0, 10) <= query.enddate) &&
      (!owners || owners.has(lead.user_id))
    )
  })
  // `sortBy` holds the direction and the other parameter the column. Without `sortBy` the newest
  // leads come first; an unknown column sorts by creation time too.
  const column = query.sortBy ? (query.orderby ?? query.orderBy) : undefined
  const key = ({ star, gmt_create, last_sendmail }: Lead) =>
    column === 'star' ? Number(star || 0) : column === 'last_sendmail' ? (last_sendmail ?? '') : gmt_create!
  const direction = query.sortBy?.startsWith('asc') ? 1 : -1
  // The limit per company must come after the sort, so that it keeps the first leads in the chosen
  // order: with a limit of 2, the third lead of a company is dropped. Ids decide between equal
  // keys.
  return matching
    .sort((one, other) => direction * (key(one) < key(other) ? -1 : key(one) > key(other) ? 1 : one.id - other.id))
    .filter(({ company_name }) => {
      // Leads without a company name don't belong together, so they aren't counted.
      if (!company_name) return true
      counts.set(company_name, (counts.get(company_name) ?? 0) + 1)
      return counts.get(company_name)! <= limit
    })
}

actions({
  'Unfamiliar/getlist': (call) => data(pageOf(foundLeads(call), { size: 100, ...call.args })),

  async 'Unfamiliar/exportlist'(call) {
    const rows = foundLeads(call).map((lead) => columns.map(({ field }) => lead[field]))
    return exportSheet(call, '陌生客户', columns, rows)
  },

  'Unfamiliar/add'(call) {
    const { id } = call.args
    if (!id) return data(add(call, checked(call.args)))
    const former = ownLead(call, id)
    // The stored lead is merged in before the test, so a request with a single changed field can
    // pass. `checked` drops the id, which is therefore added again.
    return data(leads.save({ ...heedRefusal(checked({ ...former, ...call.args }), former), id: Number(id) }))
  },

  /** Answers with the number of new leads. Records with a fault aren't stored, and neither are existing ones. */
  'Unfamiliar/addList'(call) {
    const list: UnfamiliarContact[] = call.args.contacts ?? []
    const addNew = leadAdder(call)
    // addNew stores the record while the filter runs, so the fault has to be tested first.
    return data(list.filter((record) => !fault(record) && addNew(record)).length)
  },

  /** The answer has no data if the lead was deleted. */
  'Unfamiliar/getDetail': (call) => data(leadsOf(call.user).find(({ id }) => id === call.id)),

  /** Deletes one lead by its id, or all leads of a company by its name. */
  'Unfamiliar/delUnfamiliarContact'(call) {
    const { id, name } = call.args
    // An id takes precedence over a name. Without either nothing is deleted: `!!name` keeps an
    // empty name from matching all leads that have an empty company name.
    const gone = leadsOf(call.user).filter((lead) =>
      id ? lead.id === Number(id) : !!name && lead.company_name === name,
    )
    leads.remove(gone.map((lead) => lead.id))
    return done()
  },

  'Unfamiliar/delUnfamiliars'(call) {
    leads.remove(requestedLeads(call).map(({ id }) => id))
    return done()
  },

  'Unfamiliar/getLabelList': (call) =>
    data([...new Set(leadsOf(call.user).flatMap(({ label }) => (label ? [label] : [])))]),

  'Unfamiliar/batchUpdateInfo'(call) {
    const field = batchColumns[call.args.col] ?? refuse('参数错误')
    const chosen = requestedLeads(call)
    for (const { id } of chosen) leads.save({ id, [field]: String(call.args.value ?? '') })
    return data(chosen.length)
  },

  'Unfamiliar/transferCompanys'(call) {
    const receiver = users.get(call.args.receiveuserid)
    if (!receiver || !worksAs(receiver.id, 'sales')) refuse('请先选择接收人')
    const chosen = requestedLeads(call)
    for (const { id } of chosen) leads.save({ id, user_id: receiver.id })
    return data(textIn(call.language, '已将{}条陌生客户转移给{}', chosen.length, receiver.cname))
  },

  /** Existing leads get what they lack. */
  'Unfamiliar/importUnfamily2'(call) {
    const known = leadIndex(call)
    return importRows(call, { columns, kind: 'leadImport', wrap: (remark) => ({ remark }) }, (row) => {
      // The row is checked at once, but the search waits in the returned function, so that it uses
      // the index as it stands when that function is called.
      const record = checked(toRecord(columns, row))
      const name = record.company_name || record.email || record.web
      return () => {
        const lead = known.find(record)
        if (!lead) {
          known.add(add(call, record))
          return ['{}导入成功', name]
        }
        const { missingFields, summary } = completion(call)
        // A row without a person adds nothing to a lead that has one. If no field is left to fill
        // in, the row is refused as existing.
        const fields = hasPerson(record) || !hasPerson(lead) ? missingFields(lead, record, columns) : {}
        if (!Object.keys(fields).length) refuse('{}已存在{}', name, summary())
        known.add(leads.save({ ...heedRefusal({ ...lead, ...fields }, lead), id: lead.id }))
        return ['{}已存在{}', name, summary()]
      }
    })
  },
})

pages({
  'assets/沃岚德陌生客户导入模板.xlsx': () => templateFile('沃岚德陌生客户导入模板.xlsx', columns),
})
