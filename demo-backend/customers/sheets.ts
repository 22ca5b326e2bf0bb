import dayjs from 'dayjs'
import type { Company, CompanyContact } from '../../src/customers/customers.types'
import { actions, data, done, pages, refuse, type Call } from '../actions'
import { countries } from '../countries'
import { needCode, sendCode } from '../login'
import { isAdmin, staffOf, userName } from '../people'
import { push } from '../push'
import { companyLevels } from '../seed/organisation'
import { exported, readRows, templateFile, type SheetColumn, type SheetRow } from '../sheets'
import { textIn } from '../texts'
import { now } from '../time'
import { maySee } from './access'
import { chosenCompanies, withNames } from './list'
import { levelFault, log, roomOf } from './pool'
import { companies, contactsOf, dictionary, wordList, type StoredCompany } from './records'
import { byName, checkContacts, createCompany, same, storeContacts } from './save'
import { addSummary } from './timeline'
import { groupsOf } from '../lists'

interface Field<T> extends SheetColumn {
  field: keyof T
}

const words = (type: Parameters<typeof wordList>[0]) => () => wordList(type).map(({ name }) => name)
const companyFields: Field<Company>[] = [
  { title: '公司名', field: 'name', required: true, width: 36 },
  {
    title: '国家地区',
    field: 'countryName',
    required: true,
    values: () => countries.map(({ countryCname }) => countryCname),
  },
  { title: '级别', field: 'levelName', required: true, values: () => companyLevels.rows.map(({ name }) => name) },
  { title: '来源', field: 'source', required: true, values: words(4) },
  { title: '客户编码', field: 'companyCode' },
  { title: '品牌简称', field: 'brand' },
  { title: '城市', field: 'firstArea' },
  { title: '进展', field: 'jinzhan', values: words(2) },
  { title: '类型', field: 'type', values: words(3) },
  { title: '行业', field: 'industry', values: words(1) },
  { title: '网址', field: 'url', width: 30 },
  { title: '产品', field: 'product', width: 24 },
  { title: '电话', field: 'phone' },
  { title: '地址', field: 'address', width: 36 },
  { title: '备注', field: 'remark', width: 30 },
]
const contactFields: Field<CompanyContact>[] = [
  { title: '联系人', field: 'name' },
  { title: '邮箱', field: 'email', width: 30 },
  { title: '职位', field: 'position' },
  { title: '手机', field: 'phone' },
  { title: 'Whatsapp', field: 'whatsapp' },
]
const customerColumns = [...companyFields, ...contactFields]
const noteColumns: SheetColumn[] = [
  { title: '公司名', required: true, width: 36 },
  { title: '客户编码', required: true },
  { title: '内容', required: true, width: 60 },
  { title: '时间' },
]

const record = <T>(fields: Field<T>[], { cells }: SheetRow) =>
  Object.fromEntries(fields.map(({ title, field }) => [field, cells[title] ?? ''])) as T

/** Sends each line of an import's log at once and keeps it for the reply. */
export function importLog({ user, language }: Call, code: number, wrap = (line: string): unknown => line) {
  const lines: string[] = []
  const write = (text: string, ...values: unknown[]) => {
    const line = textIn(language, text, ...values)
    lines.push(line)
    push(user.id, { code, data: wrap(line) })
  }
  return { lines, write }
}

const missing = (columns: SheetColumn[], { cells }: SheetRow) =>
  columns.find(({ title, required }) => required && !cells[title])?.title

/** The record with the ids of its country and level; a text says what can't be found. */
function withIds(company: Company): Company | { unknown: string } {
  const country = countries.find(({ countryCname, countryEname }) =>
    [countryCname, countryEname].some((name) => same(name, company.countryName)),
  )
  const level = companyLevels.find(({ name }) => same(name, company.levelName))
  const source = dictionary.find(({ type, name }) => type === 4 && name === company.source)
  if (!country) return { unknown: company.countryName ?? '' }
  if (!level) return { unknown: company.levelName ?? '' }
  if (!source) return { unknown: company.source ?? '' }
  return { ...company, country_id: country.id, levelid: level.id }
}

