import type { Supplier, SupplierContact } from '../../src/purchasing/purchasing.types'
import { groupBy } from '../../src/foundation/util/lists'
import { actions, data, pages } from '../actions'
import { countries } from '../countries'
import { importLog } from '../customers/sheets'
import { suppliers } from '../flow/records'
import { exported, readRows, templateFile, type SheetColumn, type SheetRow } from '../sheets'
import { textIn } from '../texts'
import { contactsOf, storeContacts, storeSupplier, supplierNamed } from './suppliers'

interface Field<T> extends SheetColumn {
  field: keyof T
}
const supplierFields: Field<Supplier>[] = [
  { title: '公司名', field: 'companyName', required: true, width: 36 },
  { title: '简称', field: 'name' },
  { title: '编码', field: 'supplierCode' },
  { title: '类型', field: 'type', values: () => ['供货商', '物流商', '其他'] },
  { title: '级别', field: 'level' },
  {
    title: '国家地区',
    field: 'country_name',
    required: true,
    values: () => countries.map(({ countryCname }) => countryCname),
  },
  { title: '公司电话', field: 'companyPhone' },
  { title: '产品', field: 'product', width: 24 },
  { title: '网址', field: 'website', width: 30 },
  { title: '详细地址', field: 'address', width: 36 },
]
const contactFields: Field<SupplierContact>[] = [
  { title: '联系人', field: 'name' },
  { title: '邮箱', field: 'email', width: 30 },
  { title: '职位', field: 'position' },
  { title: '手机号', field: 'phone' },
]
const columns = [...supplierFields, ...contactFields]

const record = <T>(fields: Field<T>[], { cells }: SheetRow) =>
  Object.fromEntries(fields.map(({ title, field }) => [field, cells[title] ?? ''])) as T

actions({
  /** Rows of one company make one supplier; one that is known gets their contacts. */
  async 'supplier/import'(call) {
    call.need(801, 804)
    const { lines, write } = importLog(call, 18)
    const groups = groupBy(
      (await readRows(call.files, columns)).map((row) => ({ ...row, name: row.cells.公司名 || `#${row.number}` })),
      'name',
      true,
    )
    for (const rows of Object.values(groups)) {
      const [{ number }] = rows
      const given = record(supplierFields, rows[0])
      const known = supplierNamed(given.companyName)
      const own = known ? contactsOf(known.id) : []
      const contacts = rows
        .map((row) => record(contactFields, row))
        .filter(
          ({ email, name }) => (email || name) && !own.some((one) => (email ? one.email === email : one.name === name)),
        )
      const country = countries.find(({ countryCname, countryEname }) =>
        [countryCname, countryEname].includes(given.country_name),
      )
      if (!given.companyName) write('第{}行：缺少{}', number, textIn(call.language, '公司名'))
      else if (!country) write('第{}行：“{}”不存在', number, given.country_name)
      else {
        const { id } = known ?? storeSupplier({ ...given, country_code: country.code }, call)
        storeContacts(id, [...own, ...contacts])
        const text = known ? '{}：已有此供应商，新增{}个联系人' : '{}：导入成功，{}个联系人'
        write(text, given.companyName, contacts.length)
      }
    }
    return data(lines)
  },

  'supplier/exportAllSupplier': (call) =>
    exported(
      call,
      '供应商',
      columns,
      suppliers.rows.flatMap((supplier) => {
        const contacts = contactsOf(supplier.id)
        return (contacts.length ? contacts : [undefined]).map((contact) => [
          ...supplierFields.map(({ field }) => supplier[field]),
          ...contactFields.map(({ field }) => contact?.[field]),
        ])
      }),
    ),
})

pages({
  'assets/沃岚德供应商导入标准模板.xlsx': () => templateFile('沃岚德供应商导入标准模板.xlsx', columns),
})
