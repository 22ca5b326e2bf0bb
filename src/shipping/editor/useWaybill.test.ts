// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { $mMessage, $tmMessage } from '@/foundation'
import type { WaybillDetail } from '../shipping.types'
import { getWaitingProducts, type WaitingProduct, type WaybillStart } from './editor.api'
import { useWaybill } from './useWaybill'

// Without a factory the functions of this module become mocks that return undefined, so a test
// must give `getWaitingProducts` an answer before it calls `renewFromOrders`.
vi.mock('./editor.api')
vi.mock('@/foundation/util/toast', () => ({ $tmMessage: vi.fn(), $mMessage: vi.fn() }))

/** A line of an order whose costs are 100, of which shipments have taken some. */
const product = (offer: number, line: number, more: Partial<WaitingProduct> = {}) =>
  ({
    offer_id: offer,
    offer_number: `SO${offer}`,
    offerProductid: line,
    companyid: 1,
    currencyEname: 'USD',
    amount: 100,
    waybillCount: 40,
    price: 2,
    saleTotalCost: 100,
    useTotalCost: 40,
    countryid: 9,
    market: '出口',
    paymentCname: '电汇',
    priceTerm: 'FOB',
    offerRemark: `remark ${offer}`,
    ...more,
  }) as WaitingProduct

/**
 * `start` is set before anything else, because adding a line looks up its currency rate and
 * payment method there. With `stored`, the line of order 1 has an id, so its order counts as
 * charged already and gets no entry in `fees`. `head` is a function because `put` and emptying the
 * shipment replace the whole object.
 */
function draftWith(stored?: object) {
  const draft = useWaybill()
  draft.start.value = {
    currencylist: [{ ename: 'USD', exchangeRate: 7.1 }],
    paymentList: [
      { cname: '电汇', ename: 'T/T', desc: 'in advance', payday: 30 },
      { cname: '信用证', ename: 'L/C', desc: 'at sight', payday: 0 },
    ],
  } as WaybillStart
  if (stored) draft.put({ waybill: stored, productlist: [{ ...product(1, 1), id: 5 }] } as unknown as WaybillDetail)
  const head = () => draft.waybill.value
  return { draft, head, state: () => [head().freight, head().offerCodes] }
}

test('a new shipment sums up what it takes of each order, and is empty again without lines', () => {
  const { draft, head, state } = draftWith()
  draft.add(product(1, 1, { endPlace: 'Hamburg', mark: 'A' }))
  // The second line of SO1 adds no costs: the order already has its share of 100 - 40 = 60.
  draft.add(product(1, 2, { endPlace: 'Hamburg', mark: 'A' }))
  // The freight moves by the difference: 60 + 25 - 60 = 25.
  draft.setFee(draft.fees.value[0], 25)
  head().exchangeRate = 6
  expect(head()).toMatchObject({ payday: 30, paymentDetail: 'in advance' })
  // The second order has other terms than its payment method.
  const terms = { payday: 60, paymentDetail: '60 days after receipt of goods' }
  // SO2 has 130 charged of 100, so nothing is left to charge and the freight stays at 25. The rate
  // typed above gives way to the one of the currency, while the place stays with the first order
  // that has one.
  draft.add(product(2, 3, { useTotalCost: 130, market: '内销', endPlace: 'Rotterdam', mark: 'B', ...terms }))
  expect(state()).toEqual([25, 'SO1,SO2'])
  expect(head()).toMatchObject({
    exchangeRate: 7.1,
    needDeclaration: '否',
    remark: 'remark 2',
    ...terms,
    countryid: 9,
    endPlace: 'Hamburg',
  })
  // No added order was agreed with this method, so its usual terms apply. For the other method the
  // last order that has it wins, with 60 days instead of the usual 30.
  draft.choosePayment('信用证')
  expect(head()).toMatchObject({ payday: 0, paymentDetail: 'at sight' })
  draft.choosePayment('电汇')
  expect(head()).toMatchObject(terms)
  head().mark = 'typed'
  expect(draft.lines.rows.map(({ count }) => count)).toEqual([60, 60, 60])

  // The checks run in this order: customer, currency, duplicate line. A refused line returns
  // before the head, the lines or the costs are touched.
  for (const [refused, text] of [
    [product(3, 4, { companyid: 2 }), '一个出运单必须是同一个订单客户'],
    [product(3, 4, { currencyEname: 'EUR' }), '一个出运单必须是同一个币种'],
    [product(1, 2), '已添加同一个订单产品'],
  ] as const) {
    expect(draft.add(refused)).toBe(false)
    expect($mMessage).toHaveBeenLastCalledWith(text, 'error')
  }
  const [first, second, third] = draft.lines.rows
  // SO1 still has a line that isn't stored, so its share stays. Only when the next one goes is the
  // share taken off: 25 + 0 - 25 = 0.
  draft.remove(first)
  expect(state()).toEqual([25, 'SO1,SO2'])
  draft.remove(second)
  expect(state()).toEqual([0, 'SO2'])
  // The place falls back to that of the remaining order, but the mark that was typed stays.
  expect(head()).toMatchObject({ endPlace: 'Rotterdam', mark: 'typed', remark: 'remark 2' })
  draft.remove(third)
  expect([head().companyid, head().remark, draft.fees.value]).toEqual([undefined, undefined, []])
})

