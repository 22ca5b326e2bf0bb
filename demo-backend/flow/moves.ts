import dayjs from 'dayjs'
import type { UploadResult } from '../../src/foundation/kit'
import type { ClaimTarget } from '../../src/finance/finance.types'
import {
  claimTypes,
  isApproved,
  isOrder,
  offerStates,
  progressStates,
  type ClaimType,
} from '../../src/foundation/util/stateCodes'
import { covered } from '../../src/foundation/util/decimals'
import { messageCodes } from '../../src/foundation/util/messageKinds'
import type { StockBatch, StockMove } from '../../src/products/products.types'
import type { OfferCost } from '../../src/sales/sales.types'
import { refuse, type Call } from '../actions'
import { companies, type StoredCompany } from '../customers/records'
import { groupsOf } from '../lists'
import { dismissMessages, messages, notify, type CenterMessage } from '../messages'
import { followersOf, inCareOf, isActiveUser, may, staffOf } from '../people'
import { idList } from '../records'
import { orgset, type User } from '../seed/organisation'
import { now } from '../time'
import { cents, converted, roundFloat, sumOf } from './amounts'
import { notifyAboutOffer, notifyBuyers, notifySeller } from './approvals'
import { checkBooksOpen, isInForce } from './books'
import { canClaim, receiptFigures } from './cash'
import { receiptsOfOrder, receiptsOfShipment } from './receipts'
import { parseForm } from './forms'
import { usableStock } from './goods'
import {
  bomLines,
  cancelledOrders,
  claims,
  collects,
  dispatchProducts,
  offerCosts,
  offerNotes,
  offerProducts,
  offers,
  orderOf,
  products,
  purchaseProducts,
  purchases,
  stockMoves,
  warebatches,
  waybillFees,
  waybillProducts,
  waybills,
  withFormerSeller,
  type StoredBatch,
  type StoredClaim,
  type StoredDispatchLine,
  type StoredMove,
  type StoredOffer,
  type StoredOfferLine,
  type StoredReceipt,
  type StoredWaybillLine,
} from './records'
import { waybillFigures } from './shipments'
import { invoicedCount, noticedCount, offerFigures } from './sums'

/** What one area changes in the records of another. */

const unixNow = () => dayjs().unix()

// ---- Stock

type Goods = Pick<StockBatch, 'productid' | 'batch' | 'price' | 'vatrate'> & Partial<StockBatch>

/** The batch of this number; a new one, unless there is one at the same price and VAT rate. */
function batchFor(goods: Goods): StoredBatch {
  const known = warebatches.by('productid', goods.productid).find(({ batch }) => batch === goods.batch)
  if (!known) return warebatches.add({ batchdesc: '', rebatePrice: goods.price, ...goods, id: undefined })
  if (known.price !== goods.price || known.vatrate !== goods.vatrate) {
    refuse('{}：批次号{}已用于其他价格或增值税率，请换一个批次号', products.get(goods.productid)!.cname, goods.batch)
  }
  return known
}

type MoveDetails = Partial<StockMove> & { user_id: number; waybillProductid?: number }

/** Refuses to take more from a batch than may be used. */
export function checkUsable({ id, productid, batch }: StoredBatch, num: number, waybillProductid?: number) {
  if (num > usableStock(id, waybillProductid)) {
    refuse('{}：批次{}的可用库存不足', products.get(productid)!.cname, batch)
  }
}

/** Books goods into a batch (above 0) or out of it, in standard units. */
export function moveStock(goods: StoredBatch | Goods, num: number, details: MoveDetails): StoredMove {
  const { waybillProductid, createTime = unixNow(), ...given } = details
  const batch = 'id' in goods && goods.id ? warebatches.get(goods.id)! : batchFor(goods)
  if (!num || !isFinite(num)) refuse('请输入数量')
  checkUsable(batch, -num, waybillProductid)
  return stockMoves.add({
    warebatchid: batch.id,
    code: `${num > 0 ? 'RK' : 'CK'}${dayjs.unix(createTime).format('YYMMDD')}${String(stockMoves.next).padStart(4, '0')}`,
    type: num > 0 ? '入库' : '出库',
    num: roundFloat(num),
    shelfNum: '',
    remark: '',
    purchaseproductid: 0,
    supplierCompanyName: '',
    purchaseCode: '',
    createTime,
    ...given,
  })
}

