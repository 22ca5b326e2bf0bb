// @vitest-environment node
import { describeCalls } from '@build/calls'
import { expect, test } from 'vitest'
import { readAnswer } from '@/foundation/server/readAnswer'
import { fieldNames } from '@/foundation/util/fieldNames'
import { findAction } from './actions'
import { asAgreed, watched } from './agreed'
// First, as the service loads them: some files of an area need each other.
import './areas'
import { readCallsText, sentFields, type Part } from './callsText'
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

const callsText = readCallsText()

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
const fieldsOf = (answer: unknown) => JSON.stringify(answer).match(/\w+(?=":(?!\[?\{))/g)!

test.each(forms)(
  'the text has all fields that the editor behind %s sends: a missing one would be emptied',
  (action, answer) => {
    expect(fieldsOf(asAgreed(action, watched({ withunit: 1 }), answer))).toEqual(fieldsOf(answer))
  },
)

test('docs/service-calls.txt has all calls of the client; `npx vitest run demo-backend/agreed -u` writes it', async () => {
  const actionAt = (path: string) => findAction('api/' + path) ?? findAction('email/' + path)
  const isAction = (path: string) => !!actionAt(path)
  const isOpen = (path: string) => !!actionAt(path)?.open
  await expect(describeCalls(isAction, isOpen, menu, callsText)).toMatchFileSnapshot('../docs/service-calls.txt')
})

test('the lists of the demo service use all filters that the client sends', async () => {
  const service = await startService()
  const unread: string[] = []
  for (const [name, sent] of callsText.sent) {
    const [method, path] = name.split(' ')
    const fields = sentFields(callsText, sent)
    if (!fields.has('size') || !callsText.answers.get(name)?.fields.has('list')) continue
    const unreadWith = async (values: object) => {
      const absent = Object.fromEntries([...fields.keys()].map((field) => [field, undefined]))
      const { args, unread } = watched({ ...absent, ...values, index: 1, size: 10 })
      const about = { id: Number(args.id), user: users.get(1)!, language: 'zh', origin: '', token: '' } as const
      await findAction('api/' + path)!.run({ method, args, files: [], need() {}, ...about })
      return unread
    }
    // Some filters are only read if they have a value.
    for (const field of await unreadWith({}))
      if ((await unreadWith({ [field]: fields.get(field)!.entries ? ['1'] : '1' })).has(field))
        unread.push(`${path} ${field}`)
  }
  await service.stop()
  const saidByPath = ['collect/getOfferReceiveMoneyList', 'collect/getWaybillReceiveMoneyList']
  const needless = [
    ...saidByPath.flatMap((path) => [path + ' state', path + ' type']),
    'product/getProductList imageFile',
    'product/getProductList order_type',
  ]
  expect(unread.filter((one) => !needless.includes(one))).toEqual([])
})

test('all typed fields have a name for the message that a colleague has changed them', () => {
  /** Fields that are filled in by choosing a product or document: nobody types them. */
  const chosen =
    'productCname productEname productType specification materialCode img commendPrice is_bom waitPurchaseCount ' +
    'xiaoshoubeishu xiaoshouunit paymentEname targetType digest muitJson'
  const typed = forms.flatMap(([, answer]) => fieldsOf(answer)).filter((field) => !/id$/i.test(field))
  expect(typed.filter((field) => !fieldNames[field] && !chosen.split(' ').includes(field))).toEqual([])
})

test('the client knows the names of all lists in answers: services may answer null for an empty list', () => {
  const lists = new Set<string>()
  const others = new Set<string>()
  const seen = new Set<Part>()
  function visit(part: Part) {
    if (seen.has(part)) return
    seen.add(part)
    if (part.entries) visit(part.entries)
    for (const name of part.records.keys()) visit(callsText.records.get(name)!)
    for (const [name, field] of part.fields) {
      ;(field.entries && !field.optional ? lists : others).add(name)
      visit(field)
    }
  }
  for (const answer of callsText.answers.values()) if (answer) visit(answer)
  const names = [...lists].filter((name) => !others.has(name))
  const empty = readAnswer(JSON.stringify(Object.fromEntries(names.map((name) => [name, null]))))
  expect(empty).toEqual(Object.fromEntries(names.map((name) => [name, []])))
})
