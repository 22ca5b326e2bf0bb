/*
 * Stores suppliers with their contacts and logs changes to their fields. An edit passes through
 * `storeSupplier` first and `storeContacts` second, because contacts are stored under the
 * supplier's id; the sheet import takes the same path. Names are compared in normalized form, and
 * the check while typing a name and the one on saving share `nameHolder`, so they give the same
 * answer.
 */
import dayjs from 'dayjs'
import type { Supplier, SupplierContact, SupplierDetail } from '../../src/purchasing/purchasing.types'
import { actions, data, done, refuse, type Call } from '../actions'
import { countryByCode } from '../countries'
import { chinaCities } from '../customers/cities'
import { changedFields } from '../flow/changes'
import { labelsOf, parseForm } from '../flow/forms'
import { supplierRow } from '../flow/lists/purchases'
import {
  invoices,
  payapplies,
  purchases,
  supplierAccounts,
  supplierContacts,
  supplierProducts,
  suppliers,
  type Change,
  type Stored,
} from '../flow/records'
import { normalized } from '../lists'
import { userName } from '../people'
import { collection, type Row } from '../records'
import { textIn } from '../texts'
import { now } from '../time'
import { worded } from '../wording'

const changes = collection<{ supplierid: number; user_id: number; createTime: string; fields: Change[] } & Row>(
  'supplierChanges',
)

/**
 * The fields taken from a request, and also the basis of the logged ones. `country_name` is
 * missing on purpose: `storeSupplier` derives it from `country_code`.
 */
export const emptySupplier = {
  companyName: '',
  name: '',
  level: '',
  supplierCode: '',
  evaluationScore: '',
  type: '' as Supplier['type'],
  companyPhone: '',
  product: '',
  sourcePlace: '',
  country_code: 'CN',
  firstArea: '',
  secondArea: '',
  city: '',
  website: '',
  address: '',
  remark: '',
}
/**
 * Has no `id`, `supplierid` or `place`, because `storeContacts` sets these itself.
 */
export const emptyContact = { name: '', email: '', position: '', phone: '', wechat: '', qq: '', remark: '' }
/**
 * Start values for a new supplier only. The form doesn't contain these fields, so an edit keeps
 * what is stored.
 */
const noInvoiceHead = { idrawer: '', itaxpayerno: '', iaddress: '', ibank: '', iphone: '', iaccount: '' }

/** Fields in the log of changes, with their names. */
const loggedFields = labelsOf(emptySupplier, {
  name: '简称',
  companyPhone: '公司电话',
  firstArea: '区域',
  address: '详细地址',
})

export const supplierOf = (id: unknown) => suppliers.get(id) ?? refuse('供应商不存在或已被删除')
/**
 * `storeContacts` numbers the places from 0, so the contact at the top comes first.
 */
export const contactsOf = (id: number) =>
  supplierContacts.by('supplierid', id).toSorted((one, other) => one.place - other.place)
/** The suppliers with this name; if some are written exactly like this, only these. */
export function suppliersNamed(name: unknown) {
  const searchedName = normalized(name)
  const namesakes = suppliers.filter(({ companyName }) => normalized(companyName) === searchedName)
  // Of two namesakes, one written exactly as asked wins, so an import completes that supplier and
  // not the other.
  const written = namesakes.filter(({ companyName }) => companyName === name)
  return written.length ? written : namesakes
}
/** The supplier because of whom another one can't take this name. Two may have one name since earlier: both can keep it. */
function nameHolder(name: string, id: unknown) {
  const former = suppliers.get(id)
  // Without a former record, as for a new supplier, any namesake blocks the name.
  return former && normalized(former.companyName) === normalized(name) ? undefined : suppliersNamed(name)[0]
}

const detailOf = (supplier: Stored<Supplier>): SupplierDetail => ({
  supplier: supplierRow(supplier),
  contactlist: contactsOf(supplier.id),
})

/**
 * Creates a supplier if `sent` has no id, and otherwise updates that one. Everything that can be
 * refused is checked before the save, so a refused request stores nothing. Permissions are left to
 * the caller.
 */
export function storeSupplier(sent: Partial<Supplier>, { user }: Pick<Call, 'user'>): Stored<Supplier> {
  const form = parseForm(emptySupplier, sent)
  const previous = sent.id ? supplierOf(sent.id) : undefined
  if (!form.companyName.trim()) refuse('请输入公司名称')
  const sameName = nameHolder(form.companyName, previous?.id)
  if (sameName) refuse('供应商{}已存在', sameName.companyName)
  const country = countryByCode(form.country_code) ?? refuse('参数错误')
  // Has to be read before the save, which replaces the values that the log shows as the former
  // ones.
  const former = previous && suppliers.asStored(previous.id)
  // Later entries win: the stored record supplies the id and the fields outside the form, then the
  // form replaces its own fields. The country's name is set last, so that it fits the code.
  const stored = suppliers.save({
    ...(previous ?? noInvoiceHead),
    ...form,
    country_name: country.countryCname,
    updateTime: now(),
    updateUserid: user.id,
  } satisfies Omit<Supplier, 'id'>)
  // A new supplier has no former values, so only edits are logged, and only if a logged field
  // changed.
  const fields = former ? changedFields([former, suppliers.asStored(stored.id)], loggedFields) : []
  if (fields.length) changes.add({ supplierid: stored.id, user_id: user.id, createTime: now(), fields })
  return stored
}

