import dayjs from 'dayjs'
import { readSheet } from 'read-excel-file/node'
import { afterEach, expect, test, vi } from 'vitest'
import writeSheet from 'write-excel-file/node'
import type { ClaimRow, ReceiptRow } from '../../src/finance/finance.types'
import type { NoticeLine } from '../../src/finance/invoices/invoices.api'
import { messageCodes } from '../../src/foundation/util/messageKinds'
import type { OfferRow, PreReceive } from '../../src/sales/sales.types'
import { companies } from '../customers/records'
import { cents } from '../flow/amounts'
import { factsOfReceipts } from '../flow/facts'
import {
  claims,
  collects,
  offerProducts,
  offers,
  preReceives,
  rebateWaybills,
  suppliers,
  waybillProducts,
  waybills,
} from '../flow/records'
import { waybillRow } from '../flow/shipments'
import { messages } from '../messages'
import { addOrder, addReceipt, addWaybill, linesOf } from '../seed/documents'
import { orgset, orgsets } from '../seed/organisation'
import { banks } from '../flow/terms'
import { useDemoService } from '../useDemoService'
import { now, today } from '../time'
import { commissionOf } from './wages'

const { ask, send } = useDemoService()

const [sales, sales2, finance] = [3, 4, 8]

const company_id = () => companies.find(({ user_id, id }) => user_id === sales && id !== 1)!.id
const shippedOrder = (key: string) => {
  const order = addOrder(key, { company_id: company_id(), gmt_create: '2026-05-04 10:00:00' }, [
    { product_id: 1, amount: 100, price: 2 },
  ])
  const lines = linesOf(order).map((line) => ({ line }))
  return { order, waybill: addWaybill(key, { created: '2026-05-20 10:00:00' }, lines) }
}
const listed = async (keyword: string): Promise<ReceiptRow> =>
  (await ask(finance, 'collect/getCollectList2', { keyword })).list[0]

test("a receipt with an order's number is claimed at once, and again after a correction; it can't be deleted before its claims are cancelled", async () => {
  const { order, waybill } = shippedOrder('numbered')
  const newreceive = {
    registrationDate: today(),
    currencyEname: 'USD',
    exchangeRate: '7.1',
    money: '150',
    payName: 'Numbered Ltd',
    receiveAccount: 'x',
    collectCode2: order.offer_number,
  }
  expect(await ask(sales, 'collect/addCollect', { newreceive })).toMatch('权限')
  await ask(finance, 'collect/addCollect', { newreceive })
  const receipt = await listed('Numbered Ltd')
  expect(receipt).toMatchObject({ money: 150, offerReceiveMoney: 150, offerReceiveState: 2, waybillReceiveState: 2 })

  expect(await ask(finance, `collect/delCollect?id=${receipt.id}`)).toBe('收款已被认领，不能删除')
  const correct = (fields: object) => ask(finance, 'collect/addCollect', { newreceive: { ...newreceive, id: receipt.id, ...fields } }) // prettier-ignore
  const ownClaims = () => claims.by('collectid', receipt.id)
  const claimedFor = () => ownClaims().map(({ offer_id, waybillid, money }) => [offer_id, waybillid, money])
  const right = shippedOrder('numbered anew')
  await correct({ money: '180', collectCode2: right.order.offer_number })
  expect(claimedFor()).toEqual([
    [right.order.id, 0, 180],
    [0, right.waybill.id, 180],
  ])
  await correct({})
  expect(claimedFor()).toEqual([
    [order.id, 0, 150],
    [0, waybill.id, 150],
  ])
  // Claims that a user made himself aren't changed or undone by others.
  for (const { id } of ownClaims().slice()) claims.save({ id, byNumber: false })
  expect(await correct({ money: '149' })).toBe('收款金额不能小于已认领金额')
  const [claim] = (await ask(finance, 'collect/getOfferReceiveMoneyList', { collectid: receipt.id })).list
  expect(await ask(sales2, `collect/cancelReceiveMoney?id=${claim.id}`)).toBe('只能修改自己的认领记录')
  const moved = await ask(finance, 'collect/updateReceiveTime', { id: claim.id, createTime: '2026-05-06 16:45:00' })
  expect(moved).toBe(new Date('2026-05-06 16:45:00').getTime() / 1000)
  const payers = () => companies.get(order.company_id)!.payName
  const cancel = (id: number) => ask(finance, `collect/cancelReceiveMoney?id=${id}`)
  await cancel(claim.id)
  expect(payers()).toMatch('Numbered Ltd')
  await cancel(ownClaims()[0].id)
  expect(payers()).not.toMatch('Numbered Ltd')
  await ask(finance, `collect/delCollect?id=${receipt.id}`)
  expect(await listed('Numbered Ltd')).toBeUndefined()
})

