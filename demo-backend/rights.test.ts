/*
 * Checks from outside, through requests of different users, that rights hold: hidden figures stay
 * hidden in each kind of answer, records that are missing from a user's lists can't be reached by
 * id, and users can do what their menu offers. Tests that need a special state write it straight
 * into the records and then ask as several users, with an admin or another entitled user as the
 * counterpart, so that a figure missing for everybody would fail, too. Users whose rights are
 * changed for a while get them back afterwards.
 */
import { readSheet } from 'read-excel-file/node'
import { expect, test, vi } from 'vitest'
import { findAction, ownActions, refuse, type Call } from './actions'
import { companies, contactsOf, poolSettings } from './customers/records'
import {
  deliveryNoticeProducts,
  dispatches,
  dispatchProducts,
  offerNotes,
  offers,
  suppliers,
  waybillProducts,
  waybills,
} from './flow/records'
import { menu } from './menu'
import {
  addArrival,
  addDispatch,
  addOrder,
  addPayment,
  addPurchase,
  addReceipt,
  addWaybill,
  boughtOf,
  day,
  linesOf,
  neededFor,
  shippedOf,
} from './seed/documents'
import { users } from './seed/organisation'
import { daysAgo } from './time'
import { useDemoService } from './useDemoService'

/**
 * `call` gives the parsed answer with its state, `send` the raw response, which is needed for
 * spreadsheets and for searching the text.
 */
const { call, send } = useDemoService()

/**
 * These numbers are the ids of the seeded users, so they must follow the order of the seed.
 */
const [admin, manager, sales, sales2, merchandiser, buyer] = [1, 2, 3, 4, 5, 6]
const [inspector, finance, purchasingManager, financeManager, inspector2] = [7, 8, 9, 10, 11]

/**
 * Returns only the data, so a refusal isn't noticed here; tests that expect one use `call`.
 */
const ask = async (...request: Parameters<typeof call>) => (await call(...request)).Data

test('figures that a user may not see are hidden in lists, sums, logs and spreadsheets', async () => {
  // `mers` is a list of ids joined by commas. Comparing the whole text finds an order that has
  // this merchandiser and no other.
  const order = offers.find(({ type, mers, user_id }) => type === 3 && user_id === sales && mers === `${merchandiser}`)!
  const { productlist } = await ask(admin, `offers/${order.id}/detail`)
  // Changing the price as admin leaves an entry in the order's log, in which 45.5 can be searched
  // for.
  await ask(admin, 'offer/updateProductPrice', { id: productlist[0].id, value: 45.5 })
  offers.save({ id: order.id, commission: 777 })
  // A customer with a shipment sold by `sales`, so the yearly profit has something to show.
  const { id: company } = companies.get(waybills.find(({ offerUserid }) => offerUserid === sales)!.companyid)!

  // Collects what one user is told about the same order and customer in five different answers.
  const told = async (userId: number) => {
    // The merchandiser isn't asked for the customer's profit. The empty month in its place makes
    // `ofCustomer` meaningless for him, which is why his expectation leaves it out.
    const [log, row, sums, shipped, [month]] = await Promise.all([
      ask(userId, `offer/getChangeRecord?id=${order.id}`),
      ask(userId, 'offer/getOfferList2', { id: order.id }),
      ask(userId, 'offer/statByParam', {}),
      ask(userId, 'waybill/statByParam', {}),
      userId === merchandiser ? [{}] : ask(userId, `company/getLirunDatabyYear?id=${company}`),
    ])
    // Lists mask a hidden profit with asterisks, while sums and the commission are null.
    const [{ lirunDigests, commission }] = row.list
    return {
      purchase: JSON.stringify(log).includes('45.5'),
      profit: [lirunDigests !== '***', ...[sums.offerProfit, shipped.offerProfit].map((sum) => sum !== null)],
      ofCustomer: month.lirun !== null,
      commission,
    }
  }
  const all = [true, true, true]
  const none = [false, false, false]
  expect(await told(admin)).toEqual({ purchase: true, profit: all, ofCustomer: true, commission: 777 })
  // The seller of the order sees his commission, but neither the purchase price nor a profit.
  expect(await told(sales)).toEqual({ purchase: false, profit: none, ofCustomer: false, commission: 777 })
  expect(await told(merchandiser)).toMatchObject({ purchase: false, profit: none, commission: null })

  // Looks for a positive number in the column with the title. If the column is missing, `indexOf`
  // gives -1, the cell is undefined and the comparison fails, so a missing column counts as hidden
  // just like empty cells.
  const prices = async (userId: number, action: string, title: string) => {
    const file = await send(userId, action, {})
    const [head, ...rows] = await readSheet(Buffer.from(await file.arrayBuffer()))
    return rows.some((row) => Number(row[head.indexOf(title)]) > 0)
  }
  // Each sheet must have prices for admin and none for the merchandiser; the first half shows that
  // the title is right.
  for (const [action, title] of [
    ['product/exportProductList', '销售单价'],
    ['dispatch/exportDispatchAll', '采购价'],
    ['purchase/exportPurchseProductList', '单价'],
  ])
    expect([await prices(admin, action, title), await prices(merchandiser, action, title)]).toEqual([true, false])
})

