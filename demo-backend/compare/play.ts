/*
 * Runs the demo service inside this process under a fixed clock, so that its collections can be
 * read and reset directly in memory. Two kinds of parts follow: series of random acts, and imports
 * of a sheet in which one column holds an odd cell. `isMine` deals the parts out by a running
 * number, so all processes must go through them in the same order. Around each request,
 * `restoreExamples` or `changedRecords` first sets the point of comparison, and `tell` then writes
 * what has changed since as one line of JSON.
 */
import { createWriteStream } from 'node:fs'
import { mock } from 'node:test'
import writeWorkbook from 'write-excel-file/node'
import { issueToken } from '../login'
import { restartRandom } from '../random'
import { collections, type Row } from '../records'
import { startService } from '../service'
import { act, begin, series } from './acts'
import { oddCells, type Cell } from './oddCells'

/**
 * Plays a share of what `npm run compare` tries, and writes a line about each act and each cell. The command runs this file in
 * two versions of the project, so it uses little of them.
 */

const [file, share, shares, wanted = ''] = process.argv.slice(2)
const output = createWriteStream(file)
let parts = 0
/** Whether this process plays the next part. */
const isMine = (name: string) => name.includes(wanted) && parts++ % Number(shares) === Number(share)

/** The same moment in both versions, after all dates that the acts write. */
mock.timers.enable({ apis: ['Date'], now: new Date('2030-02-20T09:00') })
console.log = () => {}
const { origin, stop } = await startService()
const logins = collections.get('logins')!
function send(userId: number, action: string, body?: object) {
  // The service looks through all logins at each request.
  logins.rows = logins.rows.slice(-20)
  // A form goes without a content type, because `fetch` has to add the one with the boundary
  // between the parts. Without a body the request is a GET.
  const form = body instanceof FormData
  return fetch(new URL(action, origin + '/api/'), {
    method: body ? 'POST' : 'GET',
    headers: { token: issueToken(userId), ...(!form && { 'content-type': 'application/json' }) },
    body: form ? body : body && JSON.stringify(body),
  })
}

/** What has changed, by the name of a collection or list, and the row's id there. Removed rows are null. */
type Changes = Record<string, unknown>
/**
 * The service's own address is cut out, as it may differ between two runs whose lines should be
 * equal. An undefined answer is left out by `JSON.stringify`.
 */
const tell = (part: string, what: string, changes: Changes, answer?: unknown) =>
  output.write(JSON.stringify({ part, what, changes, answer }).replaceAll(origin, '') + '\n')

/**
 * Logins are left out, as they change with the requests themselves and not with what an act does.
 */
const kept = [...collections].filter(([name]) => name !== 'logins')
/** The rows of all collections when they were last looked at. */
const seen = new Map<unknown, { changedAt: number; rows: Row[] }>()
/**
 * Returns the changes since the last call and makes the present state the new point of comparison,
 * so a second call right after it finds nothing. Collections with the same `changedAt` are
 * skipped.
 */
function changedRecords() {
  const changes: Changes = {}
  for (const [name, records] of kept) {
    const former = seen.get(records)
    if (former?.changedAt === records.changedAt) continue
    // Known rows are compared as objects, remaining ones by id. A row that was replaced counts as
    // changed and not as removed, since its id is still there.
    const [known, left] = [new Set(former?.rows), new Set(records.rows.map(({ id }) => id))]
    for (const row of records.rows) if (!known.has(row)) changes[`${name} ${row.id}`] = row
    for (const { id } of known) if (!left.has(id)) changes[`${name} ${id}`] = null
    seen.set(records, { changedAt: records.changedAt, rows: [...records.rows] })
  }
  return changes
}

// The acts and imports need none of the example documents, and each request would take longer with them.
const documents =
  /^(offer|cancel|preRec|inquir|purch|deliv|qual|wayb|dispatch|return|stock|ware|collects|claims|payappl|invoice|rebate|approvals|messages|salaries|documentCh|mail|trade)/
