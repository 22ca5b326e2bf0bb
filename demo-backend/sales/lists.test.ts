/*
 * Runs the demo backend's actions as users with different rights and checks the answers together
 * with the stored records. Requests go out through `call`, which gives the parsed answer with
 * `state_code` and `Data`, or through `send`, whose result can also be read as a file. Test data
 * is picked from the records by its properties instead of by fixed ids. The tests change records
 * and settings, so the order of steps within a test matters.
 */
import { readSheet } from 'read-excel-file/node'
import { expect, test } from 'vitest'
import { inquiryProducts, offers, products, waybills } from '../flow/records'
import { users } from '../seed/organisation'
import { thisYear } from '../time'
import { useDemoService } from '../useDemoService'

const { call, send } = useDemoService()

const [admin, manager, sales, sales2, merchandiser, buyer] = [1, 2, 3, 4, 5, 6]
const codeOf = async (...request: Parameters<typeof call>) => (await call(...request)).state_code

test('users need the right to set targets, to answer inquiries and to hand over offers and shipments', async () => {
  // Without `anTime` the inquiry has no answer yet.
  const open = inquiryProducts.find(({ anTime }) => !anTime)!
  const answer = { id: open.id, price: 30, currency: 'USD', deliveryDay: 9, VAT_rate: 0 }
  const own = offers.find(({ user_id, type, check_date }) => user_id === sales && type === 3 && !check_date)!
  const shipment = waybills.find(({ offerUserid }) => offerUserid === sales)!
  const handOver = { activeuserid: sales2, offerids: String(own.id) }
  const cases: [action: string, body: object, refused: number, allowed: number][] = [
    ['manager/postsalestarget', { department_id: 1, age: 2026, m1: '5' }, manager, admin],
    ['manager/postsalestarget', { user_id: sales2, age: 2026, m1: '5' }, sales2, manager],
    ['inquiry/replyInquiryProduct', { data: answer, overrideproduct: 'no' }, sales, buyer],
    ['offer/transferCreateUsers', handOver, sales2, manager],
    ['waybill/transferOfferUsers', { activeuserid: sales2, targetids: String(shipment.id) }, merchandiser, manager],
  ]
  // The refused user goes first, while the record is still as it was found. The action's name is
  // part of both compared arrays, so a failed check shows which case it was.
  for (const [action, body, refused, allowed] of cases) {
    expect([action, await codeOf(refused, action, body)]).toEqual([action, 0])
    expect([action, await codeOf(allowed, action, body)]).not.toEqual([action, 0])
  }
  expect(offers.get(own.id)!.user_id).toBe(sales2)
  // The order's new seller may see the contacts of the customer, who still belongs to a colleague.
  expect(await codeOf(sales2, `company/getContact?company_id=${own.company_id}`)).toBe(1)

  const price = () => products.get(open.productid)!.purchase
  const before = price()
  // Only the flag differs between these two requests: 'no' leaves the product's purchase price
  // alone, 'yes' overwrites it with the answered 30.
  await send(buyer, 'inquiry/replyInquiryProduct', { data: answer, overrideproduct: 'no' })
  expect(price()).toBe(before)
  await send(buyer, 'inquiry/replyInquiryProduct', { data: answer, overrideproduct: 'yes' })
  expect(price()).toBe(30)
})

test('who has left keeps his targets of the year, and is in no later one', async () => {
  users.save({ id: sales2, state: 0 })
  const people = async (year: number) => {
    const { depid } = users.get(sales2)!
    const { Data } = await call(manager, `manager/getsalestarget?department_id=${depid}&age=${year}`)
    return Data.map(({ user_id }: { user_id: number }) => user_id)
  }
  expect(await people(thisYear())).toContain(sales2)
  expect(await people(thisYear() + 1)).not.toContain(sales2)
  // Later steps that use this user need him active again.
  users.save({ id: sales2, state: 1 })
})

test('an export has the chosen columns, a row for each product, and repeats the document only if asked to', async () => {
  const offer = offers.find(({ type }) => type === 3)!
  const rows = async (ExportRepeat: 0 | 1) => {
    // The columns are chosen as 金额, 单号 but expected as 单号, 金额: the export keeps its own column
    // order.
    const chosen = { ExportCols: '金额,单号', ProductExportCols: '型号', ExportRepeat }
    await send(admin, 'offer/updateOfferExportSet', chosen)
    const file = await send(admin, 'offer/exportoffer', { company_id: offer.company_id, type: 3 })
    return readSheet(Buffer.from(await file.arrayBuffer()))
  }
  const [head, ...once] = await rows(0)
  expect(head).toEqual(['单号', '金额', '型号'])
  expect(once.every(([, , model]) => model)).toBe(true)
  // A row without a number is a further product of the document above it, so the customer needs an
  // offer with several products.
  expect(once.some(([number]) => !number)).toBe(true)
  expect((await rows(1)).every(([number]) => number)).toBe(true)

  // The choice of `sales` counts for himself alone; the other two still get what the admin saved
  // last.
  await send(sales, 'offer/updateOfferExportSet', { ExportCols: '单号', ProductExportCols: '', ExportRepeat: 0 })
  const chosenFor = async (userId: number) => (await call(userId, 'offer/getExportset')).Data.ExportCols
  expect(await Promise.all([sales, sales2, admin].map(chosenFor))).toEqual([
    ['单号'],
    ['单号', '金额'],
    ['单号', '金额'],
  ])
})