test('purchase prices and recommended prices are only sent to users who may see them', async () => {
  // True if one row or more has a price; null and 0 both count as not told.
  const told = async (userId: number, action: string) =>
    (await ask(userId, action, { index: 1, size: 200 })).list.some(({ price }: { price: number | null }) => price)
  const costs = ['dispatch/getDispatchProductList', 'product/getProStock', 'purchase/getPurchaseProductPageList']
  // The action is part of the compared array, so that a failure names it.
  for (const action of [...costs, 'product/getProductList']) {
    expect([action, await told(admin, action), await told(merchandiser, action)]).toEqual([action, true, false])
  }
  expect(await told(sales, costs[0])).toBe(false)
  // The purchasing manager may see them: he links the suppliers' invoices to the goods.
  expect(await told(purchasingManager, costs[0])).toBe(true)

  // Accounts tell where goods came from.
  const sold = waybills.get(waybillProducts.get(dispatchProducts.rows[0].waybillProductid)!.waybillid)!
  // Takes four figures from different depths of the answer: the shipment, its first product and
  // the first dispatch of that product.
  const figures = async (userId: number) => {
    const { waybill, productlist } = await ask(userId, `waybill/getCheckInfo?id=${sold.id}`)
    const [{ finishedCost, basicProfit, fahuomiaoshu }] = productlist
    return [waybill.preRebateMoney, finishedCost, basicProfit, fahuomiaoshu[0].price]
  }
  // The seller may open the accounts of his own shipment, but gets null for each of these figures.
  expect(await figures(sold.offerUserid)).toEqual([null, null, null, null])
  expect(await figures(admin)).not.toContain(null)
})

test('a commission that the user may not see is kept when he saves the quotation', async () => {
  // A draft is enough here and can be saved with hardly any fields.
  const draft = { offer: { type: 1, currencyEname: 'USD' }, isDraft: true }
  const { id }: { id: number } = await ask(merchandiser, 'offer/save', draft)
  // The commission is set in the records directly, since the merchandiser's own answer doesn't
  // show it.
  offers.save({ id, commission: 30 })
  const { offer } = await ask(merchandiser, `offers/${id}/detail`)
  // Sends the offer back as the client would, with the null that stands for the hidden commission.
  // If null were taken as a new value, the 30 would be lost.
  await ask(merchandiser, 'offer/save', { offer, isDraft: true })
  expect([offer.commission, offers.get(id)!.commission]).toEqual([null, 30])
})

