/*
 * Checks, for printed offers of type 4, that salespeople get English names and that the line
 * amounts add up to the offer's total.
 */
import { expect, test } from 'vitest'
import type { OfferDocument } from '../../src/sales/documents/documents.api'
import { numAddArr, numMul } from '../../src/foundation/util/decimals'
import { offerCosts, offers } from '../flow/records'
import { useDemoService } from '../useDemoService'

const { ask } = useDemoService()
const admin = 1

test('English documents have English names of salespeople; prices that include the costs add up to the total', async () => {
  const charged = offers.filter(
    ({ id, approve_state }) => approve_state === 5 && offerCosts.by('offer_id', id).length > 0,
  )
  // Makes sure that the loop below has offers to test.
  expect(charged.length).toBeGreaterThan(10)
  for (const { id } of charged.slice(0, 30)) {
    const { offer, productlist }: OfferDocument = await ask(admin, `offer/getbaojiadan?offer_id=${id}&type=4`)
    expect(offer.userName).toMatch(/^[A-Z][a-z]+ [A-Z][a-z]+$/)
    expect(numAddArr(productlist, ({ price, amount }) => numMul([price, amount]))).toBe(offer.total_money)
    // Prices below 1 may have four decimals and a minus sign, since a rounding line can be
    // negative.
    for (const { price } of productlist)
      expect(String(price)).toMatch(price < 1 ? /^-?\d+(\.\d{1,4})?$/ : /^\d+(\.\d\d?)?$/)
  }
})
