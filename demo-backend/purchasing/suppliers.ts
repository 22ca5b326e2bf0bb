import type { SupplierDetail } from '../../src/purchasing/purchasing.types'
import { actions, data, refuse } from '../actions'
import { supplierRow } from '../flow/lists/purchases'
import { supplierContacts, suppliers } from '../flow/records'

const supplierOf = (id: unknown) => suppliers.get(id) ?? refuse('供应商不存在或已被删除')

function supplierDetail(id: unknown): SupplierDetail {
  const supplier = supplierRow(supplierOf(id))
  const contactlist = supplierContacts.by('supplierid', supplier.id)
  return { supplier, contactlist: contactlist.toSorted((one, other) => one.place - other.place) }
}

actions({
  'supplier/getDetailbyid': ({ id }) => data(supplierDetail(id)),
})