test('notes that buyers may not read, and hidden contacts of pool customers, are in no answer', async () => {
  // An order that the buyer isn't in charge of. The ids are split first, as a search in the text
  // would also find 6 in 16.
  const order = offers.find(({ type, mers }) => type === 3 && !mers.split(',').includes(`${buyer}`))!
  const note = { offer_id: order.id, file: null, gmt_create: '2026-01-01 09:00:00' }
  // The two notes differ only in `allow2p`, so nothing else can explain why one of them is
  // missing.
  offerNotes.add({ ...note, content: 'secret', allow2p: 0 })
  offerNotes.add({ ...note, content: 'open', allow2p: 1 })
  const notes = async (userId: number) =>
    (await ask(userId, `offer/getCommentList?id=${order.id}`)).map(({ content }: { content: string }) => content)
  // Only the first two are compared, since the order can have other notes; of two notes with the
  // same time, the one added last comes first.
  expect((await notes(finance)).slice(0, 2)).toEqual(['open', 'secret'])
  expect(await notes(buyer)).not.toContain('secret')

  // The first contact needs an email, or there would be nothing to hide.
  const company = companies.find(({ id, isOpen }) => isOpen === 1 && !!contactsOf(id)[0]?.email)!
  const { email } = contactsOf(company.id)[0]
  // An address can come out in two ways: in the list of all contact emails and in the search for
  // duplicates.
  const told = async (userId: number) => {
    const mail = JSON.stringify(await ask(userId, 'company/getAllContactEmails'))
    const twins = await ask(userId, 'company/duplicateCustomer', { type: '联系人邮箱', keyword: email })
    return [mail.includes(email!), twins[0].company_name === company.name, twins[0].email]
  }
  expect(await told(sales)).toEqual([true, true, email])
  poolSettings.save({ id: poolSettings.rows[0].id, showcontact: 0 })
  // The search still names the customer, so that nobody enters him twice, but leaves the email
  // empty.
  expect(await told(sales)).toEqual([false, true, ''])
  expect(await told(admin)).toEqual([true, true, email])
})

/** The main request behind each menu entry: a list that must not be empty, or a write. */
const purposes: Record<string, [action: string, args?: object]> = {
  offerexamine: ['manager/getApproveList'],
  purchaseapprove: ['purchase/getApprovelist'],
  payapplyapprove: ['Payapply/getPayapplyApproveList'],
  saletarget: ['manager/postsalestarget'],
  project: ['project/list'],
  customerlist: ['company/getCompanyList'],
  offer1: ['offer/getOfferList2', { type: 1 }],
  pi2: ['offer/getOfferList2', { type: 2 }],
  order3: ['offer/getOfferList2', { type: 3 }],
  inquirylist: ['Inquiry/getInquiryProductList'],
  waybilllist: ['waybill/getWaybillList'],
  dispatchlist: ['dispatch/getDispatchProductList'],
  dispatchadd: ['dispatch/addDispatch'],
  returngoodsproductlist: ['ReturnGoods/add'],
  freight: ['offer/confirmCost'],
  productstock: ['ware/outProStock'],
  inoutlist: ['ware/getProstockLog'],
  inoutwarehouse: ['ware/inProStock'],
  productsetting: ['product/addUnitDict'],
  waitreceivelist: ['collect/getCollectList2'],
  addreceipts: ['collect/addCollect'],
  lingkuanzhi: ['collect/getCollectList2', { role: 'sale' }],
  payapplylist: ['Payapply/getPayapplyList'],
  invoicelistcg: ['Invoice/addInvoice'],
  invoicelistfy: ['Invoice/addInvoice'],
  invoicenoticeproductlist: ['invoice/addInvoiceNotice'],
  invoiceadd: ['Invoice/addInvoice'],
  rebatetaxlist: ['rebateTax/add2'],
  commissionCalculation: ['Salary/add'],
  setting: ['department/addDep'],
  waitbuyproduct: ['purchase/save'],
  purchaselist: ['purchase/getPageList'],
  purchaseproductlist: ['purchase/getPurchaseProductPageList'],
  qualitycheck: ['purchase/addQualityCheck'],
  supplierindex: ['supplier/addSupplierandContact'],
  accountingdata: ['Report/getAccountTreeData'],
}

