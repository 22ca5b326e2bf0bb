/*
 * Runs the demo service and checks that order, shipment, seller and company figures agree on the
 * same receipts, whichever kinds of documents may claim them. Each payment test sells goods for
 * 2000 USD at rate 7, pays for them in parts, and compares the answers of several endpoints
 * through `shownFigures`. The setting lives in one shared organisation record, so the tests change
 * it through `claimFor` and put 'oaw' back at their end. The last test covers the payment check
 * that can stop a shipment.
 */
import { expect, test } from 'vitest'
import { claimTypes } from '../../src/foundation/util/stateCodes'
import { companies } from '../customers/records'
import { addOrder, addReceipt, addWaybill, linesOf } from '../seed/documents'
import { orgset, orgsets } from '../seed/organisation'
import { now, thisYear, today } from '../time'
import { useDemoService } from '../useDemoService'

const { ask } = useDemoService()
const [sales, merchandiser, finance] = [3, 5, 8]

const claimFor = (reveiveTarget: 'oaw' | 'o' | 'w') => orgsets.save({ id: 1, reveiveTarget })

/** Figures that screens show of a paid order and its shipment, which sell for 14000 and cost 9000. */
async function shownFigures(company: number, order: number, shipment: number) {
  // The same money is read once through the order and once through its shipment, so both entries
  // of `profits` and `states` have to match.
  const [{ offer }, { waybill }] = [
    await ask(finance, `offer/getCheckInfo?offer_id=${order}`),
    await ask(finance, `waybill/getCheckInfo?id=${shipment}`),
  ]
  // The rows are summed over the whole year, so the result is right only for a company without
  // other receipts. That is why the tests add a company of their own.
  const year: { offerReceiveMoney: number }[] = await ask(sales, `company/getSaleDatabyYear?id=${company}&year=${thisYear()}`) // prettier-ignore
  const goals = await ask(sales, 'Report/getPersonalReceiveReports')
  const credit = await ask(sales, `company/getCreditLimit?id=${company}`)
  const { duePay } = await ask(sales, `company/receiveStat?id=${company}`)
  return {
    profits: [offer.total_profit_order, waybill.profit],
    states: [offer.receiving_state, waybill.receiveState],
    received: year.reduce((sum, { offerReceiveMoney }) => sum + offerReceiveMoney, 0),
    goal: goals[3].money,
    owed: [credit.usedCreditLimit, duePay],
  }
}

type Target = Parameters<typeof claimFor>[0]
const settings: Target[] = ['oaw', 'o', 'w']

/** Claims the rest of all receipts for the kinds of documents that the company has chosen. */
async function claimAll(target: Target, order: number, shipment: number, receipts: { id: number; money: number }[]) {
  // Fetched once, before anything is claimed. Each receipt is handled once per call, so its
  // claimed amounts are still current when its turn comes.
  const { list } = await ask(sales, 'collect/getCollectList2', { role: 'sale', size: 9999 })
  for (const { id: collectId, money } of receipts) {
    const row = list.find((receipt: { id: number }) => receipt.id === collectId)
    // Orders and shipments each claim the full rest: under 'oaw' a receipt of 600 gives 600 to the
    // order and 600 to the shipment. Without a shipment (0) only the order can claim. A receipt
    // that isn't in the list gives NaN, which the filter drops like a rest of 0.
    const targetlist = [
      ...(target.includes('o')
        ? [{ type: claimTypes.order, targetid: order, money: money - row?.offerReceiveMoney }]
        : []),
      ...(target.includes('w') && shipment
        ? [{ type: claimTypes.shipment, targetid: shipment, money: money - row?.waybillReceiveMoney }]
        : []),
    ].filter((target) => target.money > 0)
    if (targetlist.length) expect((await ask(finance, 'collect/receive', { collectId, targetlist })).code).toBe(1)
  }
}

