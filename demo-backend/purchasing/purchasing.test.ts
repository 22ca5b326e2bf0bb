/*
 * Tests the life of a purchase order from draft to approval, and the care of suppliers: contacts,
 * names, import and renaming. Requests go through ask, which gives the data of an answer or its
 * text, so refusals and warnings are checked by their words. The constants below form a valid
 * order that the tests spread and alter in one or two places. The tests also use the seeded
 * records, so one that alters a seeded supplier has to put him back.
 */
import { expect, test } from 'vitest'
import type { PurchaseDetail, SupplierDetail } from '../../src/purchasing/purchasing.types'
import { approvalsOf } from '../flow/approvals'
import { listGoodsToBuy } from '../flow/lists/purchases'
import { dispatchProducts, purchases, stockMoves, suppliers } from '../flow/records'
import { useDemoService } from '../useDemoService'
import { sheetFile } from '../sheets'

const { ask } = useDemoService()

const [admin, sales, buyer, inspector, chief] = [1, 3, 6, 7, 9]

const detail = (id: number): Promise<PurchaseDetail> => ask(buyer, `purchase/getPurchaseDetail?withunit=1&id=${id}`)
/**
 * The approvals of a purchase in short form, the current one first.
 */
const states = (id: number) => approvalsOf('purchase', id).map(({ state, approveUserid }) => [state, approveUserid])

/**
 * The rate, and the count below, are text, as a form would send them.
 */
const head = { supplierid: 3, supplierCompanyName: '永康恒沃杯业有限公司', currency: 'CNY', exchangeRate: '1' }
const bottle = { product_id: 3, productCname: '不锈钢保温瓶', count: '10', price: 28, offerProductid: 0, beishu: 1 }
const order = { purchase: head, list: [bottle], approveUserid: chief }

test('an order can be read after a phone number was typed as its days of credit', async () => {
  const { id } = await ask(buyer, 'purchase/save', { ...order, purchase: { ...head, payday: 13800001111 } })
  // So many days lead to no valid date. The due date must then be empty instead of making the
  // order unreadable.
  expect((await detail(id)).purchase).toMatchObject({ payDate: '' })
})

test('an order is submitted, handed up and approved, and waits for approval again after a change', async () => {
  // A draft may lack a price and an approver. It is stored in state 0 and asks nobody for
  // approval.
  const draft = { ...order, list: [{ ...bottle, price: null }], isDraft: true, approveUserid: 0 }
  const { id } = await ask(buyer, 'purchase/save', draft)
  expect([purchases.get(id)!.approveState, states(id)]).toEqual([0, []])

  const stored = await detail(id)
  expect(stored.productlist[0].price).toBeNull()
  // The new line comes first and has no id, the stored one follows with its id. So the test can
  // tell that the order of the lines is kept and that just the new one gets a new id.
  const lines = [
    { ...bottle, count: 2 },
    { ...stored.productlist[0], price: 28 },
  ]
  const costlist = [
    { cname: '运费', money: 100 },
    { cname: '折扣', money: '-20' },
  ]
  await ask(buyer, 'purchase/save', { ...order, purchase: stored.purchase, list: lines, costlist })
  const changed = await detail(id)
  expect(changed.productlist.map((line) => [line.count, line.id === stored.productlist[0].id])).toEqual([
    [2, false],
    [10, true],
  ])
  // The costs are 100 - 20 = 80, and the goods are 2 × 28 + 10 × 28 = 336, which makes 416 in
  // total. The text '-20' has to be counted as a number.
  expect(changed.purchase).toMatchObject({ freight: 80, totalPrice: 416, approveState: 1 })

  const [{ id: first }] = approvalsOf('purchase', id)
  // The request waits for the chief, so even the administrator can't decide it and gets a text
  // instead.
  expect(await ask(admin, 'purchase/passPurchaseApprove', { id: first })).toContain('韩立新')
  // Handing up puts the purchase in state 4 and makes a request for the next approver, which is
  // why the id is read again before the approval.
  await ask(chief, 'purchase/submitUpPurchaseApprove', { id: first, approveUserid: admin, remark: '金额较大' })
  expect(purchases.get(id)!.approveState).toBe(4)
  await ask(admin, 'purchase/passPurchaseApprove', { id: approvalsOf('purchase', id)[0].id })
  expect(purchases.get(id)!.approveState).toBe(2)

  const again = { ...order, purchase: changed.purchase }
  // Saved twice on purpose: the second save must not leave two waiting requests.
  await ask(buyer, 'purchase/save', again)
  await ask(buyer, 'purchase/save', again)
  expect(purchases.get(id)!.approveState).toBe(1)
  expect(states(id).filter(([state]) => state === 'waits')).toEqual([['waits', chief]])
})

