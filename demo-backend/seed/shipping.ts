/*
 * Adds the papers and forwarder's invoices of recent shipments, locks some stock, and attaches
 * reports to recent quality checks. It works on rows that exist already: shipments, their lines,
 * stock batches and checks must be seeded first, and so must a forwarder. Dates follow from the
 * sailing date or from the shipment's creation, so the records keep a plausible order in time.
 */
import dayjs from 'dayjs'
import { storeFile } from '../files'
import { roundFloat } from '../flow/amounts'
import { waybillLineFigures } from '../flow/boughtAndSent'
import { usableStock } from '../flow/goods'
import {
  invoices,
  invoiceWaybills,
  qualityChecks,
  stockLocks,
  warebatches,
  waybillNotes,
  waybillProducts,
  waybills,
} from '../flow/records'
import { daysAgo } from '../time'
import { after, unix } from './documents'
import { forwarder } from './suppliers'

const [merchandiser, salesperson, finance] = [5, 4, 8]
/**
 * Stores the text at once and returns what a note or check keeps of it, with the size in bytes.
 */
const file = (name: string, content: string) => ({
  name,
  url: storeFile(name, content),
  size: Buffer.byteLength(content),
})

/** Customs declaration, bill of lading and the forwarder's invoice of the last shipments that have sailed. */
export function seedShipping() {
  // Dates written year first sort correctly as text. The result ascends, so `slice(-12)` keeps the
  // latest twelve and `at(-1)` below is the last to sail.
  const sailed = waybills
    .filter(({ sjzyDate, freight }) => !!sjzyDate && freight > 0)
    .sort((one, other) => one.sjzyDate.localeCompare(other.sjzyDate))
    .slice(-12)
  for (const { id, waybillCode, sjzyDate, bgdCode, freight, exchangeRate } of sailed) {
    const papers = [
      ['报关单', `${bgdCode || waybillCode}.txt`, '已放行'],
      ['提单', `BL ${waybillCode}.txt`, '电放提单'],
    ]
    // The index serves as a number of days: the customs declaration is dated on the sailing day,
    // the bill of lading one day later.
    papers.forEach(([type, name, content], days) => {
      const createTime = unix(after(`${sjzyDate} 10:20:00`, days))
      waybillNotes.add({ waybillInfoid: id, type, content, file: file(name, `${type} ${waybillCode}`), createTime })
    })

    const { id: supplierid, companyName: supplierName } = forwarder()
    // A whole amount in the local currency: freight of 1000 at a rate of 7.1 gives 7100 × 0.92 =
    // 6532.
    const money = roundFloat(Math.round(freight * exchangeRate * 0.92))
    const invoice = invoices.add({
      type: '费用发票',
      supplierid,
      supplierName,
      money,
      taxmoney: money,
      product: '国际货运代理服务',
      invoiceno: `44${waybillCode.slice(2)}`,
      invoiceCode: '',
      invoiceDate: sjzyDate,
      remark: '',
      imgUrl: '',
      idrawer: supplierName,
      itaxpayerno: '',
      ibank: '',
      iaccount: '',
      iaddress: '',
      iphone: '',
      user_id: finance,
    })
    const createTime = after(`${sjzyDate} 15:10:00`, 3)
    // Each invoice covers a single shipment, so the link carries the full amount.
    invoiceWaybills.add({ invoiceid: invoice.id, waybillid: id, money, user_id: finance, createTime })
  }
  // One of the shipment's merchandisers no longer is one.
  waybills.save({ id: sailed.at(-1)!.id, mers: `${merchandiser},${salesperson}` })

  lockStock()

  for (const { id, code } of qualityChecks.filter(({ createTime }) => createTime > daysAgo(90))) {
    qualityChecks.save({ id, filelist: [{ id, ...file(`${code} report.txt`, '外观、尺寸、包装均合格') }] })
  }
}

/** Locks stock for the last shipment line that can be dispatched from stock: half of what it needs. */
function lockStock() {
  const stockFor = ({ product_id }: { product_id: number }) =>
    warebatches.by('productid', product_id).find(({ id }) => usableStock(id) > 100)
  // Searches from the end for a line with nothing dispatched yet and a batch with more than 100
  // usable. If there is none, no lock is added.
  const line = waybillProducts.rows.findLast((line) => !waybillLineFigures(line).dispatchCount && stockFor(line))
  if (!line) return
  const batch = stockFor(line)!
  // Limited by what the batch can give: 10 × 24 = 240 needed with 150 usable locks 75. An odd
  // number is rounded up.
  const count = Math.ceil(Math.min(line.count * line.beishu, usableStock(batch.id)) / 2)
  // Shipments keep Unix seconds and locks keep text, so the time is converted. It lies one hour
  // after the shipment was created.
  const createTime = dayjs.unix(waybills.get(line.waybillid)!.createTime).add(1, 'hour').format('YYYY-MM-DD HH:mm:ss')
  stockLocks.add({
    waybillProductid: line.id,
    warebatchid: batch.id,
    type: '锁定',
    count,
    user_id: merchandiser,
    createTime,
  })
}
