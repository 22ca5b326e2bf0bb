// @vitest-environment node
import { expect, test } from 'vitest'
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
