/*
 * Handles many offers at once: exports them as sheets, totals a list, and changes the creation
 * time or the seller of selected ones. Exports and totals take their offers from `listOffers` with
 * the caller's filters, so they cover what such a list finds. The two changes go through
 * `staffOffers`, which checks the whole selection before anything is saved.
 */
import dayjs from 'dayjs'
import type { OfferRow } from '../../src/sales/sales.types'
import { payable, toStandardUnits } from '../../src/foundation/util/decimals'
import { OfferApproveState } from '../../src/foundation/util/states'
import { actions, data, done, refuse, type Call } from '../actions'
import { cents, sumOf } from '../flow/amounts'
import { isInForce } from '../flow/books'
import { chargedInBase, chargesOn } from '../flow/cash'
import { documentSheets } from '../flow/exports'
import { redactFigures } from '../flow/goods'
import { listOffers } from '../flow/lists/offers'
import { handShipmentsOver } from '../flow/moves'
import { claims, offerProducts, offers, withFormerSeller, type StoredOfferLine } from '../flow/records'
import { tellReceiver } from '../messages'
import { staffOf, worksAs } from '../people'
import { idList } from '../records'
import { today } from '../time'

/**
 * The first object describes the columns of an offer and the second those of its lines, each
 * heading with the function that reads its value. The last function fetches the lines of an offer.
 * Columns that exist in two languages choose by the second argument.
 */
const sheets = documentSheets<OfferRow, StoredOfferLine>(
  'offer',
  {
    单号: (offer) => offer.offer_number,
    自定义单号: (offer) => offer.offerCode2,
    公司名: (offer) => offer.companyName,
    国家地区: (offer) => offer.countryCname,
    币种: (offer) => offer.currencyEname,
    金额: (offer) => payable(offer.total_money),
    总费用: (offer) => offer.saleTotalCost,
    收款: (offer) => offer.receiveMoney,
    付款方式: (offer, language) => (language === 'en' ? offer.paymentEname : offer.paymentCname),
    贸易术语: (offer) => offer.priceTerm,
    状态: (offer) => OfferApproveState.getLabel(offer.approve_state),
    标签: (offer) => offer.label,
    创建人: (offer) => offer.userName,
    创建时间: (offer) => offer.gmt_create,
    备注: (offer) => offer.remark,
  },
  {
    产品名: (line) => line.productCname,
    型号: (line) => line.productType,
    规格: (line) => line.specification,
    物料编码: (line) => line.materialCode,
    数量: (line) => line.amount,
    单位: (line, language) => (language === 'en' ? line.unitEname : line.unitCname),
    单价: (line) => line.price,
    总金额: (line) => cents(line.price * line.amount),
  },
  ({ id }) => offerProducts.by('offer_id', id),
)

/** The offers with these ids. Refuses those that belong neither to the caller nor to his staff. */
function staffOffers({ user }: Call, ids: unknown) {
  const staff = staffOf(user)
  // One unknown or foreign id refuses the whole request. As the callers get the list only when it
  // is complete, no offer has been changed by then.
  return idList(ids).map((id) => {
    const offer = offers.get(id) ?? refuse('订单不存在或已被删除')
    if (!staff.has(offer.user_id)) refuse('{}不是您的单据，不能修改', offer.offer_number)
    return offer
  })
}

actions({
  'offer/exportoffer'(call) {
    // Type 1 is named as quotations and 2 as PI; any other type, or none, is named as orders.
    const name = { 1: '报价##plural', 2: 'PI' }[Number(call.args.type)] ?? '订单##plural'
    return sheets.file(name, listOffers(call.args, call), call)
  },
  'offer/getExportset': (call) => data(sheets.settings(call)),
  'offer/updateOfferExportSet'(call) {
    sheets.choose(call.args, call)
    return done()
  },

  /** The totals of a list, in the base currency. */
  'offer/statByParam'(call) {
    const found = listOffers(call.args, call)
    const lines = found.flatMap(({ id }) => offerProducts.by('offer_id', id))
    // Each offer is converted at its own rate before adding: 100 at a rate of 7 and 50 at 8 make
    // 1100. `offerTypeAmount` counts a product once however many lines have it, whereas
    // `productAmount` adds up all lines, converted to standard units because their units may
    // differ.
    const sums = {
      offerAmount: found.length,
      offerMoney: cents(sumOf(found, ({ total_money, exchange_rate }) => total_money * exchange_rate)),
      offerProfit: cents(sumOf(found, ({ total_profit_order }) => total_profit_order)),
      payMoney: cents(sumOf(found, ({ id }) => chargedInBase(chargesOn(id, '订单')))),
      offerTypeAmount: new Set(lines.map(({ product_id }) => product_id)).size,
      productAmount: sumOf(lines, ({ amount, beishu }) => toStandardUnits(amount, beishu)),
    }
    return data(redactFigures(call.user, sums))
  },

  'offer/updateCreatetime'(call) {
    const time = dayjs(call.args.value)
    // The test for an empty value is needed besides `isValid`, since dayjs takes undefined as the
    // present moment, which would be a valid time.
    if (!call.args.value || !time.isValid()) refuse('请输入正确的时间')
    for (const { id } of staffOffers(call, call.args.ids)) {
      offers.save({ id, gmt_create: time.format('YYYY-MM-DD HH:mm:ss') })
    }
    return done()
  },
  'offer/transferCreateUsers'(call) {
    const user_id = Number(call.args.activeuserid)
    if (!worksAs(user_id, 'sales')) refuse('请选择销售')
    // Offers that the new seller already has are left out, so they are neither saved again nor
    // named in the message to him.
    const transferred = staffOffers(call, call.args.offerids).filter((offer) => offer.user_id !== user_id)
    for (const offer of transferred) {
      // An unpaid order of today, or one that isn't in force, counts only for the new seller: perhaps a colleague has just
      // entered it for him.
      const isSold = (isInForce(offer) && offer.gmt_create < today()) || claims.by('offer_id', offer.id).length > 0
      // If `isSold` is false, the spread adds nothing and only the seller changes. Otherwise the
      // fields from `withFormerSeller` are saved along with him; they are worked out from the
      // offer before this save is made. A single claim is enough for that, even for an order of
      // today.
      offers.save({ id: offer.id, user_id, ...(isSold && withFormerSeller(offer)) })
      handShipmentsOver(offer)
    }
    const numbers = transferred.map(({ id, offer_number: code }) => ({ id, code }))
    tellReceiver(user_id, numbers, 'orderChanged', call)
    return done()
  },
})