test('a receipt above the total of the order with its number is not claimed automatically: the salesperson gets a message', async () => {
  await ask(sales, 'company/addCompanyandContacts', { company: { name: 'Three orders Ltd' } })
  const about = { company_id: companies.next - 1, gmt_create: now() }
  const orders = [1, 2, 3].map((key) => addOrder(`${key}`, about, [{ product_id: 1, amount: 100, price: 2 }]))
  const form = { registrationDate: today(), currencyEname: 'USD', exchangeRate: 7, payName: 'Holding AG', money: 600 }
  const waits = () =>
    messages
      .by('sourceid', about.company_id)
      .filter(({ isSeen, sourceType }) => !isSeen && sourceType === messageCodes.moneyWaits)
      .map(({ userId }) => userId)
  const typed = { ...form, collectCode2: orders[0].offer_number }
  await ask(finance, 'collect/addCollect', { newreceive: typed })
  const { id, offerReceiveMoney } = await listed('Holding AG')
  expect([offerReceiveMoney, waits()]).toEqual([0, [sales]])
  // Finance corrects the receipt: without the number, its customer is unknown.
  await ask(finance, 'collect/addCollect', { newreceive: { ...typed, id, collectCode2: '' } })
  expect(waits()).toEqual([])
  await ask(finance, 'collect/addCollect', { newreceive: { ...typed, id } })
  expect(waits()).toEqual([sales])
  const targetlist = orders.map(({ id: targetid }) => ({ type: 1, targetid, money: 200 }))
  expect(await ask(sales, 'collect/receive', { collectId: id, targetlist })).toMatchObject({ code: 1 })
  expect(waits()).toEqual([])

  // Three deposits aren't more than the total of one order: the salesperson corrects what the service has claimed.
  const large = addOrder('large', about, [{ product_id: 1, amount: 100, price: 90 }])
  await ask(finance, 'collect/addCollect', { newreceive: { ...typed, collectCode2: large.offer_number } })
  const [claim] = claims.by('offer_id', large.id)
  expect(await ask(sales2, `collect/cancelReceiveMoney?id=${claim.id}`)).toBe('只能修改自己的认领记录')
  expect(await ask(sales, `collect/cancelReceiveMoney?id=${claim.id}`)).toBe('done')
})