/** An assembly is what was moved under its number: parts out of their batches, kits into a new one. */
export const [assemblyIn, assemblyOut] = ['组装入库', '组装出库']

/** What a kit of an assembly costs by what its parts do. */
function kitPrice({ purchaseCode, num }: Pick<StoredMove, 'purchaseCode' | 'num'>) {
  const parts = stockMoves.by('purchaseCode', purchaseCode).filter(({ type }) => type === assemblyOut)
  return roundFloat(sumOf(parts, (part) => -part.num * warebatches.get(part.warebatchid)!.price) / num)
}

/** Gives a batch another price; kits that were made of it follow, unless somebody has priced them. */
export function priceBatch(id: number, prices: Partial<Pick<StoredBatch, 'price' | 'rebatePrice' | 'vatrate'>>) {
  const taken = stockMoves.by('warebatchid', id).filter(({ type }) => type === assemblyOut)
  const kits = taken.flatMap(({ purchaseCode }) => {
    const kit = stockMoves.by('purchaseCode', purchaseCode).find(({ type }) => type === assemblyIn)!
    return Math.abs(warebatches.get(kit.warebatchid)!.price - kitPrice(kit)) < 0.0001 ? kit : []
  })
  const batch = warebatches.save({ id, ...prices })
  for (const kit of kits) priceBatch(kit.warebatchid, { price: kitPrice(kit), rebatePrice: kitPrice(kit) })
  return batch
}

/** What of a dispatched line is still with the customer. */
export const returnable = ({ id, dispatchProductCount }: StoredDispatchLine) =>
  roundFloat(dispatchProductCount + sumOf(dispatchProducts.by('returnOf', id), (back) => back.dispatchProductCount))

/**
 * Goods of a dispatched line come back. What is on no invoice or notice yet leaves the line; the rest becomes a line of
 * its own below 0, for a negative invoice: of 10, 8 are invoiced and 3 come back, which leaves 8 and -1.
 */
export function takeBack(line: StoredDispatchLine, count: number, user: Pick<User, 'id'>) {
  if (!(count > 0) || count > returnable(line)) refuse('退货数量超过剩余可退数量')
  const open = Math.max(
    0,
    roundFloat(line.dispatchProductCount - Math.max(invoicedCount(line.id), noticedCount(line.id))),
  )
  const rest = Math.max(0, roundFloat(count - open))
  dispatchProducts.save({ id: line.id, dispatchProductCount: roundFloat(line.dispatchProductCount - (count - rest)) })
  if (rest) dispatchProducts.add({ ...line, id: undefined, dispatchProductCount: -rest, returnOf: line.id })
  if (line.warebatchid) moveStock(warebatches.get(line.warebatchid)!, count, { type: '退货入库', user_id: user.id })
}

// ---- Receipts

const mayClaim = ({ user }: Pick<Call, 'user'>, owner: number) =>
  may(user, 'account') || (may(user, 'sell') && staffOf(user).has(owner))

/** An order or shipment as a claim sees it. */
function claimed({ type, targetid }: ClaimTarget) {
  if (Number(type) === claimTypes.shipment) {
    const waybill = waybills.get(targetid) ?? refuse('出运单不存在或已被删除')
    const { waybillCode: code, currencyEname, exchangeRate: rate, offerUserid: owner, companyid } = waybill
    const rest = waybillFigures(waybill).totalPrice - receiptsOfShipment(waybill).paid
    return { code, currencyEname, rate, owner, companyid, rest }
  }
  const offer = offers.get(targetid) ?? refuse('订单不存在或已被删除')
  const { offer_number: code, currencyEname, exchange_rate: rate, user_id: owner, company_id: companyid } = offer
  const rest = offerFigures(offer).total_money - receiptsOfOrder(offer).paid
  return { code, currencyEname, rate, owner, companyid, rest }
}