test('a waiting order is sent to the chosen approver, and again only after a change', async () => {
  const { id } = await ask(buyer, 'purchase/save', order)
  // Reads the order afresh before each save, as an editor would, and checks that there is exactly
  // one request, for the chosen approver. Its id shows whether the request was replaced.
  const save = async (approveUserid: number, count: number) => {
    const { purchase, productlist } = await detail(id)
    const [line] = productlist
    await ask(buyer, 'purchase/save', { purchase, list: [{ ...line, count }], approveUserid })
    const [approval, ...others] = approvalsOf('purchase', id)
    expect([others, (await detail(id)).approveUserid]).toEqual([[], approveUserid])
    return approval.id
  }
  const request = await save(chief, 10)
  // Saving the same content for the same approver keeps the request. A count of 11 instead of 10
  // replaces it, and so does another approver.
  expect(await save(chief, 10)).toBe(request)
  const changed = await save(chief, 11)
  expect(changed).not.toBe(request)
  expect(await save(admin, 11)).not.toBe(changed)
})

test.each([
  ['without the right', sales, {}, '您没有权限'],
  ['with an approver without the right', buyer, { approveUserid: sales }, '请选择审核人'],
  ['with a number that is taken', buyer, { purchase: { ...head, purchaseCode: 'TAKEN' } }, 'TAKEN已被使用'],
  ['with a deleted product', buyer, { list: [{ ...bottle, product_id: 999 }] }, '产品不存在'],
])('nothing is stored %s', async (_case, user, change, text) => {
  // The purchase with the taken number is made by the first case that finds none. It must exist
  // before the rows are counted, or it would look like something the refused request had stored.
  if (!purchases.by('purchaseCode', 'TAKEN').length) {
    await ask(buyer, 'purchase/save', { ...order, purchase: { ...head, purchaseCode: 'TAKEN' } })
  }
  const before = purchases.rows.length
  expect(await ask(user, 'purchase/save', { ...order, ...change })).toContain(text)
  expect(purchases.rows).toHaveLength(before)
})

test('if two buyers order the goods of the same line, the second approval comes with a warning', async () => {
  // Takes a line of goods that is still to be bought and is not a part of another product.
  const [line] = listGoodsToBuy({}).filter(({ is_bom }) => !is_bom)
  const waits = line.amount - line.purchaseCount
  const { offerProductid, product_id, xiaoshoubeishu: beishu } = line
  const bought = { offerProductid, product_id, beishu, xiaoshoubeishu: beishu, waitPurchaseCount: waits, price: 1 }
  const both = { ...order, list: [{ ...bought, count: waits }] }
  // Each of the two orders asks for the whole remaining quantity, and both can be saved because
  // neither has been approved yet.
  const ids = [await ask(buyer, 'purchase/save', both), await ask(buyer, 'purchase/save', both)].map(({ id }) => id)
  // With both orders waiting, the line no longer appears among the goods to buy.
  expect(listGoodsToBuy({ offerProductids: String(offerProductid) })).toEqual([])
  const pass = (id: number) => ask(chief, 'purchase/passPurchaseApprove', { id: approvalsOf('purchase', id)[0].id })
  expect(await pass(ids[0])).not.toContain('超出')
  // The first approval covers the need, so the second exceeds it. That is a warning and no
  // refusal: both end in state 2.
  expect(await pass(ids[1])).toContain('超出')
  expect(ids.map((id) => purchases.get(id)!.approveState)).toEqual([2, 2])
})

test('contacts keep their order, names are used once, and suppliers with orders can’t be deleted', async () => {
  const supplier = { companyName: '新昌五金厂', country_code: 'DE' }
  // The second contact is empty and isn't stored, as the list of names further down shows.
  const { id } = await ask(buyer, 'supplier/addSupplierandContact', { supplier, contacts: [{ name: 'A' }, {}] })
  const read = (): Promise<SupplierDetail> => ask(buyer, `supplier/getDetailbyid?id=${id}`)
  const { supplier: stored, contactlist } = await read()
  expect(stored).toMatchObject({ country_name: '德国', contactName: 'A' })
  const changed = { ...stored, level: 'A' }
  await ask(buyer, 'supplier/editSupplier', { supplier: changed, contactlist: [{ name: 'B' }, ...contactlist] })
  // B was put before A in the save above, and moving A to the top turns them round again.
  await ask(buyer, `supplier/setContactToTop?id=${contactlist[0].id}`)
  expect((await read()).contactlist.map(({ name }) => name)).toEqual(['A', 'B'])
  expect((await ask(buyer, `supplier/getChangeRecord?id=${id}`))[0].content).toBe('级别: - → A')

  expect(await ask(inspector, `supplier/delSupplier?id=${id}`)).toContain('您没有权限')
  // A supplier may keep his own name, also with a space at the end. With id 0, for a new supplier,
  // the same name is taken.
  expect(await ask(buyer, 'supplier/checkSupplierName', { id, name: '新昌五金厂 ' })).toBe('ok')
  expect(await ask(buyer, 'supplier/checkSupplierName', { id: 0, name: '新昌五金厂' })).toContain('已存在')
  // Another supplier has had this name since earlier.
  const twin = suppliers.add({ ...suppliers.get(id)!, id: 0, companyName: '新昌五金厂 ' })
  // The twin's name differs from the first supplier's just by a space. As it is his own already,
  // he must remain editable and not be stopped by the clash.
  expect(await ask(buyer, 'supplier/checkSupplierName', { id: twin.id, name: '新昌五金厂' })).toBe('ok')
  expect(await ask(buyer, 'supplier/editSupplier', { supplier: twin, contactlist: [] })).toBe('done')
  expect(await ask(buyer, 'supplier/delSupplier?id=3')).toContain('不能删除')
  await ask(buyer, `supplier/delSupplier?id=${id}`)
  expect(suppliers.get(id)).toBeUndefined()
})

