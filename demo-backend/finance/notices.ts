/*
 * Manages the notices that tell suppliers what to invoice for dispatched goods: it lists, stores
 * and exports them. A notice is a head in `invoiceNotices` with rows in `invoiceNoticeProducts`
 * that point to dispatched lines and hold counts in standard units. `noticeLine` joins such a line
 * with its notice and converts it to the declared unit; the list, the detail and the export all
 * build on it. Their lines go through `redactLines` before they leave, so whatever uses them later
 * must cope with a missing price.
 */
import type { Notice, NoticeLine, NoticeQuery } from '../../src/finance/invoices/invoices.api'
import { fromStandardUnits, percent } from '../../src/foundation/util/decimals'
import { actions, data, done, refuse, type Call } from '../actions'
import { cents, progress, roundFloat, sumOf } from '../flow/amounts'
import { labelled } from '../flow/documents'
import { declaredUnitOf, dispatchRow } from '../flow/goods'
import { among, holds, paged } from '../lists'
import { redactLines } from '../flow/lists/purchases'
import { listDispatched } from '../flow/lists/waybills'
import {
  dispatchProducts,
  invoiceNoticeProducts,
  invoiceNotices,
  products,
  type StoredDispatchLine,
} from '../flow/records'
import { heads } from '../flow/terms'
import { userName } from '../people'
import { exportSheet } from '../sheets'
import { now, today } from '../time'
import { checkCounts } from './bindings'

type Noticed = (typeof invoiceNoticeProducts.rows)[number]

/** A dispatched line, with the notice that it stands on, if any. */
function noticeLine(line: StoredDispatchLine, noticed?: Pick<Noticed, 'invoicenoticeid' | 'count'>): NoticeLine {
  const row = dispatchRow(line)
  const product = products.get(row.product_id)!
  const notice = invoiceNotices.get(noticed?.invoicenoticeid)
  // Price and count are converted in opposite directions, so that the amount stays the same: with
  // a `beishu` of 12, 24 pieces at 2 become 2 units at 24, which is 48 either way. A line without
  // a notice shows its whole dispatched count.
  const unit = declaredUnitOf(product)
  return {
    ...row,
    invoicenoticeid: notice?.id,
    code: notice?.code ?? '',
    createTime: notice?.createTime ?? '',
    userName: userName(notice?.user_id),
    dispatchUserName: row.userName,
    count: noticed?.count,
    cname: row.productCname,
    clearanceName: product.clearanceName || row.productCname,
    clearanceType: product.clearanceType || row.productType,
    clearanceUnit: unit.cname,
    invoicePrice: roundFloat(row.price * unit.beishu),
    invoiceCount: fromStandardUnits(noticed?.count ?? row.dispatchProductCount, unit.beishu),
    vatrate: product.VAT_rate ?? 0,
  }
}

/** Dispatched lines: a line with several notices has a row for each. */
function listLines(query: Omit<NoticeQuery, 'index' | 'size'>, call: Call): NoticeLine[] {
  return listDispatched(query, call).flatMap((row) => {
    // Progress is measured on magnitudes, so that negative counts move through the same states as
    // positive ones.
    const bound = progress(Math.abs(row.bindCount), Math.abs(row.dispatchProductCount))
    if (!among(query.states, row.noticeState) || !among(query.invoiceStates, bound)) return []
    const line = dispatchProducts.get(row.id)!
    const noticed = invoiceNoticeProducts.by('dispatchProductid', row.id)
    const lines = noticed.length ? noticed.map((one) => noticeLine(line, one)) : [noticeLine(line)]
    // The code is tested on the finished rows and not on the dispatched line, so a search for one
    // notice leaves out the other notices of the same line.
    return lines.filter(({ code }) => holds(query.code, code))
  })
}

/**
 * Relies on the dispatched line of each notice row still being there; the lookup has no fallback.
 */
const linesOf = (invoicenoticeid: number) =>
  invoiceNoticeProducts
    .by('invoicenoticeid', invoicenoticeid)
    .map((noticed) => noticeLine(dispatchProducts.get(noticed.dispatchProductid)!, noticed))

/**
 * Serves both adding and editing. All refusals come before the first write, so a refused request
 * leaves the stored notice as it was.
 */
function store({ args, user, need }: Call) {
  need('account', 'buy')
  const { data: head, productlist, header } = args as Notice
  // A missing or unreadable id becomes 0, which stands for a new notice from here on.
  const id = Number(head.id) || 0
  if (id && !invoiceNotices.get(id)) refuse('开票通知不存在或已被删除')
  // Editing a notice down to no lines deletes it, and no company head is needed for that. Its rows
  // must go too, or they would still count as noticed in `others`.
  if (id && !productlist.length) {
    invoiceNoticeProducts.remove(invoiceNoticeProducts.by('invoicenoticeid', id).map((line) => line.id))
    invoiceNotices.remove(id)
    return done()
  }
  if (!heads.get(header?.id)) refuse('请选择公司抬头')
  if (!productlist.length) refuse('请选择发货单产品')
  const lines = productlist.map(({ dispatchProductid, count }) => ({ dispatchProductid, count: Number(count) }))
  // The notice's own rows count as 0 because they are about to be replaced. If this notice holds
  // 40 of a line and another holds 30, the result is 30; counting the 40 as well would block
  // saving it unchanged.
  const others = (line: number) =>
    sumOf(invoiceNoticeProducts.by('dispatchProductid', line), (one) => (one.invoicenoticeid === id ? 0 : one.count))
  checkCounts(lines, others)
  // On 2026-05-04, with 7 as the next id, this gives `KP260504007`. Ids above 999 just make the
  // number longer. It is used if the typed code is blank.
  const number = `KP${today().replaceAll('-', '').slice(2)}${String(invoiceNotices.next).padStart(3, '0')}`
  const given = { code: head.code.trim() || number, remark: head.remark, headid: header!.id }
  // Author and creation time are written for a new notice only, so an edit doesn't replace them.
  // The supplier is that of the first line that has one, or 0.
  const notice = invoiceNotices.save({
    ...(id ? { id } : { user_id: user.id, createTime: now() }),
    ...given,
    supplierid: productlist.find(({ supplierid }) => supplierid)?.supplierid ?? 0,
  })
  // Rows are replaced as a whole, and the old ones must go first: in the other order, the new rows
  // would be removed with them.
  invoiceNoticeProducts.remove(invoiceNoticeProducts.by('invoicenoticeid', notice.id).map((line) => line.id))
  for (const line of lines) invoiceNoticeProducts.add({ ...line, invoicenoticeid: notice.id })
  return data({ data: { id: notice.id, code: notice.code, remark: notice.remark } })
}