test('a discount that an order has left is taken off, and follows the order', async () => {
  const { draft, head } = draftWith()
  draft.add(product(1, 1, { saleTotalCost: -120, useTotalCost: 0 }))
  expect([head().freight, draft.lines.rows[0].weifenpeifeiyong]).toEqual([-120, -120])
  const data = [product(1, 1, { saleTotalCost: -120, useTotalCost: -50 })]
  vi.mocked(getWaitingProducts).mockResolvedValue({ kind: 'data', ok: true, data })
  // The order has -120 - (-50) = -70 left. The share was still the full -120, so it follows, and
  // the freight becomes -120 - 70 + 120 = -70.
  expect([await draft.renewFromOrders(), head().freight]).toEqual([['SO1 费用 -70'], -70])
  draft.add(product(2, 2, { saleTotalCost: -120, useTotalCost: -130 }))
  // A discount that the merchandiser has given by himself isn't charged again, but lowered costs are given back.
  draft.add(product(3, 3, { saleTotalCost: 0, useTotalCost: -20 }))
  expect(head().freight).toBe(-70)
  // A given `weifenpeifeiyong` is used as it is, without working it out from the other two
  // amounts: -70 - 20 = -90.
  draft.add(product(4, 4, { saleTotalCost: 30, useTotalCost: 50, weifenpeifeiyong: -20 }))
  expect(head().freight).toBe(-90)

  // The merchandiser charges less than the order says, which then gets a credit.
  const other = draftWith()
  other.draft.add(product(1, 1, { saleTotalCost: 480, useTotalCost: 0 }))
  other.draft.setFee(other.draft.fees.value[0], 400)
  // A typed share that is smaller than the order's costs is normally kept, but 400 is more than
  // the new -70, so it is replaced. The answer mocked above still holds here.
  expect([await other.draft.renewFromOrders(), other.head().freight]).toEqual([['SO1 费用 -70'], -70])
})

test('a stored shipment keeps what it has: only what comes and goes moves its costs and order numbers', () => {
  const stored = { id: 8, waybillCode: 'CY8', freight: 70, offerCodes: 'SO1', remark: 'mine', paymentCname: '放账' }
  const { draft, head, state } = draftWith({
    ...stored,
    companyid: 1,
    currencyEname: 'USD',
    exchangeRate: 6,
    payday: null,
  })
  // Only the 60 of the new order is added to the stored 70. The stored payment method also keeps
  // the order's terms out, so the empty `payday` stays empty.
  draft.add(product(2, 2))
  expect(state()).toEqual([130, 'SO1,SO2'])
  expect(head()).toMatchObject({ remark: 'mine', paymentCname: '放账', payday: null, exchangeRate: 6 })
  draft.setFee(draft.fees.value[0], 10)
  expect(state()).toEqual([80, 'SO1,SO2'])
  // What leaves is the share as it was typed, 10, and not the 60 it began with.
  draft.remove(draft.lines.rows[1])
  expect(state()).toEqual([70, 'SO1'])
  // Another product of the stored order brings what the order has left, and takes it along.
  draft.add(product(1, 3))
  expect(state()).toEqual([130, 'SO1'])
  // The remaining line of order 1 is stored, so the share that came with the new line goes again:
  // 130 - 60 = 70.
  draft.remove(draft.lines.rows[1])
  expect([state(), draft.fees.value]).toEqual([[70, 'SO1'], []])
  // Without products it is a new one: another customer's would get the money that was paid for this.
  draft.remove(draft.lines.rows[0])
  expect(head()).toEqual({ freight: 0, currencyEname: '', exchangeRate: 0, sysLabel: '' })
})