test('users may send the main request of each menu entry that they see', async () => {
  // Many writes are sent without their usual fields and may fail; this keeps such errors out of
  // the output.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const futile: string[] = []
  const entries = menu.flatMap((group) => group.entries)
  // Catches entries of `purposes` whose code is no longer in the menu, which the loop below would
  // skip without a word.
  expect(Object.keys(purposes).filter((code) => !entries.some((entry) => entry.code === code))).toEqual([])
  // Each right that opens an entry is tried by itself. Entries that name no rights, or that
  // `purposes` lacks, are passed over.
  for (const { code, rights = [] } of entries.filter((entry) => entry.code in purposes))
    for (const right of rights) {
      // Prefers a user other than admin who has the right already; admin steps in if nobody else
      // does.
      const { id, auths, roles } =
        users.find((user) => user.id !== admin && user.auths.includes(right)) ?? users.get(admin)!
      // The user keeps just this one right, so that another of his rights can't help him. His
      // roles stay and get the same number added.
      users.save({ id, auths: [right], roles: [...roles, right] })
      const [action, args = {}] = purposes[code]
      const answer = await (await send(id, action, { index: 1, size: 20, ...args })).text()
      // Restored before the answer is judged, since the next round may pick the same user.
      users.save({ id, auths, roles })
      // Only a refusal or an empty list counts as futile. Other errors, such as a missing field,
      // show that the request got past the check of rights.
      if (/没有权限|"total":0|"Data":\[\]/.test(answer)) futile.push(`${code} ${right}: ${answer.slice(0, 90)}`)
    }
  expect(futile).toEqual([])
})

test('a warehouse keeper can dispatch the goods of every shipment; inspectors need only their role', async () => {
  const { id, auths, roles } = users.get(inspector)!
  // Lends the inspector the rights of a warehouse keeper; the last line of the test gives him back
  // his own.
  users.save({ id, auths: [806], roles: [8] })
  const [wanted, ...others] = await ask(id, 'dispatch/getWaitDispatchProduct', {})
  // `others` lacks the first product, hence the 1: the keeper must see as many waiting products as
  // admin.
  expect(others).toHaveLength((await ask(admin, 'dispatch/getWaitDispatchProduct', {})).length - 1)
  // With no purchase chosen, the dispatch is turned down for its content. That remark, in place of
  // a refusal, shows that he may use the action.
  const list = [{ ...wanted, purchaselist: [] }]
  expect(await ask(id, 'dispatch/addDispatch', { list })).toMatchObject([{ remark: '产品必须绑定库存或采购' }])

  // Without any `auths`, only the role is left to open the list and the quality check.
  users.save({ id, auths: [], roles: [10] })
  const { list: arrived } = await ask(id, 'purchase/getQualityCheckProductList', { hasQualityCheckProductid: '0' })
  const productlist = [{ ...arrived[0], state: 1 }]
  const { state_text } = await call(id, 'purchase/addQualityCheck', { data: {}, productlist, filelist: [] })
  // An empty text means that the check was saved without an error.
  expect(state_text).toBe('')
  users.save({ id, auths, roles })
})

