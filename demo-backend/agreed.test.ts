// @vitest-environment node
import { readFileSync } from 'node:fs'
import { askedOf } from '@build/asked'
import { expect, test } from 'vitest'
import { readAnswer } from '@/foundation/server/readAnswer'
import { fieldNames } from '@/foundation/util/fieldNames'
import { findAction } from './actions'
import { asAgreed, watched } from './agreed'
// First, as the service loads them: some files of an area need each other.
import './areas'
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
import { emptyWaybill, emptyWaybillLine } from './shipping/save'

// Nothing shows a shipment's goods in English.
const { productEname: _, ...waybillLine } = emptyWaybillLine

/** What editors write, as the answers have it that they read it from. */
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

test.each(forms)('agreed.txt has for %s what its editor writes: what it lacks would be emptied', (action, answer) => {
  expect(fieldsOf(asAgreed(action, watched({ withunit: 1 }), answer))).toEqual(fieldsOf(answer))
})

test('asked.txt has what the page sends; `npx vitest run demo-backend/agreed -u` writes it', async () => {
  const isAction = (path: string) => !!(findAction('api/' + path) ?? findAction('email/' + path))
  const lines = askedOf(isAction)
  const head = `# What the client sends to a service, call by call: a GET has it in its address, a POST in its body. A call goes to /api/ and
# its name, below the service's origin; what has no slash in its name to /email/, the mail service, as a form. Every call
# brings the headers "token" (of the login) and "accept-language".
# A name alone is a text; name:kind, name[…] a list, name{…} a record, "a|b" one of these. "?": it may be missing, or null.
`
  await expect([head, ...lines.sort(), ''].join('\n')).toMatchFileSnapshot('asked.txt')
})

test('what people type has a name, by which others hear of its change', () => {
  /** What comes along with a choice. */
  const chosen =
    'productCname productEname productType specification materialCode img commendPrice is_bom waitPurchaseCount ' +
    'xiaoshoubeishu xiaoshouunit paymentEname targetType digest muitJson'
  const typed = forms.flatMap(([, answer]) => fieldsOf(answer)).filter((field) => !/id$/i.test(field))
  expect(typed.filter((field) => !fieldNames[field] && !chosen.split(' ').includes(field))).toEqual([])
})

test('the client knows every list of an answer by its name: without entries it may come as null', () => {
  const answers = readFileSync(new URL('agreed.txt', import.meta.url), 'utf8').replace(/^#.*|^\S+ {2}/gm, '')
  const others = new Set(answers.match(/\w+(?![\w[])/g))
  const lists = [...new Set(answers.match(/\w+(?=\[)/g))].filter((name) => !others.has(name))
  const empty = readAnswer(JSON.stringify(Object.fromEntries(lists.map((name) => [name, null]))))
  expect(empty).toEqual(Object.fromEntries(lists.map((name) => [name, []])))
})
