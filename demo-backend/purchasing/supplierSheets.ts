/*
 * Moves suppliers and their contacts between the database and sheets: an import, an export of all
 * suppliers and a template file, with one column list for all three. A sheet row holds a supplier
 * and at most one contact, so a supplier with several contacts takes several rows. The import
 * turns each group of such rows back into one supplier with a list of contacts and hands both to
 * `storeSupplier` and `storeContacts`.
 */
import type { Supplier, SupplierContact } from '../../src/purchasing/purchasing.types'
import { supplierTypes } from '../../src/purchasing/suppliers/supplierTypes'
import { actions, pages } from '../actions'
import { countries, countryColumn } from '../countries'
import { suppliers } from '../flow/records'
import { completion, toRecord, type FieldColumn } from '../completing'
import { importRows, templateFile } from '../imports'
import { exportSheet } from '../sheets'
import { contactsOf, storeContacts, storeSupplier, suppliersNamed } from './suppliers'

const supplierFields: FieldColumn<Supplier>[] = [
  { title: '公司名', also: ['供应商名称', 'company name'], field: 'companyName', required: true, width: 36 },
  { title: '简称', field: 'name' },
  { title: '编码', field: 'supplierCode', holds: 'text' },
  { title: '类型', field: 'type', values: () => supplierTypes },
  { title: '级别', field: 'level' },
  { ...countryColumn, field: 'country_name', required: true },
  { title: '公司电话', field: 'companyPhone' },
  { title: '产品', field: 'product', width: 24 },
  { title: '网址', field: 'website', width: 30 },
  { title: '详细地址', field: 'address', width: 36 },
]
const contactFields: FieldColumn<SupplierContact>[] = [
  { title: '联系人', field: 'name' },
  { title: '邮箱', field: 'email', width: 30, holds: 'address' },
  { title: '职位', field: 'position' },
  { title: '手机号', field: 'phone' },
]
/**
 * The export fills its cells by position, supplier fields before contact fields, so this order has
 * to match the rows built there.
 */
const columns = [...supplierFields, ...contactFields]

actions({
  /** Rows with the same company become one supplier. If it exists already, it gets the contacts and fields that it lacks. */
  'supplier/import'(call) {
    call.need('buy', 'manageSuppliers')
    return importRows(call, { columns, kind: 'supplierImport', shared: supplierFields }, (row, further) => {
      const supplier = toRecord(supplierFields, row, ...further)
      // A row without any contact data gives a record of blank fields. It is dropped here, so that
      // it isn't counted in the message.
      const sent = [row, ...further]
        .map((sheetRow) => toRecord(contactFields, sheetRow))
        .filter((contact) => Object.values(contact).some(Boolean))
      // The sheet has the country's name, but storing needs its code. The name has to equal a
      // `countryCname` exactly, as the lookup has no fallback.
      const { code } = countries.find(({ countryCname }) => countryCname === supplier.country_name)!
      return () => {
        // Looked up inside the returned function, so it sees the suppliers as they are when that
        // function runs, not when the row is read.
        const [existing] = suppliersNamed(supplier.companyName)
        if (!existing) {
          storeContacts(storeSupplier({ ...supplier, country_code: code }, call).id, sent)
          return ['{}：导入成功，{}个联系人', supplier.companyName, sent.length]
        }
        const { missingFields, mergePeople, summary } = completion(call)
        const former = contactsOf(existing.id)
        const contacts = mergePeople(former, sent, contactFields)
        const fields = missingFields(existing, supplier, supplierFields)
        // Skipped if nothing is missing, or the supplier would get a new update time and user
        // without a change.
        if (Object.keys(fields).length) storeSupplier({ ...existing, ...fields }, call)
        // `storeContacts` deletes contacts that aren't in its list, so the merged list has to
        // include the former ones. With 2 former and 3 merged contacts, the message reports 1 new
        // one.
        storeContacts(existing.id, contacts)
        return ['{}：已有此供应商，新增{}个联系人{}', supplier.companyName, contacts.length - former.length, summary()]
      }
    })
  },

  'supplier/exportAllSupplier'(call) {
    call.need('buy', 'manageSuppliers')
    return exportSheet(
      call,
      '供应商',
      columns,
      suppliers.rows.flatMap((supplier) => {
        const contacts = contactsOf(supplier.id)
        // A supplier without contacts still gets one row, with blank contact cells. One with 3
        // contacts gets 3 rows that repeat his own fields.
        return (contacts.length ? contacts : [undefined]).map((contact) => [
          ...supplierFields.map(({ field }) => supplier[field]),
          ...contactFields.map(({ field }) => contact?.[field]),
        ])
      }),
    )
  },
})

pages({
  'assets/沃岚德供应商导入标准模板.xlsx': () => templateFile('沃岚德供应商导入标准模板.xlsx', columns),
})
