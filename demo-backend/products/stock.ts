/*
 * Registers the actions that export stock batches and stock moves, take goods out of batches,
 * rename or price a batch, and list its locks. The actions check the request first, then leave
 * quantities to `moveStock` and prices to `priceBatch`. In the exports, purchase prices are masked
 * for users without the right to see them.
 */
import type { StockBatchRow, StockMoveRow } from '../../src/products/products.types'
import dayjs from 'dayjs'
import { actions, data, done, refuse, type Call } from '../actions'
import { deliveredOf } from '../flow/boughtAndSent'
import { batchRow, redactCosts } from '../flow/goods'
import { listBatches, listMoves } from '../flow/lists/products'
import { purchaseLineRow } from '../flow/lists/purchases'
import { checkBatchPrice, moveStock, priceBatch } from '../flow/moves'
import { purchaseProducts, stockLocks, warebatches, waybillProducts, waybills } from '../flow/records'
import { may, userName } from '../people'
import { exportSheet, type CellValue } from '../sheets'
import { textIn, trimmed } from '../texts'

export const needStockRight = ({ need }: Call) => need('manageProducts', 'followOrders', 'buy', 'addDispatches')
/**
 * `refuse` ends the action, so callers get a batch and needn't check for a missing one.
 */
export const batchOf = (id: unknown) => warebatches.get(id) ?? refuse('批次不存在')

/** Exports `rows` as a spreadsheet; `columns` gives each title the function for its cells. */
const sheetOf = <Row>(call: Call, name: string, rows: Row[], columns: Record<string, (row: Row) => CellValue>) =>
  exportSheet(
    call,
    name,
    Object.keys(columns),
    rows.map((row) => Object.values(columns).map((value) => value(row))),
  )

actions({
  'product/exportProstockAll': (call) =>
    sheetOf<StockBatchRow>(call, '产品库存', listBatches(call.args), {
      // These keys are the titles, and their order is that of the columns: `sheetOf` takes titles
      // and cells from the same object, so a new entry needs no other change.
      名称: ({ cname }) => cname,
      物料编码: ({ productCode }) => productCode,
      型号: ({ model_number }) => model_number,
      规格: ({ standard }) => standard,
      产品组: ({ groupName }) => groupName,
      库存量: ({ allNum }) => allNum,
      可用量: ({ usableNum }) => usableNum,
      单位: ({ unitCname }) => unitCname,
      // The column stays in the sheet for everyone; only its cells are masked. The export of moves
      // asks for another right, `seeCosts`.
      标准采购价: ({ price }) => (may(call.user, 'seeStockPrices') ? price : '******'),
      增值税: ({ vatrate }) => vatrate,
      批次: ({ batch }) => batch,
      最后更新时间: ({ updateTime }) => updateTime,
    }),
  'ware/exportProstockLog': (call) =>
    sheetOf<StockMoveRow>(call, '出入库记录', listMoves(call.args), {
      产品名: ({ cname }) => cname,
      物料编码: ({ productCode }) => productCode,
      型号: ({ model_number }) => model_number,
      规格: ({ standard }) => standard,
      出入库单号: ({ code }) => code,
      批次: ({ batch }) => batch,
      类型: ({ type }) => textIn(call.language, type),
      数量: ({ num }) => num,
      采购价: ({ price }) => (may(call.user, 'seeCosts') ? price : '******'),
      单位: ({ unitCname }) => unitCname,
      操作前: ({ beforeCount }) => beforeCount,
      操作后: ({ afterCount }) => afterCount,
      增值税: ({ vatrate }) => vatrate,
      货架号: ({ shelfNum }) => shelfNum,
      相关单号: ({ purchaseCode }) => purchaseCode,
      供应商: ({ supplierCompanyName }) => supplierCompanyName,
      备注: ({ remark }) => remark,
      // `createTime` counts seconds, not milliseconds, hence `unix`.
      时间: ({ createTime }) => dayjs.unix(createTime).format('YYYY-MM-DD HH:mm'),
      操作人: ({ createName }) => createName,
    }),

  'ware/outProStock'(call) {
    needStockRight(call)
    for (const { id, num, remark = '', shelfNum = '' } of call.args.list ?? []) {
      // Written as a negation so that it also refuses what isn't a number: "abc" gives NaN, for
      // which `num <= 0` would be false.
      if (!(Number(num) > 0)) refuse('数量必须大于0')
      // Goods going out are a negative amount. The minus also turns a text into a number: "5"
      // becomes -5.
      moveStock(batchOf(id), -num, { remark, shelfNum, user_id: call.user.id })
    }
    return done()
  },
  'ware/return2PurchaseProduct'(call) {
    needStockRight(call)
    const batch = batchOf(call.args.batchid)
    const line = purchaseLineRow(purchaseProducts.get(call.args.purchaseProductid) ?? refuse('参数错误'))
    const count = Number(call.args.count)
    // The purchase line and the batch are chosen separately in the request, so they must be for
    // the same product.
    if (line.product_id !== batch.productid) refuse('参数错误')
    if (!(count > 0)) refuse('数量必须大于0')
    // The limit is what was stocked for this purchase line: of 100 stocked, 100 may go back, but
    // not 101.
    if (count > deliveredOf(line).stocked) refuse('退回数量超过入库数量')
    const { id: purchaseproductid, purchaseCode, supplierCompanyName } = line
    const source = { purchaseproductid, purchaseCode, supplierCompanyName }
    moveStock(batch, -count, { type: '退回采购', ...source, user_id: call.user.id })
    return done()
  },

  'ware/editbatch'(call) {
    needStockRight(call)
    const { id, productid } = batchOf(call.id)
    const batch = trimmed(call.args.batch)
    if (!batch) refuse('请输入批次号')
    // Batch numbers are unique within a product only. The batch itself is left out, so its
    // description can change while its number stays.
    if (warebatches.by('productid', productid).some((other) => other.id !== id && other.batch === batch)) {
      refuse('批次号{}已存在', batch)
    }
    const renamed = warebatches.save({ id, batch, batchdesc: String(call.args.batchdesc ?? '') })
    // `redactCosts` works on a list, so the one row is wrapped and taken out again.
    return data(redactCosts(call.user, [batchRow(renamed)])[0])
  },
  'ware/editPrice'({ id, args, need }) {
    need('account')
    const [price, vatrate] = [Number(args.price), Number(args.vatrate)]
    // 0 is allowed for both; a missing or unreadable figure becomes NaN and is refused.
    if (!(price >= 0) || !(vatrate >= 0)) refuse('价格和增值税不能小于0')
    const batch = batchOf(id)
    // A request that changes only the VAT rate skips this check.
    if (price !== batch.price) checkBatchPrice(batch.id)
    return data(batchRow(priceBatch(batch.id, { price, vatrate })))
  },

  /** Newest first. */
  'ware/getLockDetail': ({ id }) =>
    data(
      stockLocks
        .by('warebatchid', id)
        .map(({ type, user_id, count, waybillProductid, createTime }) => ({
          type,
          count,
          createTime,
          userName: userName(user_id),
          waybillCode: waybills.get(waybillProducts.get(waybillProductid)?.waybillid)?.waybillCode ?? '',
        }))
        .reverse(),
    ),
})