test('imported rows of one company make one supplier; the mended sheet completes it', async () => {
  // Uploads the same three rows with the given headings for the mail and phone columns. The titles
  // fill row 1, so the data has the numbers 2 to 4 in the report.
  const upload = async (mail: string, phone: string) => {
    const titles = ['公司名', '国家地区', '联系人', mail, phone].map((title) => ({ title }))
    const rows = [
      ['义乌小商品厂', '中国', '甲', 'jia@yiwu.example', '0579 1'],
      ['义乌小商品厂', '中国', '乙', 'yi@yiwu.example', ''],
      ['火星制造', '火星', '丙', '', ''],
    ]
    const sheet = (await sheetFile('x.xlsx', ['x', titles, rows])) as { content: Buffer }
    const form = new FormData()
    form.append('file', new File([new Uint8Array(sheet.content)], 'x.xlsx'))
    return ask(buyer, 'supplier/import', form)
  }
  // The two unknown headings are reported and their columns left out, while the rest is imported.
  // Row 4 fails because of its country, and rows 2 and 3 become one supplier with two contacts.
  expect(await upload('电子邮箱', '固话')).toEqual([
    '共3条，成功2条，失败1条',
    '这些列未导入：电子邮箱, 固话',
    '第4行：国家地区：“火星”不存在',
    '第2, 3行：义乌小商品厂：导入成功，2个联系人',
  ])
  const said = '第2, 3行：义乌小商品厂：已有此供应商，新增0个联系人，补充：邮箱, 公司电话'
  // With headings that are recognised, the same rows find the supplier and his contacts again, so
  // nothing is added twice and just the missing values are filled in.
  expect((await upload('邮箱', '公司电话')).at(-1)).toBe(said)
  const { id, companyPhone } = suppliers.find(({ companyName }) => companyName === '义乌小商品厂')!
  const { contactlist } = await ask(buyer, `supplier/getDetailbyid?id=${id}`)
  expect([companyPhone, ...contactlist.map(({ email }: { email: string }) => email)]).toEqual(['0579 1', 'jia@yiwu.example', 'yi@yiwu.example']) // prettier-ignore
})

test('a renamed supplier is found by the new name in all lists, though documents have the old one', async () => {
  // A dispatch of goods from stock leads to a supplier who also appears in the stock log; the
  // lists below need one who is found in all of them.
  const stocked = dispatchProducts.find(({ warebatchid }) => !!warebatchid)!
  const lists = [
    ['purchase/getPageList', 'keyword'],
    ['Payapply/getPayapplyList', 'keyword'],
    ['invoice/getInvoiceList', 'keyword'],
    ['dispatch/getDispatchProductList', 'supplierCompanyName'],
    ['ware/getProstockLog', 'supplierCompanyName'],
  ]
  const [{ supplierCompanyName }] = stockMoves.by('warebatchid', stocked.warebatchid)
  const { id, companyName } = suppliers.find((supplier) => supplier.companyName === supplierCompanyName)!
  // Compares totals and not rows, since the rows may show different names after the change.
  const found = (name: string) =>
    Promise.all(lists.map(async ([path, field]) => (await ask(admin, path, { [field]: name, size: 9999 })).total))
  const before = await found(companyName)
  suppliers.save({ id, companyName: 'Phoenix Works' })
  // The case and the double space differ from the new name, and the search has to ignore both.
  expect(await found('phoenix  works')).toEqual(before)
  // Without this, finding nothing before and after would pass as well.
  expect(before.every((total) => total > 0)).toBe(true)
  // Puts the old name back, because the supplier belongs to the seeded data.
  suppliers.save({ id, companyName })
})

test('the log of changes contains an inspection day that was set for several orders at once', async () => {
  const ids = purchases.by('user_id', buyer).slice(0, 2).map(({ id }) => id) // prettier-ignore
  await ask(buyer, 'purchase/updatePreQualitytestDate', { ids: ids.join(), date: '2031-03-04' })
  // One request sets the day for both orders, but each has its own log, whose newest entry comes
  // first. The old value may be anything, so the pattern leaves it open.
  for (const id of ids)
    expect((await ask(buyer, `purchase/getChangeRecord?id=${id}`))[0].content).toMatch(/^预计质检: .* → 2031-03-04$/)
})
