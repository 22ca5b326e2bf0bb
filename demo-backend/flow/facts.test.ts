/*
 * Builds one chain of documents, from an order through purchase, shipment, dispatch, receipts and
 * payment to closed books, and checks the facts derived from each. Every step has its own day and
 * nearly every one its own rate, so a fact that took either from a neighbouring document would
 * change a sum or date. Later steps need the lines stored by earlier ones, so their order matters.
 */
import { expect, test } from 'vitest'
import { offerTypes } from '../../src/foundation/util/stateCodes'
import { addDispatch, addOrder, addPayment, addPurchase, addReceipt, addWaybill, closeBooks } from '../seed/documents'
import { boughtOf, linesOf, shippedOf } from '../seed/documents'
import { useDemoService } from '../useDemoService'
import {
  factsOfAccounts,
  factsOfDispatches,
  factsOfOffers,
  factsOfPayments,
  factsOfPurchases,
  factsOfReceipts,
  factsOfShipments,
  type Fact,
} from './facts'

useDemoService()

test('facts have the amount of a document on its own day and at its own rate', () => {
  const orderFields = { company_id: 1, currencyEname: 'USD', exchange_rate: 7 }
  // The price is for a dozen: 10 × 30 plus the cost of 50 gives 350, while the quantity is 10 × 12
  // = 120 pieces.
  const dozens = { product_id: 1, amount: 10, beishu: 12, price: 30 }
  const order = addOrder('facts', { ...orderFields, gmt_create: '2019-01-31 23:30:00' }, [dozens], [{ salemoney: 50 }])
  const [line] = linesOf(order)
  const purchase = addPurchase(
    'facts',
    { supplierid: 1, created: '2019-02-28 23:30:00', currency: 'USD', exchangeRate: 6.9 },
    [{ product_id: 1, offerProductid: line.id, count: 5, beishu: 24, price: 48 }],
  )
  // The fact takes its day from `sjzyDate`, not `created`. Freight counts like a cost: 300 + 50 =
  // 350.
  const shipment = addWaybill(
    'facts',
    { created: '2019-03-05 10:00:00', sjzyDate: '2019-04-01', exchangeRate: 6.8, freight: 50 },
    [{ line }],
  )
  const [shipped] = shippedOf(shipment)
  const [from] = boughtOf(purchase)
  // `count` is in single pieces here, so 30 of them are worth 30 / 12 × 30 = 75.
  addDispatch('facts', { createTime: '2019-05-01 00:30:00' }, [{ line: shipped, from, count: 30 }])
  addReceipt('facts', { money: 100, registrationDate: '2019-06-30', exchangeRate: 6.5 }, [{ offer: order }])
  addReceipt('facts 2', { money: 90, registrationDate: '2019-07-01', exchangeRate: 6.4 }, [{ waybill: shipment }])
  const request = { supplierid: 1, currency: 'USD', exchangeRate: 6.7, created: '2019-08-30 10:00:00' }
  addPayment('facts', { ...request, money: 200 }, [])
  closeBooks(order, shipment, '2019-10-31 23:30:00')

  // Dates are joined without duplicates, so a fact on a wrong day within 2019 shows up as a second
  // date. Rounding removes floating-point residue, as `toEqual` compares numbers exactly.
  const summary = (found: Fact[]) => {
    const facts = found.filter(({ date }) => date.startsWith('2019'))
    const sum = (field: 'base' | 'quantity') => Number(facts.reduce((total, fact) => total + fact[field], 0).toFixed(6))
    return [[...new Set(facts.map(({ date }) => date))].join(), sum('base'), sum('quantity')]
  }
  expect({
    offered: summary(factsOfOffers(offerTypes.order)),
    bought: summary(factsOfPurchases()),
    shipped: summary(factsOfShipments()),
    dispatched: summary(factsOfDispatches()),
    byOrders: summary(factsOfReceipts('offer_id')),
    byShipments: summary(factsOfReceipts('waybillid')),
    request: summary(factsOfPayments(false)),
    paid: summary(factsOfPayments(true)),
    orders: summary(factsOfAccounts('offer_id')),
    shipments: summary(factsOfAccounts('waybillid')),
  }).toEqual({
    offered: ['2019-01-31', 350 * 7, 120],
    bought: ['2019-02-28', 240 * 6.9, 120],
    shipped: ['2019-04-01', 350 * 6.8, 120],
    // 30 of the 120 pieces, at their sales price.
    dispatched: ['2019-05-01', 75 * 6.8, 30],
    byOrders: ['2019-06-30', 650, 0],
    byShipments: ['2019-07-01', 576, 0],
    request: ['2019-08-30', 1340, 0],
    paid: ['2019-09-06', 1340, 0],
    orders: ['2019-10-31', 2450, 0],
    shipments: ['2019-10-31', 2380, 0],
  })
  // 100 × 6.5; the 90 claimed for the shipment doesn't count here.
  expect(factsOfAccounts('offer_id').find(({ id }) => id === order.id)!.receipts).toBe(650)
})