test('a receipt with a number that several orders or shipments share is not claimed automatically', async () => {
  const { order, waybill } = shippedOrder('shared')
  const { waybill: second } = shippedOrder('part')
  const { offer, ...rest } = await ask(sales, `offer/getOfferDetailbyid?id=${order.id}`)
  await ask(sales, 'offer/save', { ...rest, offer: { ...offer, offerCode2: 'PO-1001 ' } })
  for (const { id } of [waybill, second]) waybills.save({ id, waybillCode2: 'PO-1001' })
  const register = async (payName: string, money = 50) => {
    const newreceive = { registrationDate: today(), currencyEname: 'USD', exchangeRate: 7, money, payName }
    await ask(finance, 'collect/addCollect', { newreceive: { ...newreceive, collectCode2: 'PO-1001' } })
    return listed(payName)
  }
  expect(await register('One order')).toMatchObject({ offerReceiveMoney: 50, waybillReceiveMoney: 0 })
  expect(await register('Its refund', -50)).toMatchObject({ offerReceiveMoney: -50 })
  const other = addOrder('other', { company_id: company_id(), gmt_create: '2026-05-04 10:00:00' }, [])
  offers.save({ id: other.id, offerCode2: 'PO-1001' })
  const { id } = await register('Two orders')
  expect(await listed('Two orders')).toMatchObject({ offerReceiveMoney: 0, waybillReceiveMoney: 0 })
  const newreceive = { ...collects.get(id)!, collectCode2: order.offer_number }
  await ask(finance, 'collect/addCollect', { newreceive })
  expect(await listed('Two orders')).toMatchObject({ offerReceiveMoney: 50 })
})

test('an order can be deleted after its deposit was refunded: the claims keep its number, and no receipt is expected', async () => {
  const about = { company_id: company_id(), gmt_create: '2026-05-04 10:00:00' }
  const { id, offer_number } = addOrder('cancelled', about, [{ product_id: 1, amount: 100, price: 2 }])
  const register = (money: number) => {
    const newreceive = { registrationDate: today(), currencyEname: 'USD', exchangeRate: 7, money, payName: 'Gone Ltd' }
    return ask(finance, 'collect/addCollect', { newreceive: { ...newreceive, collectCode2: offer_number } })
  }
  await ask(sales, 'offer/addPreReceving', { offer_id: id, receiving_money: 140, oper_date: today() })
  const reported = () => factsOfReceipts('offer_id').filter(({ user_id }) => user_id === sales).length
  await register(60)
  expect(await ask(sales, `offer/deloffer?id=${id}`)).toMatch('尚未退款')
  await register(-60)
  const before = reported()
  expect(await ask(sales, `offer/deloffer?id=${id}`)).toBe('done')

  const { list } = await ask(finance, 'collect/getOfferReceiveMoneyList', { keyword: offer_number })
  expect(list.map(({ money }: ClaimRow) => money)).toEqual([-60, 60])
  expect((await ask(sales, 'collect/getCollectList2', { role: 'sale', keyword: 'Gone Ltd' })).list).toEqual([])
  expect(preReceives.by('offer_id', id)).toEqual([])
  expect(reported()).toBe(before)
  await ask(finance, `collect/cancelReceiveMoney?id=${list[0].id}`)
  expect(await listed('Gone Ltd')).toMatchObject({ offerReceiveState: 0, waybillReceiveState: 0 })
})

// The steps: an amount in brackets is a new expected receipt, one without is a receipt that has come.
test.each<[string, steps: (number | [number])[], expected: number[]]>([
  ['a deposit that has come', [[3000], [7000], 3000], [7000]],
  ['a deposit without a plan for the rest', [[3000], 3000], []],
  ['the rest, noted after the deposit', [6000, [4000]], [4000]],
  ['all, noted after the deposit', [3000, [3000], [7000]], [7000]],
  ['the second of two', [[3000], [2000], 3000, [1000], 2000], [1000]],
  ['a small rest', [[3000], 2990], []],
  ['all of it', [[3000], [7000], 3000, 7000], []],
  ['the rest, noted before the deposit', [[3000], 7000], [3000]],
  ['the rest, noted between two payments', [3000, [2000], 5000], [2000]],
  ['half of it, planned before it comes', [[5000], 5000], []],
  ['a deposit noted beside the whole sum', [[3000], [10000]], [3000, 10000]],
])('the receipts that are still expected: %s', async (name, steps, expected) => {
  const about = { company_id: company_id(), gmt_create: '2026-05-04 10:00:00' }
  const offer = addOrder(name, about, [{ product_id: 1, amount: 1000, price: 10 }])
  for (const [at, step] of steps.entries()) {
    const plan = { offer_id: offer.id, receiving_money: Number(step), oper_date: `2026-0${at + 1}-01` }
    if (typeof step === 'number') addReceipt(name, { money: step, registrationDate: today() }, [{ offer }])
    else await ask(sales, 'offer/addPreReceving', plan)
  }
  const list = await ask(sales, 'offer/getPreReceiveList')
  const found = list.filter(({ offer_number }: OfferRow) => offer_number === offer.offer_number)
  expect(found.map(({ receiving_money }: PreReceive) => receiving_money)).toEqual(expected)
})