test('a record can only be read and changed by users who see it in lists, also by its id', async () => {
  const time = daysAgo(2)
  // A customer shared with nobody, so that no other seller sees his documents by way of a share.
  const company = companies.find(({ user_id, shareids }) => user_id === sales && !shareids)!
  const pooled = companies.find(({ isOpen }) => isOpen === 1)!
  const lines = [{ product_id: 1, amount: 10 }]
  // From here on, one document of each kind is made for this test, each based on the one before:
  // order, purchase, arrival, shipment and dispatch. Seeded documents could be visible to more
  // people for reasons that are hard to trace.
  const order = addOrder('its own', { company_id: company.id, gmt_create: time }, lines)
  const quotation = addOrder('its own', { type: 1, company_id: company.id, gmt_create: time }, lines)
  const supplierid = suppliers.rows[0].id
  // The purchase covers the lines of the order, which links the buyers' side to the seller's.
  const purchase = addPurchase('its own', { supplierid, created: time }, linesOf(order).map(neededFor))
  addArrival('its own', boughtOf(purchase), time, { result: 1 })
  const [arrival] = deliveryNoticeProducts.by('purchaseproductid', boughtOf(purchase)[0].id)
  const waybill = addWaybill(
    'its own',
    { created: time },
    linesOf(order).map((line) => ({ line })),
  )
  // Each shipped line is taken from the first purchased line; the order has just one, so they
  // match.
  const sent = shippedOf(waybill).map((line) => ({ line, from: boughtOf(purchase)[0] }))
  const [{ dispatchid }] = addDispatch('its own', { createTime: time }, sent)
  const receipt = addReceipt('its own', { money: 500, registrationDate: day(time) })
  const payment = addPayment('its own', { supplierid, money: 80, user_id: sales, created: time }, [])

  type Request = [action: string, args?: object]
  // Builds a payment request for a document. Adding one is a change to that document, so it must
  // be refused if the user can't see it.
  const charge = (targetType: string, targetid: number): Request => [
    'Payapply/addPayapply',
    {
      form: { supplierid, payType: '货款', currency: 'CNY', exchangeRate: 1, money: 1 },
      targetlist: [{ targetType, targetid, money: 1 }],
      approveUserid: financeManager,
    },
  ]
  const { id } = quotation
  // Groups of users that tend to see the same kinds of records; the table below combines them.
  const [sellers, buyers] = [
    [admin, manager, sales],
    [buyer, purchasingManager],
  ]
  const bookkeepers = [finance, financeManager]
  // For each kind: who sees the record, the list request that finds just this record, requests
  // that read it by id, and requests that change it.
  const kinds: Record<string, [who: number[], list: Request, reads: Request[], changes: Request[]]> = {
    quotation: [
      [...sellers, merchandiser, ...bookkeepers],
      ['offer/getOfferList2', { id }],
      [[`offers/${id}/detail`], [`offer/getReceiveList?id=${id}`]],
      [['offer/editOfferLabel', { id, label: 'x' }], charge('订单', id)],
    ],
    purchase: [
      [admin, ...buyers, ...bookkeepers],
      ['purchase/getPageList', { ids: purchase.id }],
      [[`purchase/getPurchaseDetail?id=${purchase.id}`], [`payapply/purchaseOther?id=${purchase.id}`]],
      [['purchase/editLabel', { id: purchase.id, label: 'x' }], charge('采购单', purchase.id)],
    ],
    arrival: [
      [admin, ...buyers, inspector, inspector2, ...bookkeepers],
      ['purchase/getQualityCheckProductList', { id: arrival.deliverynoticeid }],
      [],
      [['purchase/delQualityCheck', { productlist: [{ deliverynoticeproductid: arrival.id }] }]],
    ],
    shipment: [
      [...sellers, merchandiser, ...bookkeepers],
      ['waybill/getWaybillList', { keyword: waybill.waybillCode }],
      [[`waybill/getDetailbyid?id=${waybill.id}`]],
      [['waybill/editLabel', { id: waybill.id, label: 'x' }], charge('出运单', waybill.id)],
    ],
    dispatch: [
      [...sellers, merchandiser, ...buyers, ...bookkeepers],
      ['dispatch/getDispatchProductList', { dispatchCode: dispatches.get(dispatchid)!.dispatchCode }],
      [],
      [['dispatch/editDispatchInfo', { id: dispatchid, remark: 'x' }]],
    ],
    receipt: [
      [...sellers, sales2, ...bookkeepers],
      ['collect/getCollectList2', { keyword: receipt.collectCode }],
      [['collect/getCollectList2', { id: receipt.id }]],
      [['collect/delCollect', { id: receipt.id }]],
    ],
    payment: [
      [...sellers, ...bookkeepers],
      ['Payapply/getPayapplyList', { keyword: payment.payCode }],
      // Buyers read it, too.
      [],
      [['payapply/editPayapplyRemark', { id: payment.id, remark: 'x' }]],
    ],
    customer: [
      sellers,
      ['company/getCompanyList', { keyword: company.name }],
      [[`company/getCompany?id=${company.id}`]],
      [['company/updateShare', { companyid: company.id, userids: '' }]],
    ],
    'customer of the pool': [
      [...sellers, sales2],
      ['company/getCompanyList', { isOpen: 1, keyword: pooled.name }],
      [[`company/getOpenseaDetail?id=${pooled.id}`], [`company/getOpensealog?id=${pooled.id}`]],
      [['company/getCompanyFromOpensea', { id: pooled.id }]],
    ],
  }
  // A refusal has no positive state and an empty list has a total of 0; both mean not found.
  // Answers without a total count by their state alone.
  const finds = async (user: number, request: Request) => {
    const { state_code, Data } = await call(user, ...request)
    return state_code > 0 && Data?.total !== 0
  }
  const wrong: string[] = []
  // Goes through all users, so a user who sees too much fails the test just like one who sees too
  // little.
  for (const [kind, [who, list, reads, changes]] of Object.entries(kinds))
    for (const { id: user } of users.rows) {
      const shown = who.includes(user)
      if ((await finds(user, list)) !== shown) wrong.push(`${kind} ${user} ${list[0]}`)
      for (const read of reads) if ((await finds(user, read)) !== shown) wrong.push(`${kind} ${user} ${read[0]}`)
      // Changes are tried only by users who must not make them. They should all be refused, so the
      // records stay as they are for the users that follow.
      for (const change of shown ? [] : changes) {
        const { state_text } = await call(user, ...change)
        // The refusal must be about rights: an error about a missing field would mean that the
        // check came too late or not at all.
        if (!state_text.includes('没有权限')) wrong.push(`${kind} ${user} ${change[0]} ${state_text}`)
      }
    }
  // Comparing the collected list shows all mismatches at once, not just the first.
  expect(wrong).toEqual([])
})