/** Notes that a supplier has this product. His price is still missing. */
export const linkSupplier = (supplierid: number, productid: number) =>
  supplierProducts.add({
    supplierid,
    productid,
    price: null,
    deliveryDay: null,
    remark: '',
    priceUpdateTime: '',
    createTime: dayjs().unix(),
  })

/** Stores a supplier's contacts in this order. Deletes his other contacts, and leaves out empty ones. */
export function storeContacts(supplierid: number, list: Partial<SupplierContact>[]) {
  const storedContacts = supplierContacts.by('supplierid', supplierid)
  // An id counts only if it belongs to this supplier; otherwise the contact is added as a new one,
  // and another supplier's contact stays untouched. The id is left out of the test for empty
  // contacts, so a stored contact whose fields were all cleared is dropped here and deleted below.
  const filled = list
    .map((sent) => ({
      ...parseForm(emptyContact, sent),
      id: storedContacts.find(({ id }) => id === Number(sent.id))?.id,
    }))
    .filter(({ id: _id, ...fields }) => Object.values(fields).some(Boolean))
  // Places are counted after the empty contacts are gone: if the second of three is empty, the
  // others get 0 and 1.
  const keptIds = filled.map(
    (contact, place) => supplierContacts.save({ ...contact, supplierid, place } satisfies SupplierContact).id,
  )
  // An empty list deletes all contacts of the supplier, so callers have to pass every contact to
  // keep, not just the changed ones.
  supplierContacts.remove(storedContacts.filter(({ id }) => !keptIds.includes(id)).map(({ id }) => id))
}

actions({
  'setting/getChinaArea': () => data(worded(chinaCities)),
  'supplier/getLevel': () => data([...new Set(['A', 'B', 'C', ...suppliers.rows.flatMap(({ level }) => level || [])])]),
  'supplier/getDetailbyid'({ id, need }) {
    need('buy', 'manageSuppliers')
    return data(detailOf(supplierOf(id)))
  },

  /** "ok", or the reason why the name can't be used. */
  'supplier/checkSupplierName'({ args, language }) {
    const sameName = nameHolder(args.name, args.id)
    return data(sameName ? textIn(language, '供应商{}已存在', sameName.companyName) : 'ok')
  },
  'supplier/addSupplierandContact'(call) {
    call.need('buy', 'manageSuppliers')
    // The id is cleared, so that this action can't overwrite an existing supplier.
    const supplier = storeSupplier({ ...call.args.supplier, id: undefined }, call)
    storeContacts(supplier.id, call.args.contacts ?? [])
    return data(supplierRow(supplier))
  },
  'supplier/editSupplier'(call) {
    call.need('buy', 'manageSuppliers')
    // `supplierOf` refuses a missing or unknown id. Without it, a request lacking the id would
    // create a supplier.
    const { id } = storeSupplier({ ...call.args.supplier, id: supplierOf(call.args.supplier?.id).id }, call)
    storeContacts(id, call.args.contactlist ?? [])
    return done()
  },
  'supplier/setContactToTop'({ id, need }) {
    need('buy', 'manageSuppliers')
    const contact = supplierContacts.get(id) ?? refuse('记录不存在或已被删除')
    const others = contactsOf(contact.supplierid).filter((other) => other.id !== id)
    // The others have to be passed too, or they would be deleted. If the third of three contacts
    // is chosen, it gets place 0 and the former first and second get 1 and 2.
    storeContacts(contact.supplierid, [contact, ...others])
    return done()
  },

  'supplier/delSupplier'({ id, need }) {
    need('buy', 'manageSuppliers')
    const { companyName } = supplierOf(id)
    // Checked before the first removal, so that a refusal leaves the supplier complete.
    if ([purchases, payapplies, invoices].some((documents) => documents.find(({ supplierid }) => supplierid === id))) {
      refuse('{}已有采购、付款或发票记录，不能删除', companyName)
    }
    for (const rows of [supplierContacts, supplierAccounts, supplierProducts]) {
      rows.remove(rows.filter(({ supplierid }) => supplierid === id).map((row) => row.id))
    }
    suppliers.remove(id)
    return done()
  },
  'supplier/getChangeRecord'({ id, language, need }) {
    need('buy', 'manageSuppliers')
    // Labels are translated when the log is read, so it follows the reader's language. Empty
    // values appear as a dash: a level set from blank to A ends in "- → A".
    const line = ({ label, before, after }: Change) => `${textIn(language, label)}: ${before || '-'} → ${after || '-'}`
    return data(
      changes
        .by('supplierid', id)
        .map(({ user_id, createTime, fields }) => ({
          userName: userName(user_id),
          createTime,
          content: fields.map(line).join('; '),
        }))
        .reverse(),
    )
  },
})