test('a deposit is expected again if the claim of its receipt is cancelled; later receipts pay the later plans', async () => {
  const about = { company_id: company_id(), gmt_create: '2026-05-04 10:00:00' }
  const offer = addOrder('undone', about, [{ product_id: 1, amount: 1000, price: 10 }])
  const plan = (money: number, month: number, id?: number) =>
    ask(sales, 'offer/addPreReceving', {
      id,
      offer_id: offer.id,
      receiving_money: money,
      oper_date: `2026-0${month}-01`,
    })
  const plans = async (): Promise<(PreReceive & { desc: string })[]> =>
    (await ask(sales, `offer/getReceiveList?id=${offer.id}`)).prelist
  const late = async () => (await plans()).filter(({ desc }) => desc).map(({ receiving_money }) => receiving_money)
  const pay = (money: number, currencyEname = 'USD') =>
    addReceipt('undone', { money, currencyEname, registrationDate: today() }, [{ offer }])

  await plan(3000, 1)
  const { id } = pay(3000)
  await plan(2000, 2)
  for (const amount of [500, 1200]) {
    offerProducts.save({ id: linesOf(offer)[0].id, amount })
    expect(await late()).toEqual([2000])
  }
  await ask(finance, `collect/cancelReceiveMoney?id=${claims.by('collectid', id)[0].id}`)
  expect(await late()).toEqual([3000, 2000])
  pay(3000)
  expect(await late()).toEqual([2000])
  pay(cents(2000 * offer.exchange_rate), 'CNY')
  expect(await late()).toEqual([])

  // A paid plan that is corrected stays paid; with another amount and another day, it counts as the next payment.
  const [deposit] = await plans()
  for (const [money, month, open] of [
    [3000, 3, []],
    [4000, 3, [4000]],
    [2900, 3, []],
    [2500, 4, [2500]],
  ] as const) {
    await plan(money, month, deposit.id)
    expect(await late()).toEqual(open)
  }
})

test('if receipts are only claimed for orders, the forecast has their due and received amounts', async () => {
  const month = async () => {
    const [, { yishou, qianshou }] = await ask(finance, 'payapply/getPayandReceiveForecast')
    return [yishou, qianshou]
  }
  const { id } = orgsets.save({ ...orgset(), reveiveTarget: 'o' })
  const before = await month()
  const sold = { company_id: company_id(), gmt_create: now(), delivery: 0, payday: 0, exchange_rate: 7 }
  const offer = addOrder('due', sold, [{ product_id: 1, amount: 100, price: 2 }])
  const steps = [await month()]
  addReceipt('due', { money: 200, exchangeRate: 7, registrationDate: today() }, [{ offer }])
  steps.push(await month())
  orgsets.save({ id, reveiveTarget: 'oaw' })
  expect(steps.map((sums) => sums.map((sum, at) => Math.round(sum - before[at])))).toEqual([
    [0, 1400],
    [1400, 0],
  ])
})