/** Neither book takes more of a receipt than came, whatever orders or shipments claim more or less of it now. */
function checkClaimed(receipt: StoredReceipt, orders: number, shipments: number) {
  const { offerReceiveMoney, waybillReceiveMoney } = receiptFigures(receipt)
  // Money that was paid back is below 0.
  const exceeds = (claimed: number) => roundFloat(claimed * Math.sign(receipt.money)) > Math.abs(receipt.money)
  if (exceeds(offerReceiveMoney + orders)) refuse('订单认领金额超过收款金额')
  if (exceeds(waybillReceiveMoney + shipments)) refuse('出运认领金额超过收款金额')
}

/**
 * Gives parts of a receipt to orders and shipments, which are two books: each takes up to the whole receipt. False: one of
 * them would get more than its total, and nobody has confirmed that.
 */
export function claim(
  receiptId: unknown,
  targets: ClaimTarget[],
  asker: Pick<Call, 'user' | 'language'>,
  confirmed: boolean,
  byNumber = false,
): boolean {
  const receipt = collects.get(receiptId) ?? refuse('收款不存在或已被删除')
  const wanted = targets.map((target) => {
    const id = Number(target.targetid)
    const book =
      Number(target.type) === claimTypes.shipment ? { offer_id: 0, waybillid: id } : { offer_id: id, waybillid: 0 }
    return { ...target, money: Number(target.money), about: claimed(target), book }
  })
  for (const { money, about, book } of wanted) {
    if (!money || !isFinite(money)) refuse('请输入金额')
    if (money > 0 && receipt.money < 0) refuse('这是退款，请输入负数金额')
    if (!mayClaim(asker, about.owner)) refuse('{}不是您的单据，不能认领', about.code)
    checkBooksOpen(book)
  }
  const parts = (type: ClaimType) => sumOf(wanted, (target) => (Number(target.type) === type ? target.money : 0))
  checkClaimed(receipt, parts(claimTypes.order), parts(claimTypes.shipment))
  const own: [string, number] = [receipt.currencyEname, receipt.exchangeRate]
  const over = wanted.some(
    ({ money, about }) => cents(converted(money, own, [about.currencyEname, about.rate]) - about.rest) > 0,
  )
  if (over && !confirmed) return false
  for (const { money, serviceMoney, remark, about, book } of wanted) {
    claims.add({
      collectid: receipt.id,
      ...book,
      money,
      serviceMoney: Number(serviceMoney) || 0,
      remark: String(remark ?? ''),
      user_id: asker.user.id,
      createTime: unixNow(),
      newPayer: rememberPayer(about.companyid, receipt.payName),
      byNumber,
      forBoth: !canClaim(book.offer_id ? 'w' : 'o'),
    })
    // Colleagues may wait for the rest.
    const told = [inCareOf(about.owner), asker.user.id]
    if (!othersWait(receipt, about.companyid))
      dismissMessages(
        'moneyWaits',
        about.companyid,
        (one) => told.includes(one.userId) && one.text === waitingText(receipt),
      )
    if (book.offer_id) notifySeller(book.offer_id, money > 0 ? '{}{}收到一笔款项' : '{}{}有一笔退款', 'paid', asker)
  }
  dismissReceiptMessages(receipt)
  const { id: sourceid, user_id, payName: keyword } = receipt
  if (user_id !== asker.user.id)
    notify('moneyClaimed', user_id, { text: '{}的款项已被领取', values: [keyword], keyword, sourceid })
  return true
}

