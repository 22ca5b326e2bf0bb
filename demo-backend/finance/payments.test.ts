/*
 * Checks payment requests for purchases and orders: how much may be asked, how a total is divided,
 * when a request can be paid or returned, and who may read or change it. Purchases, orders and
 * many of the requests are put straight into the records, while the step under test goes through
 * `ask` as a user with the fitting role. Refusals come back as text, so tests compare the answer
 * with a message or with `done`. Results are read from the stored request or from the figures that
 * are worked out for its documents.
 */
import { expect, test } from 'vitest'
import { rightCodes } from '../../src/foundation/session/codes'
import { companies } from '../customers/records'
import { sumOf } from '../flow/amounts'
import { approvalsOf } from '../flow/approvals'
import { offerProducts, offers, payapplies, purchaseProducts, purchases } from '../flow/records'
import { offerFigures, purchaseFigures } from '../flow/sums'
import { messages, readable } from '../messages'
import { addOrder, addPayment, addPurchase, boughtOf, linesOf } from '../seed/documents'
import { users } from '../seed/organisation'
import { useDemoService } from '../useDemoService'

const { ask } = useDemoService()
const [sales, merchandiser, buyer, inspector, finance, manager] = [3, 5, 6, 7, 8, 10]
const created = '2026-05-04 10:00:00'

test('an approved payment is refused if its purchase was refused or reduced since', async () => {
  const purchase = addPurchase('cut', { supplierid: 1, created }, [{ product_id: 1, count: 100, price: 20 }])
  const { id, purchaseCode } = purchase
  const charge = { type: '采购单' as const, id, code: purchaseCode, money: 2000 }
  const request = addPayment('cut', { supplierid: 1, money: 2000, created, payState: 1 }, [charge])
  // A function, because the same payment is tried again after each change to the purchase.
  const pay = () => ask(finance, 'Payapply/payPayapply', { data: { id: request.id } })
  const [line] = boughtOf(purchase)

  // The purchase is changed behind the back of the approved request, so these checks must happen
  // at payment and not just when the request is made.
  purchases.save({ id, approveState: 3 })
  expect(await pay()).toBe(`采购单${purchaseCode}未通过审核，不能付款`)
  purchases.save({ id, approveState: 2 })
  // 10 pieces at 20 make 200, far less than the 2000 requested.
  purchaseProducts.save({ id: line.id, count: 10 })
  expect(await pay()).toMatch('付款将超过')
  // Taken as dollars, the 200 is worth 1420 yuan, which is still below 2000. The limit has to hold
  // after conversion.
  purchases.save({ id, currency: 'USD', exchangeRate: 7.1 })
  expect(await pay()).toMatch('付款将超过')
  purchases.save({ id, currency: 'CNY', exchangeRate: 1 })
  purchaseProducts.save({ id: line.id, count: 100 })
  await pay()
  // The answer to the last attempt isn't compared; the stored state shows that the payment went
  // through.
  expect(payapplies.get(request.id)!.payState).toBe(3)
})

test('payment requests for a purchase can not exceed its total', async () => {
  const purchase = addPurchase('asked', { supplierid: 1, created }, [{ product_id: 1, count: 100, price: 20 }])
  const about = { targetid: purchase.id, targetType: '采购单' }
  // With an id, an existing request is edited. `money` is the share of the purchase and `total`
  // the sum typed for the whole request; they differ only where a case passes both.
  const submit = (money: number, id?: number, total = money) => {
    const form = { id, supplierid: 1, payType: '货款', currency: 'CNY', exchangeRate: 1, money: total }
    return ask(buyer, 'Payapply/addPayapply', { form, targetlist: [{ ...about, money }], approveUserid: manager })
  }
  expect(await submit(600)).toBe('done')
  expect(await submit(14000)).toMatch(/CNY 2000.*600/)
  expect(await submit(1400)).toBe('done')
  // The refused 14000 added no row, so the last but one is the request for 600. Raised to 601, it
  // would make 2001 together with the other 1400.
  expect(await submit(601, payapplies.rows.at(-2)!.id)).toMatch(/1400/)
  // The request's own earlier 600 is not counted against it, or saving it unchanged would be
  // refused.
  expect(await submit(600, payapplies.rows.at(-2)!.id)).toBe('done')
  // A smaller total was typed.
  expect(await submit(14000, payapplies.rows.at(-2)!.id, 600)).toBe('done')
  // The share of 14000 was limited by the typed total of 600, so the purchase stands at 1400 +
  // 600.
  expect(purchaseFigures(purchase).payMoney).toBe(2000)
  // Nothing was due yet, and the total was typed, as the supplier's invoice rounds it.
  expect(await submit(0, payapplies.rows.at(-2)!.id, 601)).toMatch(/1400/)
  // With no share given, the whole total falls on the purchase. 2000.02 passes as a rounding
  // difference, while the 2001 above does not.
  expect(await submit(0, payapplies.rows.at(-2)!.id, 600.02)).toBe('done')
  expect(purchaseFigures(purchase).payMoney).toBe(2000.02)
})