test('a spreadsheet of receipts is imported as a whole or not at all; known receipts are not registered again', async () => {
  const head = ['收款日期', '币种', '金额', '付款人', '收款账号', '自定义单号']
  const [{ account_no, name, other }] = banks.rows
  const account = `${account_no}(${name})${other && `(${other})`}`
  const upload = async (...rows: (string | number)[][]) => {
    const content = await writeSheet([head, ...rows]).toBuffer()
    const body = new FormData()
    body.append('file', new File([new Uint8Array(content)], 'receipts.xlsx'))
    return ask(finance, 'collect/importCollectList', body)
  }
  const digits = account_no.replaceAll(' ', '')
  const good = ['2026-05-04', 'eur', '€1,099.50', 'Sheet Ltd', digits]
  const wrong: [date: string, ...string[]][] = [
    ['2026-02-31', 'USD', '1', 'A', account],
    ['03/04/2026', 'USD', '1', 'B', account],
    ['2026-05-04', 'ABC', '1', 'C', account],
    ['2026-05-04', 'USD', '-1', 'D', account],
    ['2026-05-04', 'USD', '1', 'E', 'x'],
    ['2026-05-04', 'EUR', '12.500', 'F', account],
  ]
  const [sum, ...faults] = await upload(good, ...wrong)
  expect(sum).toContain('未导入任何内容')
  expect(faults.map((line: string) => line.slice(0, 3))).toEqual(['第3行', '第4行', '第5行', '第6行', '第7行', '第8行'])
  expect(await listed('Sheet Ltd')).toBeUndefined()
  // A date whose cell has lost its format is days since 1900, and the account has lost its last digit.
  expect(await upload(good, [46146, 'USD', 1250, 'Days Ltd', Number(digits)])).toHaveLength(3)
  // The same statement a week later: an equal receipt was added, nothing else is booked twice.
  const grown = await upload(good, good, [46146, 'USD', 1250, 'Days Ltd', account])
  expect(grown.slice(0, 2)).toEqual(['共3条，成功1条，失败0条', '2条以前已登记，未重复登记'])
  expect(await listed('Days Ltd')).toMatchObject({ registrationDate: '2026-05-04', receiveAccount: account })
  // Somebody has typed a payment with a later day.
  const newreceive = { registrationDate: '2026-05-06', currencyEname: 'USD', exchangeRate: 7, money: 64, payName: 'Late' } // prettier-ignore
  await ask(finance, 'collect/addCollect', { newreceive })
  const [, doubt] = await upload(['2026-05-05', 'USD', 64, 'Late GmbH', account])
  expect(doubt).toMatch(/第2行：Late GmbH：可能与2026-05-06的收款SK\d+重复/)
  // The order's number is corrected in the sheet. Beside the old row, the same sheet has another payment.
  const numbered = (number: string) => ['2026-05-07', 'USD', 65, 'Number Ltd', account, number]
  await upload(numbered('N-1'))
  expect(await upload(numbered('N-1'), numbered('N-2'))).toHaveLength(4)
  expect((await upload(numbered('N-2'), numbered('N-3')))[2]).toMatch('第3行：Number Ltd：可能与2026-05-07的收款')
  expect(await listed('Sheet Ltd')).toMatchObject({
    currencyEname: 'EUR',
    money: 1099.5,
    exchangeRate: 7.72,
    receiveAccount: account,
  })
})

test('a bank statement with signed amounts: refused because of payments to others', async () => {
  const rows = [900, -15].map((money) => ['2026-05-08', 'USD', money, 'Signed', banks.rows[0].account_no])
  const content = await writeSheet([['收款日期', '币种', '金额', '付款人', '收款账号'], ...rows]).toBuffer()
  const body = new FormData()
  body.append('file', new File([new Uint8Array(content)], 'receipts.xlsx'))
  const answer = await ask(finance, 'collect/importCollectList', body)
  expect(answer.at(-1)).toBe('第3行：金额：“-15”是支出，请只保留收入的行再导入')
})

