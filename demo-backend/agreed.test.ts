// @vitest-environment node
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { drawContract, formatContract } from '@build/calls'
import { expect, test } from 'vitest'
import { readAnswer } from '@/foundation/server/readAnswer'
import { fieldNames } from '@/foundation/util/fieldNames'
import { findAction } from './actions'
import { agreeOn, asAgreed, checkBody, watched } from './agreed'
// First, as the service loads them: some files of an area need each other.
import './areas'
import { callsOf, readContract, type Schema } from './contract'
import { menu } from './menu'
import { emptyCompany } from './customers/changes'
import { emptyContact as emptyPerson } from './customers/save'
import { emptyInvoice } from './finance/invoices'
import { emptyRequest, emptyTarget } from './finance/payments'
import { emptyReceipt } from './finance/receipts'
import { emptyProduct } from './products/save'
import { emptyPurchase, emptyPurchaseCost, emptyPurchaseLine } from './purchasing/save'
import { emptyContact, emptySupplier } from './purchasing/suppliers'
import { emptyAnswer, emptyInquiry, emptyLine } from './sales/inquiries'
import { emptyOffer, emptyOfferCost, emptyOfferLine } from './sales/save'
import { users } from './seed/organisation'
import { startService } from './service'
import { emptyWaybill, emptyWaybillLine } from './shipping/save'

/**
 * Registry keys have no slash in front, and an id in a path matches digits only. So
 * "/api/product/{id}/detail" is looked up as "api/product/1/detail".
 */
const actionAt = (path: string) => findAction(path.slice(1).replace(/\{\w+\}/g, '1'))
// All tests look at the new document: the stored one lacks fields that have just been added.
const contract = drawContract(readContract(), (path) => !!actionAt(path)?.open, menu)
// This has to run before any test: `asAgreed` and `checkBody` would otherwise load the stored
// document at their first call and miss fields that were just added.
agreeOn(contract)
const { calls, resolved } = callsOf(contract)

// Nothing shows a shipment's goods in English.
const { productEname: _, ...waybillLine } = emptyWaybillLine

/** The fields of the editors' empty forms, with the action whose answer fills the same form. */
const forms: [action: string, answer: object][] = [
  ['company/getCompanyAndContactList', { company: emptyCompany, customerList: [emptyPerson] }],
  ['product/1/detail', { product: emptyProduct }],
  ['supplier/getDetailbyid', { supplier: emptySupplier, contactlist: [emptyContact] }],
  ['inquiry/getInquiryDetail', { inquiry: emptyInquiry, productlist: [{ ...emptyLine, ...emptyAnswer }] }],
  ['offer/getOfferDetailbyid', { offer: emptyOffer, productlist: [emptyOfferLine], costlist: [emptyOfferCost] }],
  [
    'purchase/getPurchaseDetail',
    { purchase: emptyPurchase, productlist: [emptyPurchaseLine], costlist: [emptyPurchaseCost] },
  ],
  ['waybill/getDetailbyid', { waybill: emptyWaybill, productlist: [waybillLine] }],
  ['collect/getCollectList2', { list: [emptyReceipt] }],
  ['payapply/getPayapplyDetail', { form: emptyRequest, targetlist: [emptyTarget] }],
  ['invoice/getInvoice', emptyInvoice],
]
/**
 * Takes the names whose value doesn't begin with "{" or "[{", so wrappers of records are left out,
 * but plain values and empty lists count: {"offer":{"id":0,"tags":[]}} gives id and tags.
 */
