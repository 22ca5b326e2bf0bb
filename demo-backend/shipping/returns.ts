/*
 * Exports dispatched goods, as a full list or as a notice for the supplier, and books the goods
 * that come back. Both exports read their lines through listDispatched and pass a table of columns
 * to one function, which writes the sheet and masks what the caller may not see. A return runs in
 * two phases: all lines are read and checked first, and only then are the return, its goods
 * movements and its lines stored.
 */
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import { actions, done, refuse, type Call } from '../actions'
import { seesDispatched } from '../flow/access'
import { sumOf } from '../flow/amounts'
import { checkBooksOpen } from '../flow/books'
import { labelled, letterhead } from '../flow/documents'
import { parseForm } from '../flow/forms'
import { seesFigure } from '../flow/goods'
import { listDispatched } from '../flow/lists/waybills'
import { returnable, takeBack } from '../flow/moves'
import { dispatchProducts, returnGoods, returnProducts, waybillProducts, waybills } from '../flow/records'
import { defaultHead } from '../flow/terms'
import { exportSheet, type CellValue } from '../sheets'
import { textIn } from '../texts'
import { now } from '../time'
import type { DispatchLineRow } from '../../src/shipping/shipping.types'
import { nextCode } from './dispatch'

/**
 * A key serves twice: as the heading of the column and as the name by which seesFigure decides
 * whether the caller sees its values. Renaming a heading therefore can change who sees the column.
 */
type Columns = Record<string, (line: DispatchLineRow) => CellValue>

/**
 * Shared by both sheets, so that the goods have the same columns in the same order.
 */
const goods: Columns = {
  产品名: (line) => line.productCname,
  物料编码: (line) => line.materialCode,
  型号: (line) => line.productType,
  规格: (line) => line.specification,
  发货数量: (line) => line.dispatchProductCount,
  单位: (line) => line.productUnitCname,
}
/**
 * The order of the keys is the order of the columns.
 */
const listed: Columns = {
  发货单号: (line) => line.dispatchCode,
  发货日期: (line) => line.deliveryDate,
  ...goods,
  退货数量: (line) => line.returnCount,
  绑发票数: (line) => line.bindCount,
  采购单号: (line) => line.purchaseCode,
  供应商: (line) => line.supplierCompanyName,
  出入库单号: (line) => line.inoutCode,
  批次号: (line) => line.batch,
  采购价: (line) => line.price,
  销售价: (line) => line.saleprice,
  币种: (line) => line.currencyEname,
  出运单号: (line) => line.waybillCode,
  订单号: (line) => line.offer_number,
  客户: (line) => line.companyName,
  发货地址: (line) => line.dispatchDeliveryAddress,
  备注: (line) => line.remark,
}
/** Columns of the dispatch notice for suppliers: the goods to load, and the marks for the cartons. */
const notice: Columns = {
  采购单号: listed.采购单号,
  ...goods,
  唛头: (line) => waybills.get(line.waybillid)?.mark,
  备注: listed.备注,
}

/**
 * Headings and cells are taken from the same object, so they stay aligned. A hidden column keeps
 * its heading and shows asterisks in each row.
 */
const sheet = (
  name: string,
  columns: Columns,
  lines: DispatchLineRow[],
  call: Call,
  about?: string,
  above?: string[],
) =>
  exportSheet(
    call,
    name,
    Object.keys(columns),
    lines.map((line) =>
      Object.entries(columns).map(([title, value]) => (seesFigure(call.user, title) ? value(line) : '******')),
    ),
    about,
    above && { above, below: [] },
  )

actions({
  'dispatch/exportDispatchAll': (call) => sheet('发货单', listed, listDispatched(call.args, call), call),
  'dispatch/exportDispachNotice'(call) {
    // Only the ids are taken from the rows sent. The lines are read again for this caller, so
    // altered figures in the request don't reach the sheet.
    const dispatchProductidList = ((call.args.data ?? []) as DispatchLineRow[]).map((line) => line.dispatchProductid)
    const lines = listDispatched({ dispatchProductidList }, call)
    // The default runs when there is no first line, so an empty selection ends here.
    const [first = refuse('请先选择发货产品')] = lines
    const { dispatchCode, deliveryDate, dispatchDeliveryAddress, dispatchRemark, supplierCompanyName } = first
    const say = (text: string) => textIn(call.language, text)
    const about = labelled(
      [say('供应商'), supplierCompanyName],
      [say('发货单号'), dispatchCode],
      [say('发货日期'), deliveryDate],
      [say('发货地址'), dispatchDeliveryAddress],
      [say('联系人'), [call.user.cname, call.user.phone].filter(Boolean).join(', ')],
      [say('备注'), dispatchRemark],
    )
    // The empty text at the end leaves a blank row between the heading and the table.
    const above = [letterhead(call.language, defaultHead() ?? {}).company, say('发货通知'), ...about, '']
    return sheet('发货通知', notice, lines, call, `${dispatchCode} ${supplierCompanyName}`, above)
  },

  /** Books the return of all lines, or of none if one of them is refused. */
  'ReturnGoods/add'({ args, user, need }) {
    need('followOrders', 'buy', 'addDispatches')
    const sees = seesDispatched(user)
    const head = parseForm({ code: '', createTime: '', remark: '' }, args.data ?? {})
    const lines = ((args.productlist ?? []) as { dispatchProductid: number; count: unknown; reason?: string }[]).map(
      ({ dispatchProductid, count, reason = '' }) => {
        const line = dispatchProducts.get(dispatchProductid) ?? refuse('记录不存在或已被删除')
        if (!sees(line)) refuse('您没有权限执行此操作')
        return { line, count: Number(count), reason }
      },
    )
    if (!lines.length) refuse('请先选择发货产品')
    for (const { line, count } of lines) {
      const shipped = waybillProducts.get(line.waybillProductid)!
      checkBooksOpen(shipped)
      // One dispatch line may occur several times in a request, so its quantities are added up.
      // With 5 returnable, entries of 3 and 4 would each pass alone, but their sum of 7 is
      // refused.
      const wanted = sumOf(lines, (one) => (one.line.id === line.id ? one.count : 0))
      // Also refuses NaN. That matters for the next check too, since a NaN sum is never greater
      // than the limit.
      if (!(count > 0)) refuse('{}：数量必须大于0', nameWithCode(shipped))
      if (wanted > returnable(line)) refuse('{}：退货数量超过剩余可退数量', nameWithCode(shipped))
    }
    // Stored before the lines because they need its id. An empty or blank code gets the next
    // number, an empty time the present one.
    const { id: returngoodsid } = returnGoods.add({
      ...head,
      code: head.code.trim() || nextCode('TH', returnGoods.next),
      createTime: head.createTime || now(),
      user_id: user.id,
    })
    for (const { line, count, reason } of lines) {
      takeBack(line, count, user)
      returnProducts.add({ returngoodsid, dispatchProductid: line.id, count, reason })
    }
    return done()
  },
})