test.each([
  ['借贷标志', '借', '贷', true],
  ['Dr/Cr', 'CR.', 'DR.', true],
  ['D/C', 'C', 'D', true],
  ['借贷标志', '贷', '贷', false],
  ['附言', '付款', '货款', false],
  ['客户等级', 'C', 'D', false],
  ['客户类别', 'C', 'D', false],
])('a bank statement with the column %s (%s, %s): refused because of payments to others: %s', async (...row) => {
  const [title, first, second, refused] = row
  const receipt = (money: number) => ['2026-05-08', 'USD', money, `Marks ${title}${second}`, banks.rows[0].account_no]
  const head = ['收款日期', '币种', '金额', '付款人', '收款账号', title]
  const content = await writeSheet([head, [...receipt(900), first], [...receipt(15), second]]).toBuffer()
  const body = new FormData()
  body.append('file', new File([new Uint8Array(content)], 'receipts.xlsx'))
  const answer = await ask(finance, 'collect/importCollectList', body)
  const expected = refused ? `“${title}”列中有支出，请只保留收入的行再导入` : '共2条，成功2条，失败0条'
  expect([answer].flat()[0]).toBe(expected)
})

test('a longer version of a bank statement adds only the new receipts, also if finance has corrected the old ones', async () => {
  const account = banks.rows[0].account_no
  const upload = async (...rows: [payer: string, money: number, number?: string][]) => {
    const cells = rows.map(([payer, money, number = '']) => ['2026-05-06', 'USD', money, payer, account, number])
    const head = ['收款日期', '币种', '金额', '付款人', '收款账号', '自定义单号']
    const content = await writeSheet([head, ...cells]).toBuffer()
    const body = new FormData()
    body.append('file', new File([new Uint8Array(content)], 'receipts.xlsx'))
    const before = collects.rows.length
    await ask(finance, 'collect/importCollectList', body)
    return collects.rows.length - before
  }
  const correct = async (payName: string, fields: object) => {
    const row = await listed(payName)
    expect(await ask(finance, 'collect/addCollect', { newreceive: { ...row, ...fields } })).toBe('done')
  }
  const typed = { registrationDate: '2026-05-06', currencyEname: 'USD', exchangeRate: 7, collectCode2: 'T-1' }
  await ask(finance, 'collect/addCollect', { newreceive: { ...typed, payName: 'Typed Ltd', money: 70 } })
  expect(await upload(['GROWN LTD', 10], ['GROWN LTD', 10], ['TYPED LTD', 70])).toBe(2)
  await correct('GROWN', { payName: 'Someone else', collectCode2: 'G-1', money: 10.5 })
  await correct('Typed Ltd', { payName: 'Typed Holding' })
  expect(await upload(['GROWN LTD', 10, 'G-1'], ['GROWN LTD', 10], ['TYPED LTD', 70], ['GROWN LTD', 10])).toBe(1)
  expect(await upload(['TYPED LTD', 70, 'T-2'], ['TYPED LTD', 70, 'T-3'])).toBe(1)

  // Exported and imported again, the receipts are as they were corrected.
  expect(await upload(['Someone else', 10.5, 'G-1'], ['Typed Holding', 70, 'T-1'])).toBe(0)

  // People shorten names. If two payers may be meant, both are registered.
  for (const [payName, money] of [
    ['Kessler Licht', 81],
    ['Kessler', 82],
    ['Kessler', 83],
  ])
    // prettier-ignore
    await ask(finance, 'collect/addCollect', { newreceive: { ...typed, payName, money } })
  expect(await upload(['KESSLER LICHT GMBH', 81], ['KESSLER LICHT GMBH', 82])).toBe(0)
  expect(await upload(['KESSLER LICHT GMBH', 83], ['KESSLER BAU AG', 83])).toBe(2)

  // Somebody who types statements may spell a payer in two ways.
  expect(await upload(['Acme S.A.', 84], ['Acme S.A.', 84])).toBe(2)
  expect(await upload(['ACME SA', 84], ['Acme Trading SA', 84])).toBe(1)

  // Receipts of earlier versions don't know their statement.
  const { id } = await listed('GROWN')
  collects.save({ id, statement: undefined, collectCode2: 'G-2' })
  expect(await upload(['GROWN LTD', 10], ['GROWN LTD', 10], ['GROWN LTD', 10])).toBe(0)
})