const fieldsOf = (answer: unknown) => JSON.stringify(answer).match(/\w+(?=":(?!\[?\{))/g)!

test.each(forms)(
  'the contract has all fields that the editor behind %s sends: a missing one would be emptied',
  (action, answer) => {
    // `asAgreed` drops an empty field that the contract lacks, so its name is missing on the left.
    // Empty texts and lists turn into null there, which keeps their names. The order of the fields
    // counts too.
    expect(fieldsOf(asAgreed('api/' + action, watched({ withunit: 1 }), answer))).toEqual(fieldsOf(answer))
  },
)

test('docs/openapi.json has all calls of the client; `npx vitest run demo-backend/agreed -u` draws it', async () => {
  const missing = Object.keys(contract.paths).filter((path) => !actionAt(path))
  // A soft expectation lets the test go on, so `-u` still draws the document while an action is
  // missing.
  expect.soft(missing, 'The demo service has no action for these calls').toEqual([])
  await expect(await formatContract(contract)).toMatchFileSnapshot('../docs/openapi.json')
})

test('a request needs all arguments of its call, but of a record that comes back only the id', () => {
  // Returns a function, because `toThrow` has to make the call itself. `checkBody` takes the JSON
  // text, not the object.
  const send = (body: object) => () => checkBody('/api/waybill/editWaybill', 'POST', JSON.stringify(body))
  // Both records carry an id, so the fields they leave out are no fault, and a count written as
  // the text "3" passes.
  expect(send({ form: { id: 1 }, list: [{ id: 2, count: '3' }] })).not.toThrow()
  expect(send({ list: [] })).toThrow('editWaybill against docs/openapi.json: form')
  expect(send({ form: { id: 1, startPlace: 'Ningbo', countryid: 4, createTime: 'today' }, list: [] })).toThrow(
    'form.createTime has to be a number, not a text',
  )
  const ship = () => checkBody('/api/waybill/createWaybillbyOrder', 'POST', '{"id":null}')
  expect(ship).toThrow('id is null')
  // Nineteen digits are more than a JavaScript number can hold exactly, hence the text.
  expect(send({ form: { id: '1745672345678900001' }, list: [] })).toThrow('form.id has more than nine digits')
  // `checkBody` turns a text with this beginning into undefined, and `JSON.parse` then removes the
  // field. What is checked is {}, so the id counts as missing.
  const labels = () => checkBody('/api/CompanyLabel/edit', 'POST', '{"id":"not agreed: id [/CompanyLabel/gets]"}')
  expect(labels).toThrow('id')
})

test('the lists of the demo service use all filters that the client sends', async () => {
  const service = await startService()
  const unread: string[] = []
  for (const { method, path, sent, answer } of calls) {
    const fields = sent.properties!
    // `fields.size` is the argument named "size", not a count: only calls that ask for a page of a
    // list are tested.
    if (!fields.size || !answer || !resolved(answer).properties!.list) continue
    // Runs the action once and returns the names of the arguments it left unread. The loop below
    // calls it first without values, then once for each name still unread, with "1" or ["1"]. A
    // filter is reported only if both runs leave it unread.
    const unreadWith = async (values: object) => {
      // The keys have to exist even without a value, since `watched` collects the names from the
      // keys of its argument.
      const absent = Object.fromEntries(Object.keys(fields).map((field) => [field, undefined]))
      const { args, unread } = watched({ ...absent, ...values, index: 1, size: 10 })
      // Reading `args.id` goes through the proxy, so an id counts as read even if the action
      // ignores it. Without an id this gives NaN.
      const about = { id: Number(args.id), user: users.get(1)!, language: 'zh', origin: '', token: '' } as const
      // `need` does nothing here, so missing rights can't end an action before it reads its
      // filters. Waiting for the action matters, as it may read some of them late.
      await actionAt(path)!.run({ method, args, files: [], need() {}, ...about })
      return unread
    }
    // Some filters are only read if they have a value.
    for (const field of await unreadWith({}))
      if ((await unreadWith({ [field]: resolved(fields[field]).items ? ['1'] : '1' })).has(field))
        unread.push(`${path} ${field}`)
  }
  await service.stop()
  const saidByPath = ['/api/collect/getOfferReceiveMoneyList', '/api/collect/getWaybillReceiveMoneyList']
  // Entries are written like those in `unread`: path, space, field. The two paths above give four
  // of them.
  const needless = [
    ...saidByPath.flatMap((path) => [path + ' state', path + ' type']),
    '/api/product/getProductList imageFile',
    '/api/product/getProductList order_type',
  ]
  expect(unread.filter((one) => !needless.includes(one))).toEqual([])
})

test('the demo service knows all fields that the client sends with a change', () => {
  const files = readdirSync(import.meta.dirname, { recursive: true, encoding: 'utf8' })
  // Tests are left out, because a field that only a test mentions would otherwise pass as known.
  const code = files
    .filter((file) => /(?<!\.test)\.ts$/.test(file))
    .map((file) => readFileSync(join(import.meta.dirname, file), 'utf8'))
  // Any word in the source counts, even in a comment or a text. A known name therefore proves only
  // that the service mentions it, not that it stores the field.
  const known = new Set(code.join(' ').match(/\w+/g))
  const needless =
    'fenxiangtiji fileId isContact isMe isMyContact isUser oldarea_id productPrice purchaseArrCount pwd2 qitafeiyong ' +
    'save2Supplier supplierPurchasePrice unfamiliarid wareArrCount wareCount weifenpeifeiyong willReceiveUserid zongfeiyong'
  const unknown = new Set<string>()
  // Shared by all calls: a record that several of them send is visited once, and its unknown
  // fields are reported under the first path.
  const seen = new Set<Schema>()
  function visit(schema: Schema, path: string) {
    const { properties, items } = resolved(schema)
    if (seen.has(properties!)) return
    // Marked before its fields are visited, so that a record which contains itself doesn't recurse
    // forever.
    seen.add(properties!)
    if (items) visit(items, path)
    for (const [name, field] of Object.entries(properties!)) {
      if (!known.has(name) && !needless.split(' ').includes(name)) unknown.add(`${path} ${name}`)
      visit(field, path)
    }
  }
  // Pages of Facebook and the months of sales targets (`m1` …) are stored as they come.
  const isStoredWhole = (path: string) => /facebook|postsalestarget/.test(path)
  for (const { path, sent, isQuestion } of calls) if (!isQuestion && !isStoredWhole(path)) visit(sent, path)
  expect([...unknown], 'The demo service drops these fields').toEqual([])
})

test('all typed fields have a name for the message that a colleague has changed them', () => {
  /** Fields that are filled in by choosing a product or document: nobody types them. */
  const chosen =
    'productCname productEname productType specification materialCode img commendPrice is_bom waitPurchaseCount ' +
    'xiaoshoubeishu xiaoshouunit paymentEname targetType digest muitJson'
  // Names that end in "id", in any letter case, are left out, and so are the wrappers that
  // `fieldsOf` skips.
  const typed = forms.flatMap(([, answer]) => fieldsOf(answer)).filter((field) => !/id$/i.test(field))
  const unnamed = typed.filter((field) => !fieldNames[field] && !chosen.split(' ').includes(field))
  expect(unnamed, 'These fields are missing in src/foundation/util/fieldNames.ts').toEqual([])
})

test('the client knows the names of all lists in answers: services may answer null for an empty list', () => {
  // A name belongs here if a record requires it and it holds a list. An optional list goes to
  // `others`, and one name can end up in both sets.
  const lists = new Set<string>()
  const others = new Set<string>()
  const seen = new Set<Schema>()
  function visit(schema: Schema) {
    const { properties, required, items } = resolved(schema)
    if (seen.has(properties!)) return
    seen.add(properties!)
    if (items) visit(items)
    for (const [name, field] of Object.entries(properties!)) {
      ;(resolved(field).items && required!.includes(name) ? lists : others).add(name)
      visit(field)
    }
  }
  for (const { answer } of calls) if (answer) visit(answer)
  // `readAnswer` gets nothing but names and nulls below, so a name that also stands for something
  // else can't be expected to become a list.
  const names = [...lists].filter((name) => !others.has(name))
  // With the names "list" and "files", the text is {"list":null,"files":null}, and both have to
  // come back as [].
  const empty = readAnswer(JSON.stringify(Object.fromEntries(names.map((name) => [name, null]))))
  expect(empty).toEqual(Object.fromEntries(names.map((name) => [name, []])))
})