/** The comma in "Acme Co., Ltd" parts no names. */
const separator = /[,，](?!\s*(?:co|corp|inc|ltd|limited|llc|plc|gmbh|s\.?a|lda)\.?\s*(?:[,，]|$))/
const payersOf = ({ payName = '' }: Pick<StoredCompany, 'payName'>) =>
  payName.toLowerCase().split(separator).map((one) => one.trim()).filter(Boolean) // prettier-ignore

/** The single order and the single shipment whose number a receipt carries: customers and part shipments share some. */
export function documentsByNumber({ collectCode2 }: Pick<StoredReceipt, 'collectCode2'>) {
  const number = collectCode2.trim()
  if (!number) return {}
  const orders = new Set([...offers.by('offer_number', number), ...offers.by('offerCode2', number)].filter(isOrder))
  const shipments = new Set([...waybills.by('waybillCode', number), ...waybills.by('waybillCode2', number)])
  return {
    order: orders.size === 1 ? [...orders][0] : undefined,
    waybill: shipments.size === 1 ? [...shipments][0] : undefined,
  }
}

/** Until the first claim, only the customer's own name and the number of a document tell whose money it is. */
function paysFor(company: StoredCompany, receipt: StoredReceipt) {
  const { order, waybill } = documentsByNumber(receipt)
  if ([order?.company_id, waybill?.companyid].includes(company.id)) return true
  const payer = receipt.payName.trim().toLowerCase()
  const names = [company.name.trim().toLowerCase(), ...payersOf(company)].filter(Boolean)
  return !!payer && names.some((one) => one.includes(payer) || payer.includes(one))
}

const waitingText = ({ money }: StoredReceipt) =>
  money < 0 ? '客户{}有退款等待领取（财务 → 领款）' : '客户{}有新的收款等待领取（财务 → 领款）'
/** The customer has paid more, of which nobody has claimed anything yet. */
function othersWait(receipt: StoredReceipt, companyId: number) {
  const company = companies.get(companyId)
  const isAlike = (one: StoredReceipt) =>
    waitingText(one) === waitingText(receipt) && !!company && paysFor(company, one)
  return collects.rows.some((one) => !claims.by('collectid', one.id).length && isAlike(one))
}

/**
 * Money that waits to be claimed: whoever has a customer with such a payer, or orders that it may be for, hears of it.
 */
export function notifyOfReceipt(receipt: StoredReceipt, { user }: Pick<Call, 'user'>) {
  const isRefund = receipt.money < 0
  for (const { id, name, user_id } of companies.filter((company) => paysFor(company, receipt))) {
    // His orders may have stayed with somebody else when he changed hands.
    const sellers = offers.by('company_id', id).flatMap((offer) => {
      if (!isOrder(offer) || !isInForce(offer)) return []
      const { receiving_state, receiveMoney } = offerFigures(offer)
      return (isRefund ? receiveMoney > 0 : receiving_state < progressStates.all) ? offer.user_id : []
    })
    for (const seller of new Set((sellers.length ? sellers : [user_id]).map(inCareOf)))
      if (seller && seller !== user.id)
        notify('moneyWaits', seller, { text: waitingText(receipt), values: [name], keyword: '', sourceid: id })
  }
}

/** When somebody leaves, his leader is told of the money that still waits to be claimed. */
export function reassignReceiptMessages(userId: number) {
  if (isActiveUser(userId)) return
  const waiting = ({ isSeen, sourceType }: CenterMessage) => !isSeen && sourceType === messageCodes.moneyWaits
  for (const message of messages.by('userId', userId).filter(waiting)) {
    messages.save({ id: message.id, isSeen: 1 })
    notify('moneyWaits', inCareOf(userId), message)
  }
}

/**
 * Once a receipt is claimed or gone, nobody is asked for it, unless his customers have paid others that still wait. Whose
 * money it is, is known as soon as one of the books has claimed it.
 */