test('a shipment can only be in one tax rebate, and has the state of this rebate', async () => {
  const { waybill } = shippedOrder('rebate')
  const save = (rebate: object, ids: number[]) =>
    ask(finance, 'rebateTax/add2', { rebate, rebatewaybills: ids.map((waybillid) => ({ waybillid })) })
  const state = () => waybillRow(waybill).rebateStatus
  await save({ rebateno: 'TS-1', status: 1 }, [waybill.id])
  expect(state()).toBe(1)
  expect(await save({ rebateno: 'TS-2', status: 0 }, [waybill.id])).toBe(`出运单${waybill.waybillCode}已有退税`)
  const [{ rebateid: id }] = rebateWaybills.by('waybillid', waybill.id)
  const expected = () => waybillRow(waybill).preRebateMoney
  const refunded = expected()
  const [{ id: line }] = waybillProducts.by('waybillid', waybill.id)
  waybillProducts.save({ id: line, rebaterate: 1 })
  await save({ id, rebateno: 'TS-1', status: 1, remark: 'refunded' }, [waybill.id])
  expect(expected()).toBe(refunded)
  await save({ id, rebateno: 'TS-1', status: 0 }, [waybill.id])
  expect(expected()).toBeLessThan(refunded)
  expect(state()).toBe(0)
  await save({ id, rebateno: 'TS-1', status: 0 }, [])
  expect(state()).toBe(2)
})

test('an invoice notice has the buyer and the amounts for the supplier; salespeople can not read it', async () => {
  expect(await ask(sales, 'invoice/getInvoiceNoticeDetail', { id: 1 })).toBeTypeOf('string')
  const notice = await ask(finance, 'invoice/getInvoiceNoticeDetail', { id: 1 })
  expect(notice.productlist.flatMap(({ price, invoicePrice }: NoticeLine) => [price, invoicePrice])).not.toContain(null)
  const file = await send(finance, 'invoice/exportInvoiceNotice', notice)
  const sheet = await readSheet(Buffer.from(await file.arrayBuffer()))
  const above = sheet.slice(0, 4).map(([text]) => text)
  const [{ supplierCompanyName }] = notice.productlist
  const expected = [`销售方: ${supplierCompanyName}`, `通知单号: ${notice.data.code}`, `购买方: ${notice.header.cname}`]
  expect(above).toEqual(expect.arrayContaining(expected))
  const amount = ({ invoicePrice, invoiceCount }: NoticeLine) => invoicePrice! * invoiceCount
  const total = sheet.find(([text]) => text === '合计')!.findLast((cell) => cell !== null)
  expect(total).toBeCloseTo(
    notice.productlist.reduce((sum: number, line: NoticeLine) => sum + amount(line), 0),
    2,
  )
})

test('the fields of an invoice are read from the text in its file; a photo has none', async () => {
  const page = await send(finance, '../outside/invoice')
  const read = (file: Blob, name: string) => {
    const form = new FormData()
    form.append('file', file, name)
    return ask(finance, 'Invoice/invoiceDiscern2', form)
  }
  const { companyName: supplierName, itaxpayerno } = suppliers.get(1)!
  const { data } = await read(await page.blob(), 'invoice.svg')
  expect(data).toMatchObject({ supplierName, itaxpayerno, money: 4400, taxmoney: 4972 })
  expect((await read(new Blob(['photo']), 'invoice.png')).data).toEqual({})
})

test.each([
  [50000, 500],
  [300000, 4000],
  [600000, 10000],
  [-5000, 0],
])('the commission on %d', (amount, commission) => {
  const tiers = { level1Rate: 1, level1Money: 200000, level2Rate: 2, level2Money: 500000, level3Rate: 2 }
  expect(commissionOf(amount, tiers)).toBe(commission)
})

