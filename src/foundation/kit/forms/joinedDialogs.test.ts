// @vitest-environment happy-dom
import { choose, fill, openScreen, press, see, useOwnService } from '@build/openScreen'
import { beforeEach, expect, test } from 'vitest'
import { reactive, type Component } from 'vue'
import { getLead, saveLead } from '@/customers/customers.api'
import LeadForm from '@/customers/leads/LeadForm.vue'
import { saveSalary, getPaidUsers, getSalaries } from '@/finance/commissions/commissions.api'
import CommissionSheet from '@/finance/commissions/CommissionSheet.vue'
import { newSalary } from '@/finance/commissions/salary'
import { getInvoice, getInvoices, saveInvoice } from '@/finance/invoices/invoices.api'
import InvoiceForm from '@/finance/invoices/InvoiceForm.vue'
import CustomFieldDialog from '@/products/settings/CustomFieldDialog.vue'
import { getCustomFields, saveCustomField } from '@/products/settings/settings.api'
import { getProduct, saveParts } from '@/products/editor/editor.api'
import PartsDialog from '@/products/editor/PartsDialog.vue'
import BatchPriceDialog from '@/products/stock/BatchPriceDialog.vue'
import { getBatches, priceBatch } from '@/products/stock/stock.api'
import ExpectedReceiptDialog from '@/sales/detail/receipts/ExpectedReceiptDialog.vue'
import { getOrderReceipts, saveExpected } from '@/sales/detail/receipts/receipts.api'
import { getProject, getProjects, saveProject } from '@/sales/projects/projects.api'
import ProjectDialog from '@/sales/projects/ProjectDialog.vue'
import { getPoolRules, saveDropRule } from '@/settings/customers/customers.api'
import PoolRules from '@/settings/customers/PoolRules.vue'
import AccountingRules from '@/settings/orders/AccountingRules.vue'
import { getAccounting, saveAccounting } from '@/settings/orders/orders.api'
import { formatDate } from '@/foundation/util'
import { getArrivals, noticeOf, saveNotice, type Notice } from '@/purchasing/quality/deliveryNotices'
import NoticeDialog from '@/purchasing/quality/NoticeDialog.vue'
import { changeNote } from '@/shipping/dispatch/dispatch.api'
import DispatchHeadDialog from '@/shipping/dispatch/NoteDialog.vue'
import { getDispatchedLines } from '@/shipping/shipping.api'
import { getScheduleItems, saveScheduleItem } from '@/workbench/schedule/schedule.api'
import ScheduleForm from '@/workbench/schedule/ScheduleForm.vue'

useOwnService()
// The calls below need a login.
beforeEach(async () => void (await openScreen({ render: () => null })))

/**
 * One row of the table further down. `read` serves twice, for the record that the dialog opens
 * with and for the check at the end, so it has to lead to the same record both times.
 */
interface Story<Stored extends object> {
  dialog: Component
  button?: string
  /**
   * Also the source of the colleague's save: `theirs` is laid over what this returns.
   */
  read: () => Promise<Stored>
  /**
   * Receives a clone of the stored record, so nothing that the dialog does to it reaches the
   * colleague's copy.
   */
  props: (stored: Stored) => Record<string, unknown>
  /** The fields that a colleague changes and stores while the dialog is open. */
  theirs: Partial<Stored>
  /**
   * The colleague's way to store, called by the test itself; the user's input is stored by
   * pressing the dialog's button.
   */
  save: (record: Stored) => Promise<unknown>
  /** The user's own input in the dialog: the field's label, its name, and the value. */
  mine: [label: string, field: keyof Stored, value: string]
}
/**
 * `Stored` is inferred for each call, so `theirs`, `save` and the field in `mine` are checked
 * against what `read` returns. The cast then drops that type, because the rows of one table hold
 * different records. The name stands first in the pair, where `%s` in the test's title takes it.
 */
const story = <Stored extends object>(name: string, told: Story<Stored>) =>
  [name, told as unknown as Story<object>] as const

/**
 * Relies on at least one stored project, as the next one does on an invoice: with an empty list,
 * `[0].id` throws before a dialog opens.
 */
const project = async () => (await getProjects({ keyword: '', index: 1, size: 1 })).data!.list[0].id
const invoice = async () =>
  (await getInvoices({ keyword: '', moneyStatus: '', sortby: null, index: 1, size: 1 })).data!.list[0].id!
/**
 * `getMonth` counts from 0, so January would be 0 without the addition.
 */
const [year, month] = [new Date().getFullYear(), new Date().getMonth() + 1]
/**
 * If this month has no wage yet, one is stored for the person with id 3. The `read` at the end of
 * the story then takes the first wage of the list and doesn't make another.
 */
const wage = async () =>
  (await getSalaries(year, month)).data![0] ?? (await saveSalary({ ...newSalary(3), type: 1, year, month })).data!
