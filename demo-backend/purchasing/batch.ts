/*
 * Exports purchase orders to sheets and changes several orders in one call. Both exports draw on
 * one table of product columns, which pairs each title with a function that computes the cell. The
 * handlers that change inspection dates or user_id go through changeAll, which checks rights,
 * fetches the orders and passes each to change; the transfer then uses the fetched orders to tell
 * the new buyer. The two settings handlers translate between the names of the page and those of
 * sheets.
 */
import dayjs from 'dayjs'
import type { PurchaseLineRow, PurchaseRow } from '../../src/purchasing/purchasing.types'
import { payable } from '../../src/foundation/util/decimals'
import { PurchaseApproveState, PurchaseInvoiceState, PurchasePayState } from '../../src/foundation/util/states'
import { actions, data, done, refuse, type Call } from '../actions'
import { seesPurchases, visiblePurchase } from '../flow/access'
import { documentSheets } from '../flow/exports'
import { listPurchaseLines, listPurchases, purchaseLineRow } from '../flow/lists/purchases'
import { purchaseProducts, type StoredPurchase } from '../flow/records'
import { tellReceiver } from '../messages'
import { worksAs } from '../people'
import { idList } from '../records'
import { exportSheet, type CellValue } from '../sheets'
import { change } from './changes'

/**
 * In the product list, the key is the title in the header row and the order of the keys is the
 * order of the columns, so moving an entry moves its column.
 */
type LineColumns = Record<string, (line: PurchaseLineRow, language: Call['language']) => CellValue>
/**
 * Kept apart from productColumns so that the product list can drop exactly these titles; a price
 * column written directly into productColumns would stay visible to users who may not see prices.
 */
const priceColumns: LineColumns = { 单价: (line) => line.price, 分项总价: (line) => line.fenxiangzongjia }
const productColumns: LineColumns = {
  产品名: (line) => line.productCname,
  型号: (line) => line.productType,
  规格: (line) => line.specification,
  物料编码: (line) => line.materialCode,
  采购数量: (line) => line.count,
  单位: (line, language) => (language === 'en' ? line.unitEname : line.unitCname),
  ...priceColumns,
  发货数量: (line) => line.dispatchCount,
  入库数量: (line) => line.batchCount,
  交货期: (line) => line.deliveryDate,
  订单号: (line) => line.offer_number,
}
/**
 * The last argument finds the lines of an order by its id and turns them into the rows that
 * productColumns reads.
 */
const sheets = documentSheets<PurchaseRow, PurchaseLineRow>(
  'purchase',
  {
    单号: (purchase) => purchase.purchaseCode,
    供应商: (purchase) => purchase.supplierCompanyName,
    币种: (purchase) => purchase.currency,
    费用: (purchase) => purchase.freight,
    总金额: (purchase) => payable(purchase.totalPrice),
    审核状态: (purchase) => PurchaseApproveState.getLabel(purchase.approveState),
    付款: (purchase) => PurchasePayState.getLabel(purchase.payState),
    发票: (purchase) => PurchaseInvoiceState.getLabel(purchase.invoiceState),
    付款方式: (purchase, language) => (language === 'en' ? purchase.paymentEname : purchase.paymentCname),
    标签: (purchase) => purchase.label,
    创建人: (purchase) => purchase.createUsername,
    创建时间: (purchase) => dayjs.unix(purchase.createTime).format('YYYY-MM-DD HH:mm'),
    预计质检: (purchase) => purchase.preQualitytestDate,
    实际质检: (purchase) => purchase.actQualitytestDate,
    备注: (purchase) => purchase.remark,
  },
  productColumns,
  ({ id }) => purchaseProducts.by('purchaseid', id).map(purchaseLineRow),
)

/**
 * Fetches every order before changing the first, so a lookup that throws leaves them all as they
 * were. Returns the fetched records, not the results of change.
 */
function changeAll(call: Call, ids: unknown, fields: Partial<StoredPurchase>) {
  call.need('buy', 'approvePurchases')
  const changed = idList(ids).map((id) => visiblePurchase(call, id))
  for (const purchase of changed) change(purchase, fields, call)
  return changed
}

actions({
  'purchase/exportPurchseList': (call) => sheets.file('采购单', listPurchases(call.args, call), call),
  'purchase/exportPurchseProductList'(call) {
    // A new object for each call, since titles may be deleted from it below; deleting them from
    // the shared productColumns would hide prices in later calls too.
    const columns: LineColumns = {
      单号: (line) => line.purchaseCode,
      供应商: (line) => line.supplierCompanyName,
      币种: (line) => line.currency,
      ...productColumns,
    }
    // Users who can't open purchase orders don't see prices.
    if (!seesPurchases(call.user)) for (const title in priceColumns) delete columns[title]
    // Titles and cells come from the same object, so a deleted title takes its cells along and the
    // other columns stay aligned.
    return exportSheet(
      call,
      '采购产品明细',
      Object.keys(columns),
      listPurchaseLines(call.args, call).map((line) =>
        Object.values(columns).map((column) => column(line, call.language)),
      ),
    )
  },
  'purchase/getExportset'(call) {
    const { id, ExportCols, AllExportCols, ...rest } = sheets.settings(call)
    const { ProductExportCols, ProductAllExportCols, ExportRepeat } = rest
    return data({
      id,
      purchaseExportCols: ExportCols,
      purchaseAllExportCols: AllExportCols,
      purchaseProductExportCols: ProductExportCols,
      purchaseProductAllExportCols: ProductAllExportCols,
      purchaseExportRepeat: ExportRepeat,
    })
  },
  'setting/updatePurchaseSet'(call) {
    call.need('administer')
    // Reverses the renaming in purchase/getExportset, so a name that changes there must change
    // here too.
    const { purchaseExportCols, purchaseProductExportCols, purchaseExportRepeat } = call.args
    const chosen = {
      ExportCols: purchaseExportCols,
      ProductExportCols: purchaseProductExportCols,
      ExportRepeat: purchaseExportRepeat,
    }
    sheets.choose(chosen, call)
    return done()
  },

  'purchase/updateActQualitytestDate'(call) {
    changeAll(call, call.args.ids, { actQualitytestDate: String(call.args.date ?? '') })
    return done()
  },
  'purchase/updatePreQualitytestDate'(call) {
    // A missing date is stored as an empty string, and a reminder that is missing or not a number
    // as 0.
    const { ids, date, preQualitytestDateRemind } = call.args
    changeAll(call, ids, {
      preQualitytestDate: String(date ?? ''),
      preQualitytestDateRemind: Number(preQualitytestDateRemind) || 0,
    })
    return done()
  },
  'purchase/transferCreateUsers'(call) {
    const user_id = Number(call.args.activeuserid)
    // Checked before changeAll, so a refusal leaves every order with its former user.
    if (!worksAs(user_id, 'buyer')) refuse('请选择采购员')
    const transferred = changeAll(call, call.args.targetids, { user_id })
    // Reports just the orders that came from somebody else: if one of three orders already has
    // this user_id, codes holds two while the call returns 3. This needs the fetched records to
    // keep their former user_id after change.
    const codes = transferred
      .filter((purchase) => purchase.user_id !== user_id)
      .map(({ id, purchaseCode: code }) => ({ id, code }))
    tellReceiver(user_id, codes, 'purchaseDecided', call)
    return data(transferred.length)
  },
})