// Three settings for the deposit times three for later receipts make nine cases.
test.each(settings.flatMap((first) => settings.map((then) => [first, then] as const)))(
  'all screens agree on a paid shipment, if its deposit was claimed for %s and later receipts for %s',
  async (first, then) => {
    claimFor(first)
    const name = `${first} ${then}`
    const company = companies.add({ ...companies.by('user_id', sales)[0], id: undefined, name })
    // The seller's figure also contains receipts of other companies, so only its growth of 14000
    // is checked.
    const before = await ask(sales, 'Report/getPersonalReceiveReports')
    // 100 pieces at 20 are 2000 USD, or 14000 at rate 7. Buying them costs 100 × 90 = 9000, which
    // leaves the expected profit of 5000.
    const order = addOrder(name, { company_id: company.id, gmt_create: now(), payday: 30, exchange_rate: 7 }, [
      { product_id: 1, amount: 100, beishu: 1, price: 20, purchase: 90, rebaterate: 0, exportrate: 0, finishedCost: 0 },
    ])
    const receive = (money: number) =>
      addReceipt(`${name} ${money}`, { money, exchangeRate: 7, currencyEname: 'USD', registrationDate: today() })
    const deposit = receive(600)
    // No shipment exists yet, so under 'w' the deposit stays unclaimed until the loop below.
    await claimAll(first, order.id, 0, [deposit])
    claimFor(then)
    const { id } = addWaybill(name, { created: now() }, [{ line: linesOf(order)[0] }])
    // 600 + 1400 = 2000 pays the whole price.
    const receipts = [deposit, receive(1400)]

    // Claims made under one setting stay when the next one applies. Claiming the rest again must
    // not count any money twice.
    for (const later of [then, ...settings]) {
      claimFor(later)
      await claimAll(later, order.id, id, receipts)
      expect(await shownFigures(company.id, order.id, id), later).toEqual({
        profits: [5000, 5000],
        states: [2, 2],
        received: 14000,
        goal: before[3].money + 14000,
        owed: [0, 0],
      })
    }
    claimFor('oaw')
  },
)

test.each(settings.flatMap((target) => (['order', 'shipment'] as const).map((named) => [target, named] as const)))(
  'all screens agree on receipts that are claimed for %s because they name the %s, also after a refund',
  async (target, named) => {
    claimFor(target)
    const name = `${target} by ${named}`
    const company = companies.add({ ...companies.by('user_id', sales)[0], id: undefined, name, payName: '' })
    const before = await ask(sales, 'Report/getPersonalReceiveReports')
    const order = addOrder(name, { company_id: company.id, gmt_create: now(), payday: 30, exchange_rate: 7 }, [
      { product_id: 1, amount: 100, beishu: 1, price: 20, purchase: 90, rebaterate: 0, exportrate: 0, finishedCost: 0 },
    ])
    const shipment = addWaybill(name, { created: now() }, [{ line: linesOf(order)[0] }])
    // Here the service has to make the claims itself, from the document number in `collectCode2`:
    // this test never calls `collect/receive`.
    const receive = (money: number) => {
      const about = { registrationDate: today(), currencyEname: 'USD', exchangeRate: 7, payName: name, money }
      const collectCode2 = named === 'order' ? order.offer_number : shipment.waybillCode
      return ask(finance, 'collect/addCollect', { newreceive: { ...about, collectCode2 } })
    }
    // The refund brings 2000 down to 1300, and the last receipt restores 2000. They are sent one
    // after another because each depends on what the earlier ones have paid.
    for (const money of [1500, 500, -700, 700]) await receive(money)
    for (const later of [target, ...settings]) {
      claimFor(later)
      expect(await shownFigures(company.id, order.id, shipment.id), later).toEqual({
        profits: [5000, 5000],
        states: [2, 2],
        received: 14000,
        goal: before[3].money + 14000,
        owed: [0, 0],
      })
    }
    claimFor('oaw')
  },
)

test('goods leave before their order is paid if they are free, or if shipments alone claim receipts', async () => {
  const checkPayment = orgset().checkPayment
  orgsets.save({ id: 1, checkPayment: 1 })
  const company_id = companies.by('user_id', sales)[0].id
  // Adds a separate order for 9 pieces and turns its line into a new shipment line:
  // `offerProductid` points to the ordered line, and the line's own id is cleared.
  const lineAt = (price: number) => {
    const head = { company_id, gmt_create: now(), payday: 0 }
    const [line] = linesOf(addOrder(`at ${price}`, head, [{ product_id: 1, amount: 9, price }]))
    return { ...line, offerProductid: line.id, id: undefined, count: 9 }
  }
  const form = {
    companyid: company_id,
    currencyEname: 'USD',
    offerUserid: sales,
    exchangeRate: 7,
    deliveryDate: today(),
  }
  const ship = (...list: object[]) => ask(merchandiser, 'waybill/addWaybill', { form, list, offerCodelist: [] })
  const [sold, free] = [lineAt(2), lineAt(0)]
  // One unpaid line with a price is enough to refuse the whole shipment, even next to a free one.
  expect(await ship(free, sold)).toContain('还没有收款')
  expect(await ship(free)).toBe('done')
  // The line that was refused above passes now, still unpaid, because its order can't claim
  // receipts any more.
  claimFor('w')
  expect(await ship(sold)).toBe('done')
  claimFor('oaw')
  orgsets.save({ id: 1, checkPayment })
})
