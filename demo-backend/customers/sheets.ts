/*
 * Moves customers and their follow-up notes between spreadsheets and the stored records. The
 * customer columns are defined once and serve the import, the blank template and the export, so a
 * change to them reaches all three. Both imports give importRows a callback that checks a row and
 * refuses it if need be, and that returns a second function for the storing. An imported customer
 * is looked up by name first and is then either created or completed. The export only runs with a
 * code that a separate call has sent before.
 */
import dayjs from 'dayjs'
import type { Company, CompanyContact } from '../../src/customers/customers.types'
import { actions, done, pages, refuse, type Call } from '../actions'
import { countries, countryColumn } from '../countries'
import { needCode, sendCode } from '../login'
import { isAdmin, staffOf, userName } from '../people'
import { companyLevels } from '../seed/organisation'
import { completion, toRecord, type FieldColumn } from '../completing'
import { importRows, templateFile, type ImportColumn, type SheetRow } from '../imports'
import { exportSheet } from '../sheets'
import { textIn } from '../texts'
import { mayChangeCompany, maySeeCompany } from './access'
import { changeCompany } from './changes'
import { companyRow, findCompanies } from './list'
import { checkCustomerLimit, checkLevelLimit, logOwnership } from './pool'
import { contactsOf, dictionaryEntries, summaries, type DictionaryField, type StoredCompany } from './records'
import { checkContacts, companiesNamed, createCompany, isSameText, similarityOf, storeContacts } from './save'
import { addNote } from './timeline'
import { shippedLastYear } from './times'

/**
 * Returns a function instead of a list, so the dictionary is read when the choices are asked for
 * and not once at start-up.
 */
const choicesOf = (field: DictionaryField) => () => dictionaryEntries(field).map(({ name }) => name)
const companyFields: FieldColumn<Company>[] = [
  { title: '公司名', also: ['客户名', 'company name'], field: 'name', required: true, width: 36 },
  { ...countryColumn, field: 'countryName', required: true },
  { title: '级别', field: 'levelName', required: true, values: () => companyLevels.rows.map(({ name }) => name) },
  { title: '来源', field: 'source', required: true, values: choicesOf('source') },
  { title: '客户编码', field: 'companyCode', holds: 'text' },
  { title: '品牌简称', field: 'brand' },
  { title: '城市', field: 'firstArea' },
  { title: '进展', field: 'jinzhan', values: choicesOf('jinzhan') },
  { title: '类型', field: 'type', values: choicesOf('type') },
  { title: '行业', field: 'industry', values: choicesOf('industry') },
  { title: '网址', field: 'url', width: 30 },
  { title: '产品', field: 'product', width: 24 },
  { title: '电话', field: 'phone' },
  { title: '地址', field: 'address', width: 36 },
  { title: '备注', field: 'remark', width: 30 },
]
const contactFields: FieldColumn<CompanyContact>[] = [
  { title: '联系人', also: ['contact person', 'contact name'], field: 'name' },
  { title: '邮箱', field: 'email', width: 30, holds: 'address' },
  { title: '职位', field: 'position' },
  { title: '手机', field: 'phone' },
  { title: 'Whatsapp', field: 'whatsapp' },
]
/**
 * The export fills its cells in this same order, company fields before contact fields, so the two
 * lists can't be swapped here alone.
 */
const customerColumns = [...companyFields, ...contactFields]
const noteColumns: ImportColumn[] = [
  { title: '公司名', also: ['客户名', 'company name'], required: true, width: 36 },
  { title: '客户编码', required: true },
  { title: '内容', required: true, width: 60 },
  { title: '时间', holds: 'day' },
]

/** Adds the ids of the country and the level, which the sheet names. */
const withIds = (company: Company): Company => ({
  ...company,
  country_id: countries.find(({ countryCname }) => countryCname === company.countryName)!.id,
  levelid: companyLevels.find(({ name }) => name === company.levelName)!.id,
})

/** The columns with the fields that are stored: of country and level, the ids. */
const storedFields = companyFields.map((column) => {
  // A row holds names, but the record refers to country and level by id. Comparing the ids tells
  // whether an existing customer lacks them; all other columns keep their field.
  const ids: Partial<Record<keyof Company, keyof Company>> = { countryName: 'country_id', levelName: 'levelid' }
  return { ...column, field: ids[column.field] ?? column.field }
})

/** The customer with the name and the code of a row. */
function namedCompany({ user }: Call, { cells }: SheetRow): StoredCompany | undefined {
  const staff = staffOf(user)
  // Several customers may share a name, so the code picks the right one. Customers that the caller
  // may not see are passed over and lead to the same answer as a missing one.
  return companiesNamed(cells.公司名).find(
    (company) => isSameText(company.companyCode, cells.客户编码) && maySeeCompany(user, company, staff),
  )
}

