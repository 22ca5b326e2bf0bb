// @vitest-environment node
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { readAnswer } from '@/foundation/server/readAnswer'
import { fieldNames } from '@/foundation/util/fieldNames'
import { asAgreed } from './agreed'
import { emptyCompany } from './customers/changes'
import { emptyProduct } from './products/save'
import { emptyPurchase, emptyPurchaseCost, emptyPurchaseLine } from './purchasing/save'
import { emptyContact, emptySupplier } from './purchasing/suppliers'
import { emptyOffer, emptyOfferCost, emptyOfferLine } from './sales/save'
import { emptyWaybill, emptyWaybillLine } from './shipping/save'

// Nothing shows a shipment's goods in English.
const { productEname: _, ...waybillLine } = emptyWaybillLine

/** A field that its answer lacks would be emptied by whoever edits the record. */
test.each([
  ['company/getCompanyAndContactList', { company: emptyCompany }],
  ['product/1/detail', { product: emptyProduct }],
  ['supplier/getDetailbyid', { supplier: emptySupplier, contactlist: [emptyContact] }],
  ['offer/getOfferDetailbyid', { offer: emptyOffer, productlist: [emptyOfferLine], costlist: [emptyOfferCost] }],
  [
    'purchase/getPurchaseDetail',
    { purchase: emptyPurchase, productlist: [emptyPurchaseLine], costlist: [emptyPurchaseCost] },
  ],
  ['waybill/getDetailbyid', { waybill: emptyWaybill, productlist: [waybillLine] }],
])('agreed.txt has for %s what its editor writes', (action, answer) => {
  const fieldsOf = (parts: unknown) => Object.values(parts as object).map((part) => Object.keys([part].flat()[0]))
  expect(fieldsOf(asAgreed(action, { withunit: 1 }, answer))).toEqual(fieldsOf(answer))
})

test('what people type into a line has a name, by which others hear of its change', () => {
  const lines = [emptyContact, emptyOfferLine, emptyOfferCost, emptyPurchaseLine, emptyPurchaseCost, emptyWaybillLine]
  const withProduct =
    'product_id productCname productEname productType specification materialCode img commendPrice ' +
    'offerProductid is_bom waitPurchaseCount xiaoshoubeishu xiaoshouunit'
  const typed = lines.flatMap((line) => Object.keys(line)).filter((field) => !withProduct.split(' ').includes(field))
  expect(typed.filter((field) => !fieldNames[field])).toEqual([])
})

test('the client knows every list of an answer by its name: without entries it may come as null', () => {
  const answers = readFileSync(new URL('agreed.txt', import.meta.url), 'utf8').replace(/^#.*|^\S+ {2}/gm, '')
  const others = new Set(answers.match(/\w+(?![\w[])/g))
  const lists = [...new Set(answers.match(/\w+(?=\[)/g))].filter((name) => !others.has(name))
  const empty = readAnswer(JSON.stringify(Object.fromEntries(lists.map((name) => [name, null]))))
  expect(empty).toEqual(Object.fromEntries(lists.map((name) => [name, []])))
})