/**
 * 3e10 milliseconds are about 347 days, so the range reaches from the year 2000 to almost a year
 * ahead.
 */
const [from, to] = ['2000-01-01', formatDate(new Date(Date.now() + 3e10))]

test.each([
  story('a lead whose company is renamed', {
    dialog: LeadForm,
    read: async () => (await getLead(1)).data!,
    props: (lead) => ({ lead }),
    theirs: { company_name: 'Renamed Ltd' },
    save: saveLead,
    mine: ['职位', 'position', 'Buyer'],
  }),
  story('an invoice', {
    dialog: InvoiceForm,
    button: '修改',
    // The list is used for the id alone; the record is then read by that id, the same way before
    // and after the saves.
    read: async () => (await getInvoice(await invoice())).data!,
    props: (invoice) => ({ invoice }),
    theirs: { remark: 'checked' },
    save: saveInvoice,
    mine: ['开户行', 'ibank', 'Bank of Ningbo'],
  }),
  story('a project', {
    dialog: ProjectDialog,
    // The project itself lies under `detail`; the dialog and `saveProject` both work with that
    // part.
    read: async () => (await getProject(await project())).data!.detail,
    props: (project) => ({ project }),
    theirs: { desc: 'Second phase' },
    save: saveProject,
    mine: ['名称', 'name', 'Spring fair'],
  }),
  story('the price of a batch in stock', {
    dialog: BatchPriceDialog,
    read: async () => (await getBatches({ index: 1, size: 1 })).data!.list[0],
    props: (batch) => ({ batch }),
    theirs: { vatrate: 9 },
    save: priceBatch,
    mine: ['采购价', 'price', '12.5'],
  }),
  story('an entry of the calendar', {
    dialog: ScheduleForm,
    read: async () => (await getScheduleItems(from, to)).data![0],
    props: (item) => ({ item }),
    theirs: { isRemind: 0 },
    // The two dates of the item are passed as a pair in `daterange` as well, beside the fields
    // that were read.
    save: (item) => saveScheduleItem({ ...item, daterange: [item.startDate, item.endDate] }),
    mine: ['内容', 'title', 'Call the forwarder'],
  }),
  story('the head of a dispatch note', {
    dialog: DispatchHeadDialog,
    read: async () => (await getDispatchedLines({ index: 1, size: 1 })).data!.list[0],
    props: (line) => ({ line }),
    theirs: { dispatchDeliveryAddress: 'Gate 7' },
    // The line calls the address `dispatchDeliveryAddress`, but `changeNote` takes it as
    // `deliveryAddress`. The remark isn't passed on here, so the colleague's save says nothing
    // about the field that the user fills in.
    save: ({ dispatchid, dispatchCode, deliveryDate, dispatchDeliveryAddress: deliveryAddress }) =>
      changeNote(dispatchid, { dispatchCode, deliveryDate, deliveryAddress }),
    mine: ['备注', 'dispatchRemark', 'Fragile'],
  }),
  story('the rules of accounting', {
    dialog: AccountingRules,
    button: '保存',
    read: async () => (await getAccounting()).data!,
    // This screen gets no record through its props, so it is opened without the one that `read`
    // returned.
    props: () => ({}),
    theirs: { freight_allow: 17 },
    save: saveAccounting,
    mine: ['余额小于', 'balance', '33'],
  }),
  story('the rule by which customers drop into the pool above', {
    dialog: PoolRules,
    button: '保存',
    read: async () => (await getPoolRules()).data!,
    props: () => ({}),
    theirs: { is_autofullsup: 1 },
    save: saveDropRule,
    mine: ['天', 'autofullsupday', '45'],
  }),
  story('a wage', {
    dialog: CommissionSheet,
    button: '修改',
    read: wage,
    props: () => ({}),
    theirs: { baseSalary: 6100 },
    save: saveSalary,
    mine: ['其他工资', 'otherMoney', '300'],
  }),
  story('a custom field of products', {
    dialog: CustomFieldDialog,
    button: '保存',
    read: async () => (await getCustomFields()).data![0],
    props: (field) => ({ field }),
    theirs: { required: 1 },
    save: saveCustomField,
    mine: ['默认值', 'value', 'none'],
  }),
])(
  'two people at %s keep each other’s work',
  async (_name, { dialog, button = '提交', read, props, theirs, save, mine }) => {
    // The order of the next steps is the point of the test: read, open, then let the colleague
    // store. If the colleague stored first, the dialog would begin with the newer record, and even
    // one that overwrites everything would pass.
    const stored = await read()
    await openScreen(dialog, { props: props(structuredClone(stored)) })
    // `theirs` comes last to win over the old values. The rest of the record is sent as it was
    // read, including the old value of the field that the user is about to fill in.
    await save({ ...stored, ...theirs })
    const [label, field, value] = mine
    await fill(label, value)
    await press(button)
    const now = (await read()) as Record<string, unknown>
    // The user's field is compared as text, since `mine` holds what was typed: a stored price of
    // 12.5 becomes '12.5'. The colleague's fields keep their types, so `vatrate` must be the
    // number 9. Fields outside of both changes aren't compared.
    expect({ ...now, [field]: String(now[field]) }).toMatchObject({ ...theirs, [field]: value })
  },
)