/** Only months that have begun have wages. */
const startIn2032 = () => void vi.useFakeTimers({ now: new Date('2032-01-05T09:00'), toFake: ['Date'] })
afterEach(() => void vi.useRealTimers())

test('an order counts in only one wage, also after a change of its seller or day', async () => {
  startIn2032()
  const { order } = shippedOrder('handed over')
  const pay = async (userid: number, month: number) => {
    const { allMoneyDetail } = await ask(finance, 'Salary/add', { userid, year: 2026, month, type: 6 })
    return allMoneyDetail.includes(order.offer_number)
  }
  const before = await pay(sales, 5)
  offers.save({ id: order.id, user_id: sales2 })
  expect([before, await pay(sales2, 5)]).toEqual([true, false])
  offers.save({ id: order.id, user_id: sales, gmt_create: '2026-06-01 09:00:00' })
  expect(await pay(sales, 6)).toBe(false)
})

test('a receipt that is claimed again counts in only one wage: later wages have only the additional amount', async () => {
  startIn2032()
  const { order } = shippedOrder('claimed anew')
  const newreceive = {
    registrationDate: today(),
    currencyEname: 'USD',
    exchangeRate: 7,
    money: 150,
    payName: 'Anew Ltd',
  }
  await ask(finance, 'collect/addCollect', { newreceive })
  const { id: collectId } = await listed('Anew Ltd')
  async function claimIn(month: string, money: number) {
    const targetlist = [{ type: 1, targetid: order.id, money }]
    await ask(finance, 'collect/receive', { collectId, targetlist, isOverReceiveConfirmed: true })
    const { id } = claims.by('collectid', collectId).at(-1)!
    await ask(finance, 'collect/updateReceiveTime', { id, createTime: `2031-${month}-05` })
    return id
  }
  const pay = async (month: number) =>
    (await ask(finance, 'Salary/add', { userid: sales, year: 2031, month, type: 5 })).allMoney
  const id = await claimIn('01', 100)
  expect(await pay(1)).toBe(700)
  await ask(finance, `collect/cancelReceiveMoney?id=${id}`)
  await claimIn('02', 80)
  await claimIn('02', 50)
  // The first wage stays: the second one has subtracted the cancelled 100.
  expect([await pay(2), await pay(2), await pay(1)]).toEqual([210, 210, 700])
  await claimIn('03', 20)
  expect(await pay(3)).toBe(140)
  // Claims that are cancelled after the wages reduce the next wages, but none below 0.
  for (const { id } of claims.by('collectid', collectId).slice())
    await ask(finance, `collect/cancelReceiveMoney?id=${id}`)
  const earn = (month: string, money: number, exchangeRate = 7) => {
    const { id } = addReceipt(month, { money, exchangeRate, registrationDate: today() }, [{ offer: order }])
    const [claim] = claims.by('collectid', id)
    return claims.save({ id: claim.id, createTime: dayjs(`2031-${month}-05`).unix() }).id
  }
  earn('05', 100)
  earn('06', 90)
  expect([await pay(4), await pay(5), await pay(5), await pay(6), await pay(7)]).toEqual([0, 0, 0, 280, 0])

  // The same for a refund that belonged to another customer.
  earn('08', 100)
  const refund = earn('08', -40)
  expect(await pay(8)).toBe(420)
  await ask(finance, `collect/cancelReceiveMoney?id=${refund}`)
  expect([await pay(9), await pay(10)]).toEqual([280, 0])

  // Converted at an odd rate, the wage is still right to the cent.
  const wrong = earn('11', 5.49, 1.1)
  expect(await pay(11)).toBe(6.04)
  await ask(finance, `collect/cancelReceiveMoney?id=${wrong}`)
  earn('12', 5.49, 1.1)
  expect(await pay(12)).toBe(0)
})