for (const [name, records] of kept) if (documents.test(name)) records.rows = []
// Called for its effect: it fills `seen` for each kept collection, which the next line relies on.
changedRecords()
const examples = kept.map(([, records]) => ({ records, next: records.next, ...seen.get(records)! }))
function restoreExamples() {
  for (const example of examples) {
    const { records, next, rows, changedAt } = example
    records.next = next
    // An untouched collection keeps its rows. Otherwise it gets a copy of the array, so that the
    // saved one stays intact for the next reset.
    if (records.changedAt === changedAt) continue
    records.rows = [...rows]
    example.changedAt = records.changedAt
  }
  // Discards the changes made by the reset, so they aren't reported as the result of the next
  // request.
  changedRecords()
}

/** Lists that show the figures of documents. */
const lists = {
  orders: 'offer/getOfferList2',
  purchases: 'purchase/getPageList',
  'bought products': 'purchase/getPurchaseProductPageList',
  shipments: 'waybill/getWaybillList',
  'dispatched products': 'dispatch/getDispatchProductList',
  receipts: 'collect/getCollectList2',
  'payment requests': 'Payapply/getPayapplyList',
  'to buy': 'purchase/getWaitPurchaseProduct',
  'to ship': 'waybill/getWaitWaybillProduct',
}
async function listedRows() {
  const read = Object.entries(lists).map(async ([name, action]) => {
    const { Data } = await (await send(1, action, { size: 1000 })).json()
    const rows: Partial<Row & { offerProductid: number }>[] = Data?.list ?? Data ?? []
    // Rows without an id are named by their `offerProductid`. They are kept as text, so that two
    // readings can be compared with a plain `!==`.
    return rows.map((row) => [`${name} ${row.id || row.offerProductid || ''}`, JSON.stringify(row)] as const)
  })
  // The lists are requested at the same time, but `Promise.all` keeps their order whichever
  // answers first.
  return new Map<string, string>((await Promise.all(read)).flat())
}

async function playActs(kind: keyof typeof series, seed: number, length: number) {
  restoreExamples()
  begin(String(seed), send)
  let listed = new Map<string, string>()
  for (let at = 1; at <= length; at++) {
    // What only one of the versions has made doesn't change the numbers, ids and choices of later acts.
    for (const { records, next } of examples) records.next = Math.max(records.next, next + 1000 * at)
    const numbers = collections.get('series')!
    // Sets all counters to a value that depends only on the step, such as 60 at step 3, however
    // many numbers the earlier acts have used.
    numbers.rows = numbers.rows.map((row) => ({ ...row, count: 20 * at }))
    // Seeded for each act, so an act that draws more or fewer numbers doesn't shift the next one.
    restartRandom(`${kind} ${seed} ${at}`)
    // Drops the changes to the counters just made, which would otherwise appear under the act.
    changedRecords()
    const name = await act(kind)
    const changes = changedRecords()
    const rows = await listedRows()
    // At the first step nothing is listed yet, so each row shown then is written in full.
    for (const [key, row] of rows) if (row !== listed.get(key)) changes[key] = JSON.parse(row)
    for (const key of listed.keys()) if (!rows.has(key)) changes[key] = null
    listed = rows
    tell(`${kind} ${seed}`, name, changes)
  }
}