test('when a stored order leaves, its share in the costs is left to the user; its number goes as a whole', () => {
  // This order number holds a comma itself, so the list of numbers can't be split at commas. It is
  // built anew from the lines that remain.
  const { draft, state } = draftWith({ id: 8, freight: 70, offerCodes: 'PO 4711, 4712,SO2' })
  draft.lines.rows[0].offer_number = 'PO 4711, 4712'
  draft.add(product(2, 2))
  // A colleague's changes come in; what isn't stored yet keeps its share.
  const others = { ...draft.waybill.value, remark: 'theirs' }
  // Lines without an id survive in the list given to `put`, and so does the share of their order.
  // The stored line marks order 1 as charged.
  draft.put({ waybill: others, productlist: draft.lines.rows.map((line) => ({ ...line })) } as unknown as WaybillDetail)
  expect(draft.fees.value).toMatchObject([{ code: 'SO2', fright: 60 }])
  // How much of the 130 belongs to this order isn't known, so the freight stays and a warning
  // names the order.
  draft.remove(draft.lines.rows[0])
  expect(state()).toEqual([130, 'SO2'])
  expect($tmMessage).toHaveBeenCalledWith(expect.stringContaining('PO 4711, 4712'), 'warning', 6000)
})

test('what is sent holds its own figures, whatever came from the service', () => {
  const { draft } = draftWith({ id: 8, freight: 70, countryid: 9, countryName: '荷兰' })
  draft.countries.value = [{ id: 164, countryCname: '挪威', allName: '挪威 Norway' }]
  Object.assign(draft.waybill.value, { countryid: 164, freight: null })
  const packing = { beishu: 1, packNum: 5, length: 100, width: 100, height: 50 }
  Object.assign(draft.lines.rows[0], { count: 10, price: 2.5, fenxiangzongjia: 100, ...packing })
  // The total is 10 × 2.5 + 0 = 25, and it replaces the 100 that the line came with. The country's
  // name is looked up by the new id.
  expect(draft.sent()).toMatchObject([
    { countryName: '挪威', freight: 0, totalPrice: 25 },
    [{ id: 5, fenxiangzongjia: 25, fenxiangtiji: 1 }],
  ])
})

test('what a colleague has put on a shipment meanwhile isn’t shipped again unseen', async () => {
  const { draft } = draftWith()
  draft.add(product(1, 1, { productCname: 'Lamp' }))
  draft.add(product(2, 2))
  const waiting = [product(1, 1, { waybillCount: 90 }), product(2, 2)]
  // `renewFromOrders` asks once for each order number, so each call gets only the lines of its own
  // order.
  vi.mocked(getWaitingProducts).mockImplementation(async ({ offer_number }) => ({
    kind: 'data',
    ok: true,
    data: waiting.filter((line) => line.offer_number === offer_number),
  }))
  // Only 100 - 90 = 10 are left, so the count drops from 60. The line has taken over the new
  // figures, and the second call finds nothing to report.
  expect(await draft.renewFromOrders()).toEqual(['剩余 Lamp × 10'])
  expect(await draft.renewFromOrders()).toEqual([])
})

test('a shipment that was begun before its order changed takes the new price, and charges no cost twice', async () => {
  const { draft, state } = draftWith()
  draft.add(product(1, 1, { productCname: 'Lamp' }))
  expect(state()).toEqual([60, 'SO1'])
  draft.waybill.value.remark = 'typed'
  const data = [product(1, 1, { price: 1.8, useTotalCost: 90, endPlace: 'Antwerp', offerRemark: 'other' })]
  vi.mocked(getWaitingProducts).mockResolvedValue({ kind: 'data', ok: true, data })
  // The untouched share follows the order from 60 to 100 - 90 = 10. The remark isn't reported,
  // because a typed one is kept.
  expect(await draft.renewFromOrders()).toEqual(['Lamp 单价 1.8', 'SO1 费用 10', '目的地 Antwerp'])
  expect(draft.waybill.value).toMatchObject({ endPlace: 'Antwerp', remark: 'typed' })
  expect([draft.lines.rows[0].price, ...state()]).toEqual([1.8, 10, 'SO1'])
  draft.setFee(draft.fees.value[0], 15)
  // The first call has made the new order lines the ones to compare with. Their costs are 10
  // before and after, so the typed 15 stays, although it is larger.
  expect(await draft.renewFromOrders()).toEqual([])
})