actions({
  /** Existing customers of the caller get the contacts and fields that they lack. */
  'company/importCompany'(call) {
    const toPool = call.args.type === '公海'
    // For the pool, an existing customer counts as the caller's if it is open and he may change
    // it; otherwise he must be its owner.
    const isOwn = (company: StoredCompany) =>
      toPool ? !!company.isOpen && mayChangeCompany(call.user, company) : company.user_id === call.user.id
    const rules = { columns: customerColumns, kind: 'customerImport' as const, shared: companyFields }
    return importRows(call, rules, (row, further, warn) => {
      const company = withIds(toRecord(companyFields, row, ...further))
      const namesakes = companiesNamed(company.name)
      const own = namesakes.filter(isOwn)
      // Among the caller's own namesakes the one spelled exactly like the sheet wins. Failing
      // that, the first one is completed.
      const existing = own.find(({ name }) => name === company.name) ?? own[0]
      // The name is taken, but by none of the caller's customers. An owner without a name is shown
      // as the pool.
      if (!existing && namesakes.length) {
        const owner = userName(namesakes[0].user_id) || textIn(call.language, '公海')
        refuse('{}：客户已存在，负责人：{}', company.name, owner)
      }
      // The limits concern new customers that get an owner. Completing an existing one or adding
      // to the pool skips them.
      if (!existing && !toPool) {
        checkCustomerLimit(call.user)
        checkLevelLimit(company.levelid, [call.user.id])
      }
      // The first row and its further rows each carry one contact, so a customer with three rows
      // sends three.
      const sent = [row, ...further].map((contactRow) => toRecord(contactFields, contactRow))
      const { accepted, fails } = checkContacts(sent, existing?.id ?? 0, call.language)
      // What precedes decides whether the row can be imported; creating and changing records waits
      // for this function.
      return () => {
        // A contact that fails only causes a warning. The customer is still stored, with the
        // accepted contacts.
        for (const fail of fails) warn('{}：{}', company.name, fail)
        if (!existing) {
          // Asked before the customer is created, so that he isn't compared with himself.
          const similarity = similarityOf(company.name, call)
          if (similarity) warn('{}：{}', company.name, similarity)
          logOwnership(call, createCompany(company, accepted, toPool ? 0 : call.user.id).id, 'imported')
          return ['{}：导入成功，{}个联系人', company.name, accepted.length]
        }
        const { missingFields, mergePeople, summary } = completion(call)
        // Read before the merged list is stored, because the answer counts the difference: 2
        // former and 3 merged contacts give 1 new one.
        const former = contactsOf(existing.id)
        const contacts = mergePeople(former, accepted, contactFields)
        // Only what missingFields returns is passed on as a change, so the sheet completes the
        // customer instead of replacing him.
        changeCompany(call, existing, missingFields(existing, company, storedFields))
        storeContacts(existing.id, contacts)
        return ['{}：已有此客户，新增{}个联系人{}', company.name, contacts.length - former.length, summary()]
      }
    })
  },

  'company/importDynamics': (call) =>
    importRows(call, { columns: noteColumns, kind: 'otherImport' }, (row) => {
      const { 公司名: name, 内容: content, 时间: written } = row.cells
      const company = namedCompany(call, row) ?? refuse('没有编码为“{}”的客户{}', row.cells.客户编码, name)
      const time = written ? dayjs(written) : dayjs()
      // Compared by day: a time later today passes, tomorrow is refused.
      if (time.isAfter(dayjs(), 'day')) refuse('时间不正确')
      // With a time, the same text at the same second is a duplicate. A cell with 2024-03-05 is
      // stored by addNote as 2024-03-05 00:00:00, so importing the sheet again finds it. Without a
      // time the note would get the current moment, which never repeats, so the same text on the
      // same day is enough.
      const isStored = summaries
        .by('companyid', company.id)
        .some((summary) => summary.content === content && time.isSame(summary.email_date, written ? 'second' : 'day'))
      if (isStored) refuse('{}已存在', content)
      return () => {
        // Only an explicit 0 stores the notes. If the argument is missing, the text compared is
        // "undefined" and the run stays a trial.
        const isTrial = String(call.args.checkResult) !== '0'
        if (isTrial) return ['{}可以导入', company.name]
        addNote(call, company.id, written, content)
        return ['{}导入成功', company.name]
      }
    }),

  'manager/getVercodeWhenExportCompany'({ user, need }) {
    need('exportCustomers')
    // The receiver and the purpose must be the same as in the export below, which checks the code
    // against both.
    sendCode(user.email || user.phone, 'export')
    return done()
  },

  async 'manager/exportAllCompany'(call) {
    const { args, user, need } = call
    need('exportCustomers')
    if (!args.code) refuse('请先获取验证码')
    needCode(user.email || user.phone, 'export', args.code)
    // Pool customers are added only for administrators who ask for them; the flag arrives as text,
    // not as a boolean.
    const pooled = isAdmin(user) && args.containsOpensea === 'true' ? findCompanies({ isOpen: 1 }, user) : []
    // Computed once for the whole export and handed to each row, since it goes through all
    // shipments.
    const shipped = shippedLastYear()
    const rows = [...findCompanies({}, user), ...pooled].flatMap((company) => {
      const named = companyRow(company, shipped)
      const fields = companyFields.map(({ field }) => named[field] as string)
      const contacts = contactsOf(company.id)
      // One row per contact, with the company fields repeated. The single undefined keeps a
      // customer without contacts in the sheet, as one row with empty contact cells; an empty list
      // would drop him.
      return (contacts.length ? contacts : [undefined]).map((contact) => [
        ...fields,
        ...contactFields.map(({ field }) => contact?.[field] as string),
        company.isOpen ? '公海' : named.userName,
      ])
    })
    return exportSheet(call, '客户', [...customerColumns, '负责人'], rows)
  },
})

// The templates use the columns that the imports read, so a filled-in template fits them.
pages({
  'assets/沃岚德客户导入模板.xlsx': () => templateFile('沃岚德客户导入模板.xlsx', customerColumns),
  'assets/沃岚德客户动态导入模板.xlsx': () => templateFile('沃岚德客户动态导入模板.xlsx', noteColumns),
})