export function dismissReceiptMessages(receipt: StoredReceipt) {
  const text = waitingText(receipt)
  const waiting = collects.filter((one) => {
    const { offerReceiveState, waybillReceiveState } = receiptFigures(one)
    return waitingText(one) === text && Math.max(offerReceiveState, waybillReceiveState) < progressStates.all
  })
  for (const company of companies.filter((one) => paysFor(one, receipt)))
    if (!waiting.some((other) => paysFor(company, other)))
      dismissMessages('moneyWaits', company.id, (one) => one.text === text)
}

/** The next receipt of this payer then finds the customer's orders. True: he wasn't known before. */
function rememberPayer(companyId: number, payer: string): boolean {
  const company = companies.get(companyId)
  const known = company?.payName ?? ''
  if (!company || !payer || known.includes(payer)) return false
  companies.save({ id: company.id, payName: [known, payer].filter(Boolean).join(',') })
  return true
}

const payingFor = ({ offer_id, waybillid }: StoredClaim) =>
  orderOf({ offer_id })?.company_id ?? waybills.get(waybillid)?.companyid

/**
 * After a claim for the wrong customer, the next receipt of this payer is none of his business; another claim still
 * tells that it is.
 */
function forgetPayer(claim: StoredClaim, known = (one: StoredClaim) => one !== claim) {
  const company = companies.get(payingFor(claim))
  const { payName } = collects.get(claim.collectid)!
  if (!company || !payName) return
  const other = claims.find(
    (one) => known(one) && collects.get(one.collectid)!.payName === payName && payingFor(one) === company.id,
  )
  if (other) claims.save({ id: other.id, newPayer: true })
  else companies.save({ id: company.id, payName: company.payName?.replace(payName, '').replace(/,(?=,|$)|^,/, '') })
}

/** Somebody else has paid than was written first: his customers are known by the right name. */
export function renamePayer({ id: collectid }: StoredReceipt, payName: string) {
  const own = claims.by('collectid', collectid).slice()
  for (const claim of own) if (claim.newPayer) forgetPayer(claim, (one) => one.collectid !== collectid)
  for (const { id, ...claim } of own)
    claims.save({ id, newPayer: rememberPayer(payingFor({ id, ...claim }) ?? 0, payName) })
}

/** A claim that the user may undo or move: his own, or any as finance. */
export function editableClaim(id: unknown, { user }: Pick<Call, 'user'>): StoredClaim {
  const claim = claims.get(id) ?? refuse('认领记录不存在')
  if (claim.user_id !== user.id && !may(user, 'account')) refuse('只能修改自己的认领记录')
  return claim
}
export function undoClaim(id: unknown, asker: Pick<Call, 'user'>) {
  const claim = editableClaim(id, asker)
  checkBooksOpen(claim)
  // Without one below 0, what others have claimed may be too much.
  const isSettled = claim.waybillid || cancelledOrders.get(claim.offer_id)
  checkClaimed(collects.get(claim.collectid)!, claim.offer_id && -claim.money, isSettled ? -claim.money : 0)
  claims.remove(claim.id)
  if (claim.newPayer) forgetPayer(claim)
  notifyOfReceipt(collects.get(claim.collectid)!, asker)
  if (offers.get(claim.offer_id)) notifySeller(claim.offer_id, '{}{}的一笔收款已取消认领', 'paid', asker)
}

/**
 * What a cancelled order has received and paid back is settled: in the shipments' book, too, which will never see it.
 */
export function archiveCancelledOrder(order: StoredOffer) {
  const own = groupsOf(claims.by('offer_id', order.id), ({ collectid }) => collectid)
  for (const [id, parts] of own)
    checkClaimed(
      collects.get(id)!,
      0,
      sumOf(parts, ({ money }) => money),
    )
  if (own.size) cancelledOrders.add(order)
}

// ---- Orders

/** What an order line's goods sell for, per unit of a shipment line. */
export const priceIn = (ordered: StoredOfferLine, { beishu }: Pick<StoredWaybillLine, 'beishu'>) =>
  roundFloat((ordered.price / ordered.beishu) * beishu)