/**
 * The file lists the actions that refuse a user without rights; all others are open to everybody who can log in. If a new
 * action belongs on the list, add it by `npx vitest run demo-backend/rights -u`.
 */
test('the actions in refusals.txt, and no others, refuse a user without rights', async () => {
  // A changed copy; the stored user keeps his rights.
  const user = { ...users.get(inspector)!, auths: [], roles: [8] }
  // Every id that an action asks for is 1: documents of others.
  const args = new Proxy<Call['args']>({}, { get: (_, name) => (/id$/i.test(String(name)) ? 1 : undefined) })
  const about = { method: 'POST', id: 1, files: [], language: 'zh' as const, origin: 'http://localhost', token: '' }
  // Refuses whatever right is asked for, as for a user who has none.
  const need = () => refuse('您没有权限执行此操作')
  const refused: string[] = []
  for (const name of ownActions()) {
    // The async function turns errors thrown at once into rejections, so `catch` gets both sorts
    // and makes text of them. An action that runs through gives its result, which the pattern
    // below isn't meant to match.
    const failure = await (async () => findAction(name)!.run({ ...about, args, user, need }))().catch(String)
    // Failures for other reasons, such as missing arguments, don't count as refusals.
    if (/没有权限/.test(String(failure))) refused.push(name.replace('api/', ''))
  }
  // Sorted, so the order in which the actions were registered doesn't change the file.
  await expect(refused.sort().join('\n') + '\n').toMatchFileSnapshot('refusals.txt')
})
