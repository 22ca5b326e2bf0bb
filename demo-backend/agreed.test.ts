// @vitest-environment node
import { expect, test } from 'vitest'
import { asAgreed } from './agreed'
import { emptyCompany } from './customers/changes'
import { emptyProduct } from './products/save'
import { emptyPurchase } from './purchasing/save'
import { emptySupplier } from './purchasing/suppliers'
import { emptyOffer } from './sales/save'
import { emptyWaybill } from './shipping/save'

/** A field that its answer lacks would be emptied by whoever edits the record. */
test.each([
  ['company/getCompanyAndContactList', { company: emptyCompany }],
  ['product/1/detail', { product: emptyProduct }],
  ['supplier/getDetailbyid', { supplier: emptySupplier }],
  ['offer/getOfferDetailbyid', { offer: emptyOffer }],
  ['purchase/getPurchaseDetail', { purchase: emptyPurchase }],
  ['waybill/getDetailbyid', { waybill: emptyWaybill }],
])('agreed.txt has for %s what its editor writes', (action, answer) => {
  const [agreed, written] = [asAgreed(action, {}, answer), answer].map((one) =>
    Object.keys(Object.values(one as object)[0]),
  )
  expect(agreed).toEqual(written)
})