/**
 * Takes from shipments, the newest first, what of an order's costs or discount the order no longer has; tells whose they
 * are. A new discount waits for the next shipment, as long as there are goods for one.
 */
function followCosts({ id: offer_id }: StoredOffer) {
  const { saleTotalCost, useTotalCost, waybillState } = offerFigures(offers.get(offer_id)!)
  let spare = roundFloat(useTotalCost - saleTotalCost)
  const takesAll = saleTotalCost < 0 && spare > 0 && waybillState === progressStates.all
  const fees = waybillFees.by('offer_id', offer_id).slice()
  const shipments = new Set([...waybillProducts.by('offer_id', offer_id), ...fees].map(({ waybillid }) => waybillid))
  return [...shipments]
    .sort((one, other) => other - one)
    .flatMap((waybillid) => {
      const { accountDate, freight, mers, user_id } = waybills.get(waybillid)!
      const { id, fright = 0 } = fees.find((fee) => fee.waybillid === waybillid) ?? {}
      const less = accountDate ? 0 : takesAll ? spare : covered(spare, fright)
      if (!less) return []
      spare = roundFloat(spare - less)
      waybillFees.save({ id, waybillid, offer_id, fright: roundFloat(fright - less) })
      waybills.save({ id: waybillid, freight: roundFloat(freight - less) })
      return [user_id, ...idList(mers)]
    })
}

/** Shipments take the prices and costs of their approved orders, unless their books are closed. */
export function updateShipmentsOf(order: StoredOffer, asker: Pick<Call, 'user'>) {
  const followers = offerProducts.by('offer_id', order.id).flatMap((ordered) =>
    waybillProducts.by('offerProductid', ordered.id).flatMap((line) => {
      const { accountDate, mers, user_id } = waybills.get(line.waybillid)!
      const price = priceIn(ordered, line)
      if (accountDate || price === line.price) return []
      waybillProducts.save({ id: line.id, price })
      return [user_id, ...idList(mers)]
    }),
  )
  notifyAboutOffer(
    order.id,
    [...followers, ...followCosts(order)],
    '{}{}的单价或费用有修改，出运单已更新',
    'orderChanged',
    asker,
  )
}

/** Who has bought for lines of an order. */
export const buyersOf = (lines: readonly Pick<StoredOfferLine, 'id'>[]) =>
  lines
    .flatMap(({ id }) => purchaseProducts.by('offerProductid', id))
    .map(({ purchaseid }) => inCareOf(purchases.get(purchaseid)!.user_id))

/** Who ships them, until they are on their way. */
export const shippersOf = (lines: readonly Pick<StoredOfferLine, 'id'>[]) =>
  lines
    .flatMap(({ id }) => waybillProducts.by('offerProductid', id))
    .flatMap(({ waybillid }) => {
      const { mers, user_id, sjzyDate } = waybills.get(waybillid)!
      return sjzyDate ? [] : [user_id, ...followersOf(mers)]
    })

/** Before a product's parts change: orders for which some have been bought keep those that they were bought by. */
export function keepPartsLists(product_id: number) {
  const bill = bomLines.by('product_id', product_id).slice()
  for (const { id, bill: kept } of offerProducts.by('product_id', product_id).slice())
    if (!kept && purchaseProducts.by('offerProductid', id).some(({ is_bom }) => is_bom))
      offerProducts.save({ id, bill })
}

/** An order runs from now on. */
export function startOrder(order: StoredOffer, asker: Pick<Call, 'user'>) {
  updateShipmentsOf(order, asker)
  notifyBuyers(asker)
}

// ---- Shipments

const isApprovedOrder = (offer: StoredOffer) => isOrder(offer) && isApproved(offer)

/**
 * Whoever takes an order over, as its salesperson or merchandiser, follows its shipments, unless they also carry a
 * colleague's.
 */