const person = { 联系人: 'Ann Smith', 邮箱: 'ann@neu.example', 职位: 'Buyer' }
// Untranslated.
const company = { 公司名: 'Neu Handel GmbH', 国家地区: '德国', 产品: '灯具', 网址: 'www.neu.example' }
/** The columns of each import with usual contents, untranslated. */
// prettier-ignore
const imports: Record<string, [action: string, columns: Record<string, Cell>]> = {
  customers: ['company/importCompany', {
    ...company, 级别: 'B', 来源: '展会', 客户编码: 'N1', 品牌简称: 'Neu', 城市: 'Köln', 进展: '已报价', 类型: '',
    行业: '', 电话: '+49 221 1', 地址: 'Ring 1', 备注: 'x', ...person, 手机: '+49 170 1', Whatsapp: '+49 170 1',
  }],
  notes: ['company/importDynamics?checkResult=0', {
    公司名: 'Harbour & Pine Trading Ltd', 客户编码: 'KH1001', 内容: 'Called', 时间: '2030-01-05',
  }],
  leads: ['Unfamiliar/importUnfamily2', {
    公司名: 'Neu Handel GmbH', 网址: 'www.neu.example', ...person, 手机号: '+49 170 1', 标签: 'x', 数据来源: 'x',
    国别: '德国', 产品: '灯具', Linkedin: '', Facebook: '', Whatsapp: '', Instagram: '', 星级: '', 备注: 'x',
  }],
  suppliers: ['supplier/import', {
    ...company, 简称: 'Neu', 编码: 'N1', 类型: '', 级别: 'A', 公司电话: '+49 221 1', 详细地址: 'Ring 1',
    ...person, 手机号: '+49 170 1',
  }],
  products: ['product/importProduct?checkRepeat=true', {
    中文名: '台灯', 型号: 'T1', 单位: '个', 适用市场: '出口', 价格术语: 'FOB', 增值税率: 13, 英文名: 'Lamp',
    物料编码: 'N1', 规格: 'blue', 销售币种: 'USD', 销售单价: 5.5, 采购币种: 'CNY', 标准采购价: 20, '基本利润率%': '',
    HS编码: '9405', 退税率: 13, 出口关税: 0, 报关品名: '台灯', 包装内数量: 10, '包装毛重(kg)': 12, '包装净重(kg)': 11,
    '包装长(cm)': 50, '包装宽(cm)': 40, '包装高(cm)': 30, 产品组: '', 供应商: '',
  }],
  'price list': ['product/modifyProductByExcel', {
    物料编码: 'P1001', 销售币种: 'USD', 单价: 5.5, 采购币种: 'CNY', 标准采购价: 20, 采购价有效期: '2030-12-31', 单位: '个',
  }],
  receipts: ['collect/importCollectList', {
    收款日期: '2030-01-05', 币种: 'USD', 金额: 1000, 付款人: 'Neu Handel GmbH', 收款账号: '3500876543210001',
    自定义单号: 'N1', 汇率: 7.1, 国家地区: '德国', 付款方式: 'T/T', 付款账号: 'DE1', 用途: 'x', 备注: 'x',
  }],
  stock: ['ware/importProStock?op=2', {
    物料编码: 'P1001', 入库数量: 10, 单位: '个', 批次: 'B1', 批次说明: 'x', 采购单价: 20, 增值税: 13,
    货架号: 'A1', 供应商: 'x', 备注: 'x',
  }],
  'order goods': ['offer/importProduct', { 物料编码: 'P1001', 单价: 5.5, 数量: 10, 单位: '个', 备注: 'x' }],
}

async function playCells(name: string, column: string) {
  const [action, columns] = imports[name]
  for (const cell of oddCells()) {
    // Overwriting an existing key keeps its place, so the odd cell stays under its own heading.
    const rows = [Object.keys(columns), Object.values({ ...columns, [column]: cell })]
    const content = await writeWorkbook(rows as never).toBuffer()
    const form = new FormData()
    form.append('file', new File([new Uint8Array(content)], 'x.xlsx'))
    // Reset before each cell, so that an import doesn't meet the rows of the one before.
    restoreExamples()
    const { Data, state_text } = await (await send(1, action, form)).json()
    const shown = typeof cell === 'object' ? JSON.stringify(cell) : String(cell).slice(0, 40)
    // Quotes tell text from other values: the text '0' is written as "0" and the number as 0.
    const written = typeof cell === 'string' ? `"${shown}"` : shown
    tell(`${name}, ${column}`, written, changedRecords(), Data ?? state_text)
  }
}

const lengths = { everybody: 150, goods: 200, discounts: 80 }
// The kinds alternate within each seed, so the parts of one kind spread over the processes. With 4
// shares, share 1 plays the parts 1, 5, 9 and so on, counted from 0 among the names that contain
// `wanted`.
for (const seed of [1, 2, 3, 4, 5, 6])
  for (const kind of ['everybody', 'goods', 'discounts'] as const)
    if (isMine(kind)) await playActs(kind, seed, lengths[kind])
for (const [name, [, columns]] of Object.entries(imports))
  for (const column of Object.keys(columns)) if (isMine(`${name}, ${column}`)) await playCells(name, column)
await stop()
// Exits only when the stream has finished, as an earlier exit could cut off the last lines.
output.end(() => process.exit())
