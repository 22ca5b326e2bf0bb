/*
 * Adds invoice cases on top of existing shipments and invoices, so waybills, dispatched products,
 * invoice lines and suppliers must be there first. Invoices are created without product lines and
 * then get their amounts through a second save. The return is booked before the credit note that
 * offsets it, and the request for invoices comes last, built from the dispatch rows as they are by
 * then.
 */
import { round } from '../../src/foundation/util/decimals'
import { dispatchRow } from '../flow/goods'
import { takeBack } from '../flow/moves'
import {
  dispatchProducts,
  invoiceNoticeProducts,
  invoiceNotices,
  invoiceProducts,
  invoices,
  invoiceWaybills,
  returnGoods,
  returnProducts,
  suppliers,
  waybills,
} from '../flow/records'
import { daysAgo } from '../time'
import { addInvoice, day } from './documents'
import { forwarder } from './suppliers'

const [merchandiser, finance] = [5, 8]

/** A customs broker's invoices, goods that were returned after their invoice, and a request for missing invoices. */
export function seedInvoices() {
  const broker = suppliers.by('type', '其他')[0]
  const sailed = waybills.filter(({ sjzyDate }) => !!sjzyDate).slice(-2)
  // Both invoices come to 848 with tax, but only the first is bound to its waybill, and for 424,
  // which is half. The second stays unbound.
  sailed.forEach((waybill, index) => {
    const date = daysAgo(2 + index, '10:15')
    const { id } = addInvoice(`customs/${index}`, broker.id, date, [])
    invoices.save({ id, type: '费用发票', taxmoney: 848, money: 800, product: '报关代理费' })
    const bound = { invoiceid: id, waybillid: waybill.id, money: 424, user_id: finance, createTime: date }
    if (!index) invoiceWaybills.add(bound)
  })

  const invoiced = dispatchProducts.get(invoiceProducts.rows.at(-1)!.dispatchProductid)!
  const createTime = daysAgo(1, '14:30')
  const back = returnGoods.add({ code: 'TH0001', createTime, remark: '外壳开裂', user_id: merchandiser })
  const [count, reason] = [10, '外壳开裂']
  returnProducts.add({ returngoodsid: back.id, dispatchProductid: invoiced.id, count, reason })
  takeBack(invoiced, count, { id: merchandiser })
  const { price, supplierid } = dispatchRow(invoiced)
  const credit = addInvoice('credit', supplierid || forwarder().id, daysAgo(0), [])
  // Negative because it offsets goods already invoiced. At a price of 11.3, ten pieces give -113
  // with tax and -100 without, at 13% tax.
  const taxmoney = -count * price
  invoices.save({ id: credit.id, taxmoney, money: round(taxmoney / 1.13, 2), remark: '退货红字发票' })

  // Rows that have a supplier and nothing bound yet. At least one must exist, as the first decides
  // which supplier is asked.
  const open = dispatchProducts.rows.map(dispatchRow).filter((row) => row.supplierid && !row.bindCount)
  const ofOneSupplier = open
    .filter((row) => row.supplierid === open[0].supplierid && row.dispatchProductCount > 0)
    .slice(0, 2)
  const code = `KP${day(createTime).replaceAll('-', '').slice(2)}001`
  const head = { code, remark: '', supplierid: open[0].supplierid, headid: 1, user_id: finance, createTime }
  const { id: invoicenoticeid } = invoiceNotices.add(head)
  // The first product is requested in full, the second for 20 pieces less: 150 dispatched become
  // 130. The second therefore needs more than 20 pieces.
  ofOneSupplier.forEach(({ id: dispatchProductid, dispatchProductCount }, index) =>
    invoiceNoticeProducts.add({ invoicenoticeid, dispatchProductid, count: dispatchProductCount - (index ? 20 : 0) }),
  )
}
