/*
 * Answers what has happened to a product: its sales, its purchases, the customers it was shipped
 * to and the changes made to its data. The first three start from the document lines of the
 * product, look up the document behind each line and drop those that the user doesn't work on or
 * may not see. The change record has no such filter by document and asks for the right to manage
 * products instead.
 */
import dayjs from 'dayjs'
import type {
  ProductBuyer,
  ProductChange,
  PurchaseHistoryLine,
  SaleHistoryLine,
} from '../../src/products/detail/detail.api'
import { actions, data } from '../actions'
import { mayOpenCompany } from '../customers/access'
import { companyRow } from '../customers/list'
import { companies, companyProducts } from '../customers/records'
import { seesPurchase, worksOnOffer, worksOnWaybill, zeroUnless } from '../flow/access'
import { piecesOf, roundFloat, sumOf } from '../flow/amounts'
import { within } from '../lists'
import {
  offerProducts,
  offers,
  productChanges,
  purchaseProducts,
  purchases,
  waybillProducts,
  waybills,
} from '../flow/records'
import { userName } from '../people'
import { textIn } from '../texts'

/** Where the last twelve months begin, this one included. */
const yearStart = () => dayjs().startOf('month').subtract(11, 'month')

actions({
  'product/getSaleHistroy'({ id, args, user }) {
    // Built once per call; the function it returns is then asked about each offer.
    const works = worksOnOffer(user)
    // Dates are compared as text here, which works because year, month and day stand in this
    // order. On 15 March 2024 the period starts at 2023-04-01.
    const start = yearStart().format('YYYY-MM-DD')
    const lines = offerProducts.by('product_id', id).flatMap((line): SaleHistoryLine[] => {
      // Relies on the offer of every line still being stored; the next line would throw without
      // it.
      const offer = offers.get(line.offer_id)!
      const { type, user_id, gmt_create, offer_number, companyName, currencyEname, exchange_rate } = offer
      // An empty array drops the line from the flatMap, and an array of one keeps it.
      if (type !== Number(args.type) || gmt_create < start || !works(offer)) return []
      const { price, amount, unitCname, unitEname, beishu } = line
      return [
        {
          offer_number,
          companyName,
          currencyEname,
          exchange_rate,
          gmt_create,
          userName: userName(user_id),
          price,
          amount,
          unitCname,
          unitEname,
          beishu,
        },
      ]
    })
    return data(lines.sort((one, other) => other.gmt_create.localeCompare(one.gmt_create)))
  },
  'product/getPurchaseHistroy'({ id, user }) {
    const sees = seesPurchase(user)
    // Purchases carry their time as a number of seconds, so the start is taken as a Unix time here
    // and not as text.
    const start = yearStart().unix()
    const lines = purchaseProducts.by('product_id', id).flatMap((line): PurchaseHistoryLine[] => {
      const purchase = purchases.get(line.purchaseid)!
      const { user_id, createTime, purchaseCode, supplierCompanyName, currency, exchangeRate } = purchase
      if (createTime < start || !sees(purchase)) return []
      const { price, count, unitCname, unitEname, beishu, vatrate } = line
      return [
        {
          purchaseCode,
          supplierCompanyName,
          currency,
          exchangeRate,
          createTime,
          price,
          count,
          unitCname,
          unitEname,
          beishu,
          vatrate,
          createUsername: userName(user_id),
        },
      ]
    })
    return data(lines.sort((one, other) => other.createTime - one.createTime))
  },

  /** The customers to whom the product was shipped in a period; quantities are in standard units. */
  'product/getFouceCompanyWaybillData2'({ args, user }) {
    const works = worksOnWaybill(user)
    const productid = Number(args.productid)
    const lines = waybillProducts.by('product_id', productid).flatMap((line) => {
      const waybill = waybills.get(line.waybillid)!
      const { companyid, deliveryDate, sjzyDate } = waybill
      // A missing customer id or 0 means all customers.
      const wanted = !Number(args.companyid) || companyid === Number(args.companyid)
      // sjzyDate decides whether a shipment falls into the period; deliveryDate is used only while
      // that one is empty.
      const loaded = within(args.startDate, args.endDate, sjzyDate || deliveryDate)
      const shown = wanted && loaded && works(waybill)
      return shown ? [{ line, waybill }] : []
    })
    // One entry per customer: the Set removes repeated ids and keeps the order in which they first
    // appear among the lines.
    return data(
      [...new Set(lines.map(({ waybill }) => waybill.companyid))].map((companyid): ProductBuyer => {
        const shipped = lines.filter(({ waybill }) => waybill.companyid === companyid)
        // The customer may no longer be stored. The fields taken from its row are then blank,
        // while the name and the quantities still come from the waybills.
        const stored = companies.get(companyid)
        const company = stored && companyRow(stored, new Map())
        const followed = companyProducts.by('company_id', companyid).find((row) => row.productid === productid)
        // The result of zeroUnless is spread after companyid so that it can replace the id for a
        // user who may not open the customer. The money is converted line by line at the rate of
        // its own waybill, so that different currencies add up: 100 at a price of 2 and a rate of
        // 7 count as 1400.
        return {
          companyid,
          ...zeroUnless(mayOpenCompany(user, stored), 'companyid'),
          companyName: shipped[0].waybill.companyName,
          levelName: company?.levelName ?? '',
          customerProductCode: followed?.customerProductCode ?? '',
          countryName: company?.countryName ?? '',
          last_contact: company?.last_contact ?? '',
          userName: company?.userName ?? '',
          recentCount: sumOf(shipped, ({ line }) => piecesOf(line)),
          recentMoney: roundFloat(
            sumOf(shipped, ({ line, waybill }) => line.price * line.count * waybill.exchangeRate),
          ),
          waybillList: shipped.map(({ line: { price, count, unitCname }, waybill: { waybillCode } }) => ({
            waybillCode,
            price,
            count,
            unitCname,
          })),
        }
      }),
    )
  },

  'product/getChangeRecord'({ id, language, need }) {
    need('manageProducts')
    // The stored order is reversed, so the change added last comes first. Each changed field gets
    // a line of its own, with a dash in place of an empty value.
    return data(
      productChanges
        .by('productid', id)
        .map(({ user_id, createTime, fields }): ProductChange => ({
          userName: userName(user_id),
          createTime,
          content: fields
            .map(({ label, before, after }) => `${textIn(language, label)}: ${before || '–'} → ${after || '–'}`)
            .join('\n'),
        }))
        .reverse(),
    )
  },
})