test('the list of unpaid requests has only approved ones, unless the filter asks for another state', async () => {
  const states = async (query: object) => {
    const { list } = await ask(finance, 'Payapply/getPayapplyList', { payState: 1, size: 200, ...query })
    // Each state is kept once, so the result shows which states occur, however many requests the
    // seed holds.
    return [...new Set(list.map(({ approveState }: { approveState: number }) => approveState))]
  }
  expect([await states({}), await states({ state: 1 })]).toEqual([[2], [1]])
})

test('the total of a request for several purchases is divided by their open amounts', async () => {
  // The purchases are worth 12000 and 5000, and the cases below fill them up step by step.
  const orders = [120, 50].map((count) =>
    addPurchase(`several ${count}`, { supplierid: 1, created }, [{ product_id: 1, count, price: 100 }]),
  )
  const submit = (total: number, ...items: number[]) => {
    const form = { supplierid: 1, payType: '货款', currency: 'CNY', exchangeRate: 1, money: total }
    const targetlist = items.map((money, at) => ({ targetid: orders[at].id, targetType: '采购单', money }))
    return ask(buyer, 'Payapply/addPayapply', { form, targetlist, approveUserid: manager })
  }
  const paid = () => orders.map((order) => purchaseFigures(order).payMoney)
  // Here the shares add up to the total, so they are taken as given, and 8400 and 3500 remain
  // open.
  await submit(5100, 3600, 1500)
  // 1000 of the 2000 has no share. It is spread over what is still open, so both purchases must
  // gain: the first ends above 3600 + 1000 and the second above 1500, with 7100 in all.
  await submit(2000, 1000, 0)
  const part = paid()
  expect([sumOf(part, (money) => money), part[0] > 4600, part[1] > 1500]).toEqual([7100, true, true])
  // 17000 - 7100 leaves 9900 open. 10000 is refused, and exactly 9900 fills both purchases.
  expect(await submit(10000, 0, 0)).toMatch('请核对金额')
  expect(await submit(9900, 0, 0)).toBe('done')
  expect(paid()).toEqual([12000, 5000])
})

test('after "settled" is taken back, the payment state of a purchase follows its payments again', async () => {
  const { id, purchaseCode: code } = addPurchase('ticked', { supplierid: 1, created }, [
    { product_id: 1, count: 10, price: 20 },
  ])
  const state = () => purchaseFigures(purchases.get(id)!).payState
  const states = []
  for (const action of ['setPaymentFinish', 'setPaymentUnfinish']) {
    await ask(finance, `purchase/${action}?id=${id}`)
    states.push(state())
  }
  // The payment equals the purchase total of 10 times 20, so the state becomes 2 without anybody
  // ticking it.
  addPayment('ticked', { supplierid: 1, money: 200, created }, [{ type: '采购单', id, code, money: 200 }])
  states.push(state())
  await ask(finance, `purchase/setPaymentUnfinish?id=${id}`)
  // Taking "settled" back gives 0 while nothing is paid, but 1 once there is a payment.
  expect([...states, state()]).toEqual([2, 0, 2, 1])
})

test('a purchase or order that finance has settled is open again if its total grows', async () => {
  const purchase = addPurchase('settled', { supplierid: 1, created }, [{ product_id: 1, count: 10, price: 20 }])
  const order = addOrder('settled', { company_id: companies.rows[0].id, gmt_create: created }, [
    { product_id: 1, amount: 9, price: 5 },
  ])
  // Reads the records again at each call, so that it sees the changed lines.
  const states = () => [
    purchaseFigures(purchases.get(purchase.id)!).payState,
    offerFigures(offers.get(order.id)!).receiving_state,
  ]
  await ask(finance, `purchase/setPaymentFinish?id=${purchase.id}`)
  await ask(finance, `offer/setReceiveFinish?id=${order.id}`)
  expect(states()).toEqual([2, 2])
  const [[bought], [sold]] = [boughtOf(purchase), linesOf(order)]
  // The purchase grows from 200 to 220 and the order from 45 to 50. The totals that finance
  // settled no longer hold, so both return to 0.
  purchaseProducts.save({ id: bought.id, count: 11 })
  offerProducts.save({ id: sold.id, amount: sold.amount + 1 })
  expect(states()).toEqual([0, 0])
})

