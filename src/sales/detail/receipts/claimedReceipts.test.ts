// @vitest-environment happy-dom
import { openScreen, press } from '@build/openScreen'
import { expect, test } from 'vitest'
import { getWaybills } from '@/shipping'
import { getOffers } from '../../sales.api'
import ClaimedReceipts from './ClaimedReceipts.vue'

test('where shipments claim receipts, money of an order is offered to its own shipments only', async () => {
  await openScreen({ render: () => null })
  const [shipment, other] = (await getWaybills({})).data!.list
  // This order belongs to the first shipment, while the claim below targets the second one.
  const [offer] = (await getOffers({ waybillid: shipment.id })).data!.list
  // The shipment that has claimed the money has the number of another customer's order.
  const money = { money: 5, currencyEname: 'USD', exchangeRate: 7 }
  // Only targetid ties the claim to a shipment; the picker must not take its choices from there.
  const claims = [{ ...money, id: 1, collectid: 1, waybillReceiveState: 1, targetid: other.id }]
  await openScreen(ClaimedReceipts, { props: { offer, claims } })
  await press('认领至出运单')
  const numbers = [...document.querySelectorAll('.record-picker tbody tr')].map((row) => row.textContent)
  const own = (await getWaybills({ offerid: offer.id })).data!.list
  // Comparing whole lists checks the number and order of the rows too, so one foreign shipment
  // among them fails the test.
  expect(numbers).toEqual(own.map(({ waybillCode }) => expect.stringContaining(waybillCode)))
})