/** Imports one customer with all its rows; false when it can't be taken. */
function importCustomer(call: Call, rows: SheetRow[], toPool: boolean, write: ReturnType<typeof importLog>['write']) {
  const [{ number }] = rows
  const lacking = missing(customerColumns, rows[0])
  if (lacking) return write('第{}行：缺少{}', number, textIn(call.language, lacking))
  const company = withIds(record(companyFields, rows[0]))
  if ('unknown' in company) return write('第{}行：“{}”不存在', number, company.unknown)
  const contacts = rows.map((row) => record(contactFields, row))
  const known = byName(company.name)
  if (known && (toPool || known.user_id !== call.user.id)) {
    return write('{}：客户已存在，负责人：{}', company.name, userName(known.user_id) || textIn(call.language, '公海'))
  }
  const { accepted, fails } = checkContacts(contacts, known?.id ?? 0, call.language)
  for (const fail of fails) write('{}：{}', company.name, fail)
  if (known) {
    storeContacts(known.id, [...contactsOf(known.id), ...accepted])
    write('{}：已有此客户，新增{}个联系人', company.name, accepted.length)
  } else if (!toPool && !roomOf(call.user)) {
    return write('{}最多可拥有{}个客户', call.user.cname, call.user.maxCompany)
  } else if (!toPool && levelFault(company.levelid, [call.user.id])) {
    return write(...levelFault(company.levelid, [call.user.id])!)
  } else {
    log(call, createCompany(company, accepted, toPool ? 0 : call.user.id).id, 'imported')
    write('{}：导入成功，{}个联系人', company.name, accepted.length)
  }
  return true
}

/** The customer that a row names by both its name and its code. */
function namedCompany({ user }: Call, { cells }: SheetRow): StoredCompany | undefined {
  const staff = staffOf(user)
  return companies.find(
    (company) =>
      same(company.name, cells.公司名) && same(company.companyCode, cells.客户编码) && maySee(user, company, staff),
  )
}

const momentOf = (text: string) => (text ? dayjs(text) : dayjs())

actions({
  async 'company/importCompany'(call) {
    const rows = await readRows(call.files, customerColumns)
    const { lines, write } = importLog(call, 15)
    const groups = groupsOf(rows, ({ cells, number }) => cells.公司名.toLowerCase() || `#${number}`)
    const taken = [...groups.values()].filter((group) => importCustomer(call, group, call.args.type === '公海', write))
    write('共{}个客户，成功{}个，失败{}个', groups.size, taken.length, groups.size - taken.length)
    return data(lines)
  },

  async 'company/importDynamics'(call) {
    const rows = await readRows(call.files, noteColumns)
    const { lines, write } = importLog(call, 16)
    const onlyCheck = String(call.args.checkResult) !== '0'
    const taken = rows.filter((row) => {
      const lacking = missing(noteColumns, row)
      if (lacking) return write('第{}行：缺少{}', row.number, textIn(call.language, lacking))
      const company = namedCompany(call, row)
      if (!company) return write('第{}行：找不到客户{}', row.number, row.cells.公司名)
      const time = momentOf(row.cells.时间)
      if (!time.isValid() || time.isAfter(dayjs(), 'day')) return write('第{}行：时间不正确', row.number)
      const gmt_create = row.cells.时间 ? time.format('YYYY-MM-DD HH:mm:ss') : now()
      const note = {
        companyid: company.id,
        type: 3,
        user_id: call.user.id,
        content: row.cells.内容,
        gmt_create,
      } as const
      if (!onlyCheck) addSummary(note)
      write(onlyCheck ? '第{}行：{}可以导入' : '第{}行：{}导入成功', row.number, company.name)
      return true
    })
    write('共{}行，成功{}行，失败{}行', rows.length, taken.length, rows.length - taken.length)
    return data(lines)
  },

  'manager/getVercodeWhenExportCompany'({ user, need }) {
    need(339)
    sendCode(user.email, 'export')
    return done()
  },

  async 'manager/exportAllCompany'(call) {
    const { args, user, need } = call
    need(339)
    if (!args.code) refuse('请先获取验证码')
    needCode(user.email, 'export', args.code)
    const pooled = isAdmin(user) && args.containsOpensea === 'true' ? chosenCompanies({ isOpen: 1 }, user) : []
    const rows = [...chosenCompanies({}, user), ...pooled].flatMap((company) => {
      const named = withNames(company)
      const fields = companyFields.map(({ field }) => named[field] as string)
      const contacts = contactsOf(company.id)
      return (contacts.length ? contacts : [undefined]).map((contact) => [
        ...fields,
        ...contactFields.map(({ field }) => contact?.[field] as string),
        company.isOpen ? '公海' : named.userName,
      ])
    })
    return exported(call, '客户', [...customerColumns, '负责人'], rows)
  },
})

pages({
  'assets/沃岚德客户导入模板.xlsx': () => templateFile('沃岚德客户导入模板.xlsx', customerColumns),
  'assets/沃岚德客户动态导入模板.xlsx': () => templateFile('沃岚德客户动态导入模板.xlsx', noteColumns),
})