test('if finance returns a payment request, the costs that it had settled are open again, and its payment data are removed', async () => {
  const company_id = companies.rows[0].id
  const { id, offer_number: code } = addOrder('costs', { company_id, gmt_create: created }, [])
  const given = { supplierid: 1, currency: 'USD', exchangeRate: 7, created, payState: 1 as const, approveState: 1 }
  const request = addPayment('costs', { ...given, money: 50 }, [])
  const form = { ...request, payState: undefined }
  // `setFinish` declares the costs of this order settled with this request, which sets
  // `costFinish` on the order.
  const targetlist = [{ targetid: id, targetType: '订单', targetCode: code, money: 50, setFinish: '1' }]
  expect(await ask(finance, 'Payapply/addPayapply', { form, targetlist, approveUserid: manager })).toBe('done')
  expect(offers.get(id)!.costFinish).toBe(1)
  // While the order has a `check_date`, its request can't be deleted, because that would change
  // costs that are already reckoned.
  offers.save({ id, check_date: created })
  expect(await ask(finance, `Payapply/delPayapply?id=${request.id}`)).toMatch('已经核算')
  offers.save({ id, check_date: '' })
  // Approval is written directly, since the payment that follows needs an approved request.
  payapplies.save({ id: request.id, approveState: 2 })
  const filelist = [{ url: 'x', name: 'slip.pdf', size: 1 }]
  await ask(finance, 'Payapply/payPayapply', { data: { id: request.id, exchangeRate: 7.2 }, filelist })
  expect(payapplies.get(request.id)).toMatchObject({ payState: 3, exchangeRate: 7.2 })
  await ask(finance, 'Payapply/calcelPayapply', { id: request.id })
  // The rate of 7.2 and the slip belonged to the payment. Returning it brings back the rate of 7
  // and empties the slips.
  expect(payapplies.get(request.id)).toMatchObject({ payState: 1, exchangeRate: 7, atthlist2: [] })
  expect(offers.get(id)!.costFinish).toBe(0)

  // The order goes first, so the request is deleted while its target no longer exists. The last
  // row of `offers` must still have a number, which would fail if the deletion wrote a bare row
  // for the missing order.
  await ask(sales, `offer/deloffer?id=${id}`)
  await ask(finance, `Payapply/delPayapply?id=${request.id}`)
  expect([payapplies.get(request.id), offers.rows.at(-1)!.offer_number]).toEqual([undefined, expect.any(String)])
})

test('users who see purchases may read all payment requests; buyers may change those for purchase orders', async () => {
  const request = (key: string, type: '订单' | '采购单') => {
    // Both requests belong to a third user, so the buyer's access can't come from having made
    // them.
    const about = { supplierid: 1, money: 10, created, user_id: merchandiser, approveState: 1, payState: 1 } as const
    return addPayment(key, about, [{ type, id: 1, code: key, money: 10 }]).id
  }
  const [freight, goods] = [request('freight', '订单'), request('goods', '采购单')]
  const remark = (id: number) => ask(buyer, 'payapply/editPayapplyRemark', { id, remark: 'changed' })
  users.save({ id: inspector, auths: [rightCodes.approvePurchases] })
  // A refused request has no `form`, so the result is undefined instead of an exception.
  const read = async (reader: number, id: number) => (await ask(reader, `payapply/getPayapplyDetail?id=${id}`)).form?.id
  expect([await read(buyer, freight), await read(inspector, goods)]).toEqual([freight, goods])
  expect([await remark(freight), await remark(goods)]).toEqual(['此单据属于周雨桐，您没有权限修改', 'done'])
})

test('the applicant gets a message with the reason if his request is refused or returned', async () => {
  const { id, payCode } = addPayment('why', { supplierid: 1, money: 10, created, user_id: buyer, payState: 1 }, [])
  // Return and refusal both leave a message under the same request id, so the newest one for the
  // buyer is taken.
  const news = () =>
    readable(
      messages.by('sourceid', id).findLast(({ userId }) => userId === buyer)!,
      'en',
    ).title
  await ask(finance, 'Payapply/calcelPayapply', { id, remark: 'wrong account' })
  expect(news()).toBe(`Finance has returned payment request ${payCode}: wrong account`)
  const form = { ...payapplies.get(id), payState: undefined }
  // The returned request has to be submitted again, which gives the manager an approval to refuse.
  expect(await ask(buyer, 'Payapply/addPayapply', { form, approveUserid: manager })).toBe('done')
  const [{ id: approval }] = approvalsOf('payapply', id)
  await ask(manager, 'Payapply/refusePayapplyApprove', { id: approval, remark: 'too much' })
  // The pattern is tied to the end of the title, so the reason must be its last part.
  expect(news()).toMatch(/was not approved: too much$/)
})