export function handShipmentsOver(former: StoredOffer) {
  const { id, user_id, mers } = offers.get(former.id)!
  for (const waybillid of new Set(waybillProducts.by('offer_id', id).map((line) => line.waybillid))) {
    const waybill = waybills.get(waybillid)!
    const orders = waybillProducts.by('waybillid', waybillid).map((line) => offers.get(line.offer_id)!)
    const isFormer = waybill.offerUserid === former.user_id && user_id !== former.user_id
    if (isFormer && orders.every((order) => order.user_id === user_id))
      waybills.save({ id: waybillid, offerUserid: user_id, ...withFormerSeller(waybill) })
    if (waybill.mers === former.mers && orders.every((order) => order.mers === mers))
      waybills.save({ id: waybillid, mers })
  }
}

/** Shipments name their orders. */
export function renumberOnShipments({ id, offer_number: former }: StoredOffer) {
  const code = offers.get(id)!.offer_number
  for (const waybillid of new Set(waybillProducts.by('offer_id', id).map((line) => line.waybillid))) {
    const codes = waybills.get(waybillid)!.offerCodes.split(',')
    waybills.save({ id: waybillid, offerCodes: codes.map((one) => (one === former ? code : one)).join(',') })
  }
}

/** What has changed in the orders of a shipment while its books were closed. */
export function updateShipment(waybillid: number, asker: Pick<Call, 'user'>) {
  for (const id of new Set(waybillProducts.by('waybillid', waybillid).map(({ offer_id }) => offer_id)))
    if (isApprovedOrder(offers.get(id)!)) updateShipmentsOf(offers.get(id)!, asker)
}

/** Only goods of approved orders whose books are open are put on shipments. */
export function checkShippable(order: StoredOffer) {
  if (!isApprovedOrder(order)) refuse('审核通过的订单才能生成出运单')
  checkBooksOpen({ offer_id: order.id })
}

/** Orders that aren't on credit are paid for first, where the organisation asks for it and orders claim receipts. */
export function checkPaid(orders: StoredOffer[]) {
  if (!canClaim('o') || !Number(orgset().checkPayment)) return
  const unpaid = orders.find((order) => !order.payday && !offerFigures(order).receiveMoney)
  if (unpaid) refuse('订单{}还没有收款，不能安排出运', unpaid.offer_number)
}

// ---- Costs

/** The merchandiser's word on an offer's costs: his lines, or without them what the salesperson has entered. */
export function confirmCosts(offer_id: number, sent: Partial<OfferCost>[] | undefined, user: Pick<User, 'id'>) {
  const own = offerCosts.by('offer_id', offer_id).slice()
  const confirmed = { offer_id, merid: user.id, confirmTime: now() }
  for (const line of sent ?? own.map((cost) => ({ ...cost, mermoney: cost.salemoney }))) {
    const { id } = own.find((cost) => cost.id === Number(line.id)) ?? {}
    const { cname, ename, mermoney, merremark } = parseForm({ cname: '', ename: '', mermoney: 0, merremark: '' }, line)
    offerCosts.save({
      ...(!id && { salemoney: 0, saleremark: '' }),
      id,
      cname,
      ename,
      mermoney,
      merremark,
      ...confirmed,
    })
  }
  if (offers.get(offer_id)!.approve_state === offerStates.costsWait)
    offers.save({ id: offer_id, approve_state: offerStates.costsConfirmed })
}

/**
 * All costs of an order or shipment have been registered, or not yet; it may have been deleted since they were refused.
 */
export function markCostsComplete(kind: '订单' | '出运单', id: number, finished: boolean) {
  const documents = kind === '订单' ? offers : waybills
  if (documents.get(id)) documents.save({ id, costFinish: finished ? 1 : 0 })
}

export const addOfferNote = (offer_id: number, content: string, file: UploadResult | null, allow2p: 0 | 1 = 0) =>
  offerNotes.add({ offer_id, content, file, allow2p, gmt_create: now() })