/**
 * The flag sits on the dispatched line itself, so it is independent of any notice.
 */
function ignore({ args, need }: Call, noticeIgnored: 0 | 1) {
  need('account', 'buy')
  const { id } = dispatchProducts.get(args.dispatchProductid) ?? refuse('发货产品不存在或已被删除')
  dispatchProducts.save({ id, noticeIgnored })
  return done()
}

/**
 * A null amount means that the price is withheld, which must stay distinct from a real amount of
 * 0.
 */
const amountOf = ({ invoicePrice, invoiceCount }: NoticeLine) =>
  invoicePrice == null ? null : cents(invoicePrice * invoiceCount)
/**
 * Titles and values stand in pairs, so the heading and the cells keep the same order. The total
 * row of the export counts on the amount being the seventh column.
 */
const columns: [title: string, value: (line: NoticeLine) => string | number][] = [
  ['发票品名', (line) => line.clearanceName],
  ['发票规格', (line) => line.clearanceType],
  ['发票数量', (line) => line.invoiceCount],
  ['发票单位', (line) => line.clearanceUnit],
  ['发票单价', (line) => line.invoicePrice ?? '******'],
  ['增值税率', (line) => percent(line.vatrate)],
  ['含税金额', (line) => amountOf(line) ?? '******'],
  ['发货单号', (line) => line.dispatchCode],
]

actions({
  'Invoice/getInvoiceNoticeProductList'(call) {
    call.need('account', 'buy', 'manageSuppliers')
    const { invoicenoticeid } = call.args
    // With a notice id the other filters are ignored, and just the lines of that notice are
    // listed.
    const lines = invoicenoticeid ? linesOf(Number(invoicenoticeid)) : listLines(call.args as NoticeQuery, call)
    return paged(redactLines(call, lines), call.args)
  },
  'invoice/ignoreInvoiceNotice': (call) => ignore(call, 1),
  'invoice/unignoreInvoiceNotice': (call) => ignore(call, 0),
  'invoice/getInvoiceNoticeDetail'(call) {
    call.need('account', 'buy', 'manageSuppliers')
    const { id } = call
    const { code, remark, headid } = invoiceNotices.get(id) ?? refuse('开票通知不存在或已被删除')
    const productlist = redactLines(call, linesOf(id))
    return data({ data: { id, code, remark }, productlist, header: heads.get(headid) } satisfies Notice)
  },
  'invoice/addInvoiceNotice': store,
  'invoice/editInvoiceNotice': store,
  'invoice/matchInvoiceNoticeCode'({ args, need }) {
    need('account', 'buy', 'manageSuppliers')
    return data(invoiceNotices.filter(({ code }) => holds(args.code, code)).map(({ id, code }) => ({ id, code })))
  },
  'invoice/exportInvoiceNotice'(call) {
    call.need('account', 'buy', 'manageSuppliers')
    // The sheet is made from the lines and counts in the request, not from the stored notice, and
    // nothing is saved.
    const { data: head, productlist, header } = call.args as Notice
    const lines = productlist.map(({ dispatchProductid, count }) =>
      noticeLine(dispatchProducts.get(dispatchProductid) ?? refuse('发货产品不存在或已被删除'), {
        invoicenoticeid: Number(head.id),
        count: Number(count),
      }),
    )
    const buyer = heads.get(header?.id) ?? refuse('请选择公司抬头')
    // untranslated: suppliers read Chinese
    const above = labelled(
      ['销售方', lines.find(({ supplierid }) => supplierid)?.supplierCompanyName],
      ['通知单号', head.code],
      ['购买方', buyer.cname],
      ['企业代码', buyer.icode],
      ['地址电话', [buyer.iaddress, buyer.itel].filter(Boolean).join(' ')],
      ['开户行及账号', [buyer.ibankname, buyer.ibankaccount].filter(Boolean).join(' ')],
    )
    const shown = redactLines(call, lines)
    // Withheld amounts add 0, and a sum of 0 becomes null. Somebody who may not see prices
    // therefore gets an empty total cell instead of a misleading 0.
    const total = sumOf(shown, (line) => amountOf(line) ?? 0) || null
    return exportSheet(
      { language: 'zh' },
      '开票通知单',
      columns.map(([title]) => title),
      [...shown.map((line) => columns.map(([, value]) => value(line))), ['合计', null, null, null, null, null, total]],
      head.code || undefined,
      { above: ['开票通知单', ...above, ''], below: labelled(['备注', head.remark]) },
    )
  },
})
