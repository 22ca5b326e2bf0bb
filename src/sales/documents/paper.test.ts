// @vitest-environment happy-dom
import { beforeAll, expect, test } from 'vitest'
import { loadTexts } from '@/foundation'
import type { OfferDocument } from './documents.api'
import { firstSettings, paperOf } from './paper'

// The English papers below need their texts loaded before paperOf translates anything.
beforeAll(() => loadTexts('en'))

const heads = [{ id: 1 }]
/**
 * Builds new offer and product objects on each call, so a test may change them without affecting
 * the next. The argument replaces single fields of the offer; products and costs stay as they are
 * here.
 */
const document = (offer = {}) =>
  ({
    offer: {
      type: 2,
      offer_number: 'PI-1',
      gmt_create: '2026-01-05 10:11:12',
      currencyEname: 'USD',
      total_money: 38.015,
      priceTerm: 'fob',
      shipping_port: 'Ningbo',
      destination_port: 'Hamburg',
      transportWay: '海运',
      paymentCname: '电汇',
      paymentEname: 'T/T',
      payment_detail: '30%',
      delivery: 30,
      effective_day: 15,
      ...offer,
    },
    productlist: [
      {
        productCname: '灯',
        productEname: 'Lamp',
        price: 1.005,
        amount: 3,
        unitCname: '个',
        unitEname: 'PCS',
        width: 20,
        height: 30,
      },
      {
        productCname: '椅',
        productEname: 'Chair',
        price: 12.5,
        amount: 2,
        productType: 'RC-08',
        specification: 'rattan',
      },
    ],
    offercost: [{ cname: '运费', ename: 'Freight', salemoney: 10 }],
    headlist: heads,
    banklist: [],
  }) as unknown as OfferDocument

test('a PI is in English though the client is in Chinese', () => {
  const offer = document()
  // An empty English name must be reported in unnamed, not replaced by the Chinese one.
  offer.productlist[1].productEname = ''
  const { bill, rows, costs, terms, columns, unnamed } = paperOf(offer, 3, firstSettings())
  // The goods come to 1.005 × 3 + 12.5 × 2 = 28.015 and keep their third decimal, while the amount
  // to pay, 38.015, is rounded to 38.02.
  expect(bill).toMatchObject({ title: 'Proforma Invoice', jine: '28.015', zongjine: '38.02', riqi: '2026-01-05' })
  expect([bill.jinebiaoqian, bill.zongjinebiaoqian, bill.gongsidizhibiaoqian]).toEqual(['Total: ', 'Total Amount: ', 'Address: ']) // prettier-ignore
  expect(columns.at(-1)!.head).toBe('Subtotal Amount')
  // Among the optional columns, the first settings show just the index, hence seven cells. The
  // lamp has neither type nor specification, so its third cell is an empty text.
  expect(rows[0]).toEqual([1, 'Lamp', '', '1.005', 3, 'PCS', '3.015'])
  expect(rows[1].slice(2, 4)).toEqual(['RC-08; rattan', '12.50'])
  expect(costs).toEqual([{ name: 'Freight', money: '10.00' }])
  expect(unnamed).toEqual(['椅'])
  // This offer has no remark and no mark; their terms are left out and the numbering has no gaps.
  expect(terms).toEqual([
    '1. Above price is subject to fob Ningbo',
    '2. Payment Terms:T/T-30%',
    '3. Time of Shipment:30Day',
    '4. Validity: 15Day',
    '5. Packing: Longstanding packing suitable for ocean/air transport',
    '6. Transportation: By Sea',
  ])
})

// Costs with an empty cname are named by their sign: -50 is a discount, 8 another cost.
test('a discount or cost without a type gets a general name', () => {
  const offercost = [-50, 8].map((salemoney) => ({ cname: '', ename: '', salemoney }))
  const names = (type: 1 | 3) => {
    const { costs, unnamed } = paperOf({ ...document(), offercost }, type, firstSettings())
    // Adding unnamed to the names proves that such costs aren't reported as lacking an English
    // name.
    return [...costs!.map(({ name }) => name), ...unnamed]
  }
  expect([names(1), names(3)]).toEqual([
    ['折扣', '其他费用'],
    ['Discount', 'Other Cost'],
  ])
})

test('a quotation in Chinese with the costs in its prices, and with other columns', () => {
  // Without index in the list, the rows begin with the name; chicun adds the sizes before the
  // subtotal.
  const settings = { ...firstSettings(), columns: ['chicun'], delivery: false }
  // The type here makes the title a quotation; the 2 passed to paperOf chooses language and costs.
  // The mixed case of the price term checks that ports are found regardless of case.
  const offer = { type: 1, priceTerm: 'DDP VAT Paid', effective_day: null, remark: 'a\nb' }
  const { bill, rows, costs, terms } = paperOf(document(offer), 2, settings)
  expect([bill.title, bill.zongjinebiaoqian, costs]).toEqual(['报价单', '总金额: ', undefined])
  // The lamp has no length, so a space holds its place before 20x30. The chair has no sides at all
  // and gets an empty cell.
  expect(rows).toEqual([
    ['灯', '', '1.005', 3, '个', ' x20x30', '3.015'],
    ['椅', 'RC-08; rattan', '12.50', 2, '', '', '25.00'],
  ])
  // With delivery switched off and no effective_day, the remark moves up to third place.
  expect(terms.slice(0, 3)).toEqual(['1. 以上价格为 DDP VAT Paid Hamburg', '2. 付款方式:电汇-30%', '3. 备注: a\nb'])
  // EXW is in neither list of ports, so the term ends without one.
  expect(paperOf(document({ priceTerm: 'EXW' }), 1, settings).terms[0]).toBe('1. 以上价格为 EXW')
})