test('two people at the receipts that an order expects, and at the parts of a kit', async () => {
  // Takes the last entry for the one stored just below, so a new receipt has to stand at the end
  // of `prelist`.
  const expected = async () => (await getOrderReceipts(1)).data!.prelist.at(-1)!
  await saveExpected({ offer_id: 1, receiving_money: 100, oper_date: '2027-01-05', remark: '' })
  const first = await expected()
  await openScreen(ExpectedReceiptDialog, { props: { expected: first } })
  // Changes the amount from 100 to 250 while the open dialog still holds 100.
  await saveExpected({ ...first, receiving_money: 250 })
  await fill('备注', 'deposit')
  await press('确定')
  expect(await expected()).toMatchObject({ receiving_money: 250, remark: 'deposit' })

  // Keeps the product's id and the quantity of each part, so the comparison at the end doesn't
  // depend on other fields.
  const parts = async () =>
    (await getProduct<'bomlist'>(1, 'bom')).data!.bomlist.map(({ child_product_id: id, quantity }) => [id, quantity])
  const part = (child_product_id: number, quantity: number) => ({ id: 0, child_product_id, quantity, sort: 1 })
  await saveParts(1, [part(3, 1), part(5, 1)])
  await openScreen(PartsDialog, { props: { productid: 1, waiting: [] } })
  // The colleague adds part 7 while the dialog has been opened with parts 3 and 5.
  await saveParts(1, [part(3, 1), part(5, 1), part(7, 2)])
  // Both parts have a quantity. The one meant here is that of part 5, which goes from 1 to 4
  // below, while part 3 keeps 1.
  await fill('数量', '4')
  await press('保存 BOM')
  expect(await parts()).toEqual([
    [3, 1],
    [5, 4],
    [7, 2],
  ])
})

test('two people who begin a wage for one salesperson and month make one of it', async () => {
  const wages = async () => (await getSalaries(year, month)).data!
  // Opened before the colleague stores, so the sheet has been read without the new wage.
  await openScreen(CommissionSheet)
  const paid = (await wages()).map(({ userid }) => userid)
  // Picks somebody who has no wage in this month yet. If everybody had one, `find` would return
  // undefined and the destructuring would throw.
  const { id, name } = (await getPaidUsers()).data!.find((user) => !paid.includes(user.id))!
  await press('新增一个')
  await choose('销售', name)
  await choose('提成类型', '销售金额')
  const theirs = { ...newSalary(id), type: 1 as const, baseSalary: 7000, year, month }
  // Stored after the user has chosen person and type but before the calculation, so the button is
  // pressed when such a wage already exists.
  await saveSalary(theirs)
  await press('计算')
  // The base salary of 7000 was given by the colleague alone, so finding it shows that the user's
  // new wage didn't replace it.
  expect((await wages()).find(({ userid }) => userid === id)).toMatchObject({ type: 1, baseSalary: 7000 })
  await see('修改')

  // A wage has changed since the sheet was read: the export refuses, or the person would be paid the old wage.
  await saveSalary({ ...theirs, baseSalary: 7500 })
  await press('导出')
  await see('工资刚有修改，请核对后再次导出')
})

test('two people at an arrival notice keep each other’s work', async () => {
  // The large page size keeps the rows of one notice from being spread over several pages.
  const rows = async () => (await getArrivals({ index: 1, size: 9999 })).data!.list
  const all = await rows()
  const [{ deliverynoticeid: id }] = all
  // Reads afresh at each call and keeps all rows with this id, because `noticeOf` builds the
  // notice from a list of rows.
  const own = async () => (await rows()).filter(({ deliverynoticeid }) => deliverynoticeid === id)
  const notice = noticeOf(await own(), '') as Notice
  // The dialog works on a reactive clone, so typing in it leaves `notice` as it was for the
  // colleague's save.
  await openScreen(NoticeDialog, { props: { notice: reactive(structuredClone(notice)), save: saveNotice } })
  // The date is nested in `data`, so both levels are spread; otherwise the other fields of `data`
  // would be lost.
  await saveNotice({ ...notice, data: { ...notice.data, deliveryDate: '2031-02-03' } })
  await fill('备注', 'Two pallets')
  await press('提交')
  expect((await own())[0]).toMatchObject({ deliveryDate: '2031-02-03', deliverynoticeRemark: 'Two pallets' })
})
