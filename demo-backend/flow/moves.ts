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
import { covered, leftOf } from '../../src/foundation/util/decimals'
import { messageCodes } from '../../src/foundation/util/messageKinds'
import type { StockBatch, StockMove } from '../../src/products/products.types'
import type { OfferCost } from '../../src/sales/sales.types'
import { refuse, type Call } from '../actions'
import { companies, type StoredCompany } from '../customers/records'
import { groupsOf } from '../lists'
import { dismissMessages, messages, notify, type CenterMessage } from '../messages'
import { followersOf, isActiveUser, may, responsibleFor, staffOf } from '../people'
import { idList } from '../records'
import { orgset, type User } from '../seed/organisation'
import { now, today } from '../time'
import { addDays, cents, convertMoney, roundFloat, sumOf } from './amounts'
import { notifyAboutOffer, notifyBuyers, notifySeller } from './approvals'
import { checkBooksOpen, isInForce } from './books'
import { canClaim, receiptFigures } from './cash'
import { receiptsOf } from './receipts'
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

/** Functions by which one area changes the records of another. */

const unixNow = () => dayjs().unix()

// ---- Stock

type Goods = Pick<StockBatch, 'productid' | 'batch' | 'price' | 'vatrate'> & Partial<StockBatch>

/** The batch with this number, or a new one. Refuses if the batch has another price or VAT rate. */
function batchFor(goods: Goods): StoredBatch {
  const existing = warebatches.by('productid', goods.productid).find(({ batch }) => batch === goods.batch)
  if (!existing) return warebatches.add({ batchdesc: '', rebatePrice: goods.price, ...goods, id: undefined })
  if (existing.price !== goods.price || existing.vatrate !== goods.vatrate) {
    refuse('{}：批次号{}已用于其他价格或增值税率，请换一个批次号', products.get(goods.productid)!.cname, goods.batch)
  }
  return existing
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

/** The two types of stock moves of an assembly: kits in, parts out. Both have the assembly's number as `purchaseCode`. */
export const [assemblyIn, assemblyOut] = ['组装入库', '组装出库']

/** The price of a kit, from the prices of its parts. */
function kitPrice({ purchaseCode, num }: Pick<StoredMove, 'purchaseCode' | 'num'>) {
  const parts = stockMoves.by('purchaseCode', purchaseCode).filter(({ type }) => type === assemblyOut)
  return roundFloat(sumOf(parts, (part) => -part.num * warebatches.get(part.warebatchid)!.price) / num)
}

/** The kits assembled from a batch whose price follows that of their parts, because no user has given them another one. */
const kitsFrom = (id: number) =>
  stockMoves
    .by('warebatchid', id)
    .filter(({ type }) => type === assemblyOut)
    .flatMap(({ purchaseCode }) => {
      const kit = stockMoves.by('purchaseCode', purchaseCode).find(({ type }) => type === assemblyIn)!
      return Math.abs(warebatches.get(kit.warebatchid)!.price - kitPrice(kit)) < 0.0001 ? kit : []
    })

/** Changes the price of a batch, and of the kits assembled from it. */
export function priceBatch(id: number, prices: Partial<Pick<StoredBatch, 'price' | 'rebatePrice' | 'vatrate'>>) {
  const kits = kitsFrom(id)
  const batch = warebatches.save({ id, ...prices })
  for (const kit of kits) priceBatch(kit.warebatchid, { price: kitPrice(kit), rebatePrice: kitPrice(kit) })
  return batch
}

/** Refuses another price for a batch if goods of it, or kits assembled from it, were sold in closed books. */
export function checkBatchPrice(id: number) {
  for (const { waybillProductid } of dispatchProducts.by('warebatchid', id))
    checkBooksOpen(waybillProducts.get(waybillProductid)!)
  for (const kit of kitsFrom(id)) checkBatchPrice(kit.warebatchid)
}

/** How much of a dispatched line the customer still has. */
export const returnable = ({ id, dispatchProductCount }: StoredDispatchLine) =>
  roundFloat(dispatchProductCount + sumOf(dispatchProducts.by('returnOf', id), (back) => back.dispatchProductCount))

/**
 * Takes returned goods off a dispatched line, as far as no invoice or notice names them. The rest becomes a line with a
 * negative amount, for a negative invoice: if 8 of 10 are invoiced and 3 come back, the lines are 8 and -1.
 */
export function takeBack(line: StoredDispatchLine, count: number, user: Pick<User, 'id'>) {
  if (!(count > 0) || count > returnable(line)) refuse('退货数量超过剩余可退数量')
  const open = Math.max(
    0,
    roundFloat(line.dispatchProductCount - Math.max(invoicedCount(line.id), noticedCount(line.id))),
  )
  const invoicedRest = Math.max(0, roundFloat(count - open))
  dispatchProducts.save({
    id: line.id,
    dispatchProductCount: roundFloat(line.dispatchProductCount - (count - invoicedRest)),
  })
  if (invoicedRest)
    dispatchProducts.add({ ...line, id: undefined, dispatchProductCount: -invoicedRest, returnOf: line.id })
  if (line.warebatchid) moveStock(warebatches.get(line.warebatchid)!, count, { type: '退货入库', user_id: user.id })
}

// ---- Receipts

const mayClaim = ({ user }: Pick<Call, 'user'>, owner: number) =>
  may(user, 'account') || (may(user, 'sell') && staffOf(user).has(owner))

/** The fields of an order or shipment that a claim needs. `unpaid` is the amount that the customer still owes. */
function claimedDocument({ type, targetid }: ClaimTarget) {
  if (Number(type) === claimTypes.shipment) {
    const waybill = waybills.get(targetid) ?? refuse('出运单不存在或已被删除')
    const { waybillCode: code, currencyEname, exchangeRate: rate, offerUserid: owner, companyid } = waybill
    const unpaid = waybillFigures(waybill).totalPrice - receiptsOf(waybill).paid
    return { code, currencyEname, rate, owner, companyid, unpaid }
  }
  const offer = offers.get(targetid) ?? refuse('订单不存在或已被删除')
  const { offer_number: code, currencyEname, exchange_rate: rate, user_id: owner, company_id: companyid } = offer
  const unpaid = offerFigures(offer).total_money - receiptsOf(offer).paid
  return { code, currencyEname, rate, owner, companyid, unpaid }
}

/**
 * Refuses if orders or shipments would claim more than a receipt has. `orders` and `shipments` are the changes of the
 * claimed amounts.
 */
function checkClaimed(receipt: StoredReceipt, orders: number, shipments: number) {
  const { offerReceiveMoney, waybillReceiveMoney } = receiptFigures(receipt)
  // Refunds have negative amounts.
  const exceeds = (claimed: number) => roundFloat(claimed * Math.sign(receipt.money)) > Math.abs(receipt.money)
  if (exceeds(offerReceiveMoney + orders)) refuse('订单认领金额超过收款金额')
  if (exceeds(waybillReceiveMoney + shipments)) refuse('出运认领金额超过收款金额')
}

/**
 * Claims parts of a receipt for orders and shipments. Orders together can claim the whole receipt, and so can
 * shipments. Returns false if a document would receive more than its total and the user hasn't confirmed this.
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
    const ids =
      Number(target.type) === claimTypes.shipment ? { offer_id: 0, waybillid: id } : { offer_id: id, waybillid: 0 }
    return { ...target, money: Number(target.money), document: claimedDocument(target), ids }
  })
  for (const { money, document, ids } of wanted) {
    if (!money || !isFinite(money)) refuse('请输入金额')
    if (money > 0 && receipt.money < 0) refuse('这是退款，请输入负数金额')
    if (!mayClaim(asker, document.owner)) refuse('{}不是您的单据，不能认领', document.code)
    checkBooksOpen(ids)
  }
  const parts = (type: ClaimType) => sumOf(wanted, (target) => (Number(target.type) === type ? target.money : 0))
  checkClaimed(receipt, parts(claimTypes.order), parts(claimTypes.shipment))
  const receiptCurrency: [string, number] = [receipt.currencyEname, receipt.exchangeRate]
  const exceedsTotal = wanted.some(
    ({ money, document }) =>
      cents(convertMoney(money, receiptCurrency, [document.currencyEname, document.rate]) - document.unpaid) > 0,
  )
  if (exceedsTotal && !confirmed) return false
  for (const { money, serviceMoney, remark, document, ids } of wanted) {
    claims.add({
      collectid: receipt.id,
      ...ids,
      money,
      serviceMoney: Number(serviceMoney) || 0,
      remark: String(remark ?? ''),
      user_id: asker.user.id,
      createTime: unixNow(),
      newPayer: rememberPayer(document.companyid, receipt.payName),
      byNumber,
      forBoth: !canClaim(ids.offer_id ? 'w' : 'o'),
    })
    // Dismiss the messages of these two only: colleagues may still want to claim the rest.
    const receivers = [responsibleFor(document.owner), asker.user.id]
    if (!hasUnclaimed(receipt, document.companyid))
      dismissMessages(
        'moneyWaits',
        document.companyid,
        (message) => receivers.includes(message.userId) && message.text === waitingText(receipt),
      )
    if (ids.offer_id) notifySeller(ids.offer_id, money > 0 ? '{}{}收到一笔款项' : '{}{}有一笔退款', 'paid', asker)
  }
  dismissReceiptMessages(receipt)
  const { id: sourceid, user_id, payName: keyword } = receipt
  if (user_id !== asker.user.id)
    notify('moneyClaimed', user_id, { text: '{}的款项已被领取', values: [keyword], keyword, sourceid })
  return true
}

/** The comma between two payers, but not the one in "Acme Co., Ltd". */
const separator = /[,，](?!\s*(?:co|corp|inc|ltd|limited|llc|plc|gmbh|s\.?a|lda)\.?\s*(?:[,，]|$))/
const payersOf = ({ payName = '' }: Pick<StoredCompany, 'payName'>) =>
  payName.toLowerCase().split(separator).map((name) => name.trim()).filter(Boolean) // prettier-ignore

/** The order and the shipment whose number a receipt names. None if several have it, such as part shipments. */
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

/** Whether a receipt may be from this customer: it names a document of his, his name, or a payer of earlier receipts. */
function paysFor(company: StoredCompany, receipt: StoredReceipt) {
  const { order, waybill } = documentsByNumber(receipt)
  if ([order?.company_id, waybill?.companyid].includes(company.id)) return true
  const payer = receipt.payName.trim().toLowerCase()
  const names = [company.name.trim().toLowerCase(), ...payersOf(company)].filter(Boolean)
  return !!payer && names.some((name) => name.includes(payer) || payer.includes(name))
}

const waitingText = ({ money }: StoredReceipt) =>
  money < 0 ? '客户{}有退款等待领取（财务 → 领款）' : '客户{}有新的收款等待领取（财务 → 领款）'
/** Whether the customer has another receipt like this, of which nothing is claimed yet. */
function hasUnclaimed(receipt: StoredReceipt, companyId: number) {
  const company = companies.get(companyId)
  const isAlike = (other: StoredReceipt) =>
    waitingText(other) === waitingText(receipt) && !!company && paysFor(company, other)
  return collects.rows.some((other) => !claims.by('collectid', other.id).length && isAlike(other))
}

/** Tells salespeople that a receipt waits to be claimed, if it may be from one of their customers. */
export function notifyOfReceipt(receipt: StoredReceipt, { user }: Pick<Call, 'user'>) {
  const isRefund = receipt.money < 0
  for (const { id, name, user_id } of companies.filter((company) => paysFor(company, receipt))) {
    // The customer's orders may have stayed with another salesperson when he was handed over.
    const sellers = offers.by('company_id', id).flatMap((offer) => {
      if (!isOrder(offer) || !isInForce(offer)) return []
      const { receiving_state, receiveMoney } = offerFigures(offer)
      return (isRefund ? receiveMoney > 0 : receiving_state < progressStates.all) ? offer.user_id : []
    })
    for (const seller of new Set((sellers.length ? sellers : [user_id]).map(responsibleFor)))
      if (seller && seller !== user.id)
        notify('moneyWaits', seller, { text: waitingText(receipt), values: [name], keyword: '', sourceid: id })
  }
}

/** When a user leaves, his manager gets his messages about receipts that wait to be claimed. */
export function reassignReceiptMessages(userId: number) {
  if (isActiveUser(userId)) return
  const waiting = ({ isSeen, sourceType }: CenterMessage) => !isSeen && sourceType === messageCodes.moneyWaits
  for (const message of messages.by('userId', userId).filter(waiting)) {
    messages.save({ id: message.id, isSeen: 1 })
    notify('moneyWaits', responsibleFor(userId), message)
  }
}

/**
 * Dismisses the messages about a receipt that was claimed or deleted, unless the customer has another one that waits. A
 * receipt no longer waits when either orders or shipments have claimed all of it: then its customer is known.
 */
export function dismissReceiptMessages(receipt: StoredReceipt) {
  const text = waitingText(receipt)
  const waiting = collects.filter((other) => {
    const { offerReceiveState, waybillReceiveState } = receiptFigures(other)
    return waitingText(other) === text && Math.max(offerReceiveState, waybillReceiveState) < progressStates.all
  })
  for (const company of companies.filter((customer) => paysFor(customer, receipt)))
    if (!waiting.some((other) => paysFor(company, other)))
      dismissMessages('moneyWaits', company.id, (message) => message.text === text)
}

/** Adds a payer to the customer, to recognise his next receipt. Returns false if the customer had this payer before. */
function rememberPayer(companyId: number, payer: string): boolean {
  const company = companies.get(companyId)
  const payers = company?.payName ?? ''
  if (!company || !payer || payers.includes(payer)) return false
  companies.save({ id: company.id, payName: [payers, payer].filter(Boolean).join(',') })
  return true
}

const customerOf = ({ offer_id, waybillid }: StoredClaim) =>
  orderOf({ offer_id })?.company_id ?? waybills.get(waybillid)?.companyid

/**
 * Removes a payer from a customer, because the claim was for the wrong one. If the customer has another claim on money
 * of this payer, he keeps the payer.
 */
function forgetPayer(claim: StoredClaim, counts = (other: StoredClaim) => other !== claim) {
  const company = companies.get(customerOf(claim))
  const { payName } = collects.get(claim.collectid)!
  if (!company || !payName) return
  const other = claims.find(
    (other) => counts(other) && collects.get(other.collectid)!.payName === payName && customerOf(other) === company.id,
  )
  if (other) claims.save({ id: other.id, newPayer: true })
  else companies.save({ id: company.id, payName: company.payName?.replace(payName, '').replace(/,(?=,|$)|^,/, '') })
}

/** When the payer of a receipt is corrected, the customers who have claimed it get the right one. */
export function renamePayer({ id: collectid }: StoredReceipt, payName: string) {
  const ownClaims = claims.by('collectid', collectid).slice()
  for (const claim of ownClaims) if (claim.newPayer) forgetPayer(claim, (other) => other.collectid !== collectid)
  for (const { id, ...claim } of ownClaims)
    claims.save({ id, newPayer: rememberPayer(customerOf({ id, ...claim }) ?? 0, payName) })
}

/**
 * A claim that the user may change: his own, any if he works in finance, and those that the service has made for his
 * documents by a receipt's number. The money may be for other documents, too.
 */
export function editableClaim(id: unknown, asker: Pick<Call, 'user'>): StoredClaim {
  const claim = claims.get(id) ?? refuse('认领记录不存在')
  const seller = waybills.get(claim.waybillid)?.offerUserid ?? orderOf(claim)?.user_id
  const isOwn = claim.user_id === asker.user.id || (claim.byNumber && !!seller && mayClaim(asker, seller))
  if (!isOwn && !may(asker.user, 'account')) refuse('只能修改自己的认领记录')
  return claim
}
export function undoClaim(id: unknown, asker: Pick<Call, 'user'>) {
  const claim = editableClaim(id, asker)
  checkBooksOpen(claim)
  // Without a negative claim, the other claims may be more than the receipt.
  const countsForShipments = claim.waybillid || cancelledOrders.get(claim.offer_id)
  checkClaimed(collects.get(claim.collectid)!, claim.offer_id && -claim.money, countsForShipments ? -claim.money : 0)
  claims.remove(claim.id)
  if (claim.newPayer) forgetPayer(claim)
  notifyOfReceipt(collects.get(claim.collectid)!, asker)
  if (offers.get(claim.offer_id)) notifySeller(claim.offer_id, '{}{}的一笔收款已取消认领', 'paid', asker)
}

/**
 * Keeps a cancelled order if it has claims: the receipt and its refund still refer to it. Its claims now count for
 * shipments, too, as the order will have none.
 */
export function archiveCancelledOrder(order: StoredOffer) {
  const claimsByReceipt = groupsOf(claims.by('offer_id', order.id), ({ collectid }) => collectid)
  for (const [id, parts] of claimsByReceipt)
    checkClaimed(
      collects.get(id)!,
      0,
      sumOf(parts, ({ money }) => money),
    )
  if (claimsByReceipt.size) cancelledOrders.add(order)
}

// ---- Orders

/** The sales price of an order line's goods, per unit of a shipment line. */
export const priceIn = (ordered: StoredOfferLine, { beishu }: Pick<StoredWaybillLine, 'beishu'>) =>
  roundFloat((ordered.price / ordered.beishu) * beishu)

/**
 * Takes costs or discounts that an order no longer has off its shipments, the newest first. Returns the people of the
 * changed shipments. A new discount waits for the next shipment, as long as there are goods for one.
 */
function correctShipmentCosts({ id: offer_id }: StoredOffer) {
  const { saleTotalCost, useTotalCost, waybillState } = offerFigures(offers.get(offer_id)!)
  let spare = roundFloat(useTotalCost - saleTotalCost)
  const withheld = Math.min(offers.get(offer_id)!.withheldDiscount ?? 0, Math.max(0, spare))
  offers.save({ id: offer_id, withheldDiscount: withheld })
  const takesAll = saleTotalCost < 0 && spare > withheld && waybillState === progressStates.all
  if (takesAll) spare = roundFloat(spare - withheld)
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

/**
 * Call this after a merchandiser has set a shipment's costs. If all goods of an order are on shipments, the rest of its
 * discount is noted as withheld: no other shipment will give it.
 */
export function withholdDiscounts(orders: readonly StoredOffer[]) {
  for (const { id } of orders) {
    const { saleTotalCost, useTotalCost, waybillState } = offerFigures(offers.get(id)!)
    const isLast = saleTotalCost < 0 && waybillState === progressStates.all
    offers.save({ id, withheldDiscount: isLast ? -leftOf(saleTotalCost, useTotalCost) : 0 })
  }
}

/** Gives an approved order's prices and costs to its shipments, unless their books are closed. */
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
    [...followers, ...correctShipmentCosts(order)],
    '{}{}的单价或费用有修改，出运单已更新',
    'orderChanged',
    asker,
  )
}

/** The people who have bought goods for these order lines. */
export const buyersOf = (lines: readonly Pick<StoredOfferLine, 'id'>[]) =>
  lines
    .flatMap(({ id }) => purchaseProducts.by('offerProductid', id))
    .map(({ purchaseid }) => responsibleFor(purchases.get(purchaseid)!.user_id))

/** The people who ship goods of these order lines. Shipments that are on their way don't count. */
export const shippersOf = (lines: readonly Pick<StoredOfferLine, 'id'>[]) =>
  lines
    .flatMap(({ id }) => waybillProducts.by('offerProductid', id))
    .flatMap(({ waybillid }) => {
      const { mers, user_id, sjzyDate } = waybills.get(waybillid)!
      return sjzyDate ? [] : [user_id, ...followersOf(mers)]
    })

/** Call this before a product's parts list changes: orders for which parts have been bought keep the former list. */
export function keepPartsLists(product_id: number) {
  const bill = bomLines.by('product_id', product_id).slice()
  for (const { id, bill: kept } of offerProducts.by('product_id', product_id).slice())
    if (!kept && purchaseProducts.by('offerProductid', id).some(({ is_bom }) => is_bom))
      offerProducts.save({ id, bill })
}

/** Call this when an order comes into force: its shipments are updated, and buyers learn of new goods to buy. */
export function startOrder(order: StoredOffer, asker: Pick<Call, 'user'>) {
  updateShipmentsOf(order, asker)
  notifyBuyers(asker)
}

// ---- Shipments

const isApprovedOrder = (offer: StoredOffer) => isOrder(offer) && isApproved(offer)

/**
 * Gives the shipments of an order to its new salesperson or merchandiser, unless they also carry a colleague's order.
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

/** Replaces the former number of an order on its shipments. */
export function renumberOnShipments({ id, offer_number: formerNumber }: StoredOffer) {
  const code = offers.get(id)!.offer_number
  for (const waybillid of new Set(waybillProducts.by('offer_id', id).map((line) => line.waybillid))) {
    const codes = waybills.get(waybillid)!.offerCodes.split(',')
    waybills.save({
      id: waybillid,
      offerCodes: codes.map((number) => (number === formerNumber ? code : number)).join(','),
    })
  }
}

/** When the books of a shipment are opened again: takes over what has changed in its orders meanwhile. */
export function updateShipment(waybillid: number, asker: Pick<Call, 'user'>) {
  for (const id of new Set(waybillProducts.by('waybillid', waybillid).map(({ offer_id }) => offer_id)))
    if (isApprovedOrder(offers.get(id)!)) updateShipmentsOf(offers.get(id)!, asker)
}

/** Call this when a shipment gives goods back to its orders: the orders' reminders are then given again. */
export function noteLeftBehind(
  before: readonly StoredWaybillLine[],
  after: readonly Partial<StoredWaybillLine>[] = [],
) {
  const pieces = ({ count = 0, beishu = 0 }: Partial<StoredWaybillLine> = {}) => roundFloat(count * beishu)
  const reduced = before.filter((line) => pieces(after.find(({ id }) => id === line.id)) < pieces(line))
  for (const { offer_id } of reduced) offers.save({ id: offer_id, leftBehind: today() })
}

/** The day on which a shipment leaves, and its orders whose customers were promised an earlier one. */
export function delayOf(waybillid: number) {
  const { sjzyDate, deliveryDate } = waybills.get(waybillid)!
  const day = sjzyDate || deliveryDate
  const orderIds = new Set(waybillProducts.by('waybillid', waybillid).map(({ offer_id }) => offer_id))
  const orders = [...orderIds].map((id) => offers.get(id)!)
  return { day, orders: orders.filter(({ gmt_create, delivery }) => addDays(gmt_create, delivery) < day) }
}

const delayText = '出运单{}将于{}装运，晚于订单{}的交货期'

/**
 * Call this after a shipment was created or has changed, with its `delayOf` before the change. Tells the salespeople whose
 * customers now get their goods later than promised, except the user who has made the change. Unread messages are corrected.
 */
export function tellOfDelay(
  waybillid: number,
  { user }: Pick<Call, 'user'>,
  before: ReturnType<typeof delayOf> = { day: '', orders: [] },
) {
  const { waybillCode: keyword } = waybills.get(waybillid)!
  const { day, orders } = delayOf(waybillid)
  const isNews = ({ id }: StoredOffer) => day > before.day || !before.orders.some((order) => order.id === id)
  const late = groupsOf(orders, ({ user_id }) => responsibleFor(user_id))
  dismissMessages('shipmentDue', waybillid, ({ text, userId }) => text === delayText && !late.has(userId))
  for (const [seller, ofSeller] of late) {
    const values = [keyword, day, ofSeller.map(({ offer_number }) => offer_number).join(', ')]
    const unread = messages
      .by('sourceid', waybillid)
      .find(({ text, userId, isSeen }) => text === delayText && userId === seller && !isSeen)
    if (unread) messages.save({ id: unread.id, values })
    else if (seller !== user.id && ofSeller.some(isNews))
      notify('shipmentDue', seller, { text: delayText, values, keyword, sourceid: waybillid })
  }
}

/** Only goods of approved orders whose books are open are put on shipments. */
export function checkShippable(order: StoredOffer) {
  if (!isApprovedOrder(order)) refuse('审核通过的订单才能生成出运单')
  checkBooksOpen({ offer_id: order.id })
}

/**
 * Refuses orders without credit that have no receipt yet, if the organisation asks for one before goods are shipped.
 */
export function checkPaid(orders: StoredOffer[]) {
  if (!canClaim('o') || !Number(orgset().checkPayment)) return
  const unpaid = orders.find((order) => !order.payday && !offerFigures(order).receiveMoney)
  if (unpaid) refuse('订单{}还没有收款，不能安排出运', unpaid.offer_number)
}

// ---- Costs

/**
 * The merchandiser confirms the costs of an offer: those that he sends, else those that the salesperson has entered.
 */
export function confirmCosts(offer_id: number, sent: Partial<OfferCost>[] | undefined, user: Pick<User, 'id'>) {
  const storedCosts = offerCosts.by('offer_id', offer_id).slice()
  const confirmed = { offer_id, merid: user.id, confirmTime: now() }
  for (const line of sent ?? storedCosts.map((cost) => ({ ...cost, mermoney: cost.salemoney }))) {
    const stored = storedCosts.find((cost) => cost.id === Number(line.id))
    const { cname, ename, mermoney, merremark } = parseForm({ cname: '', ename: '', mermoney: 0, merremark: '' }, line)
    offerCosts.save({
      ...(stored ?? { salemoney: 0, saleremark: '' }),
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
 * Notes whether all costs of an order or shipment are registered. The document may have been deleted meanwhile.
 */
export function markCostsComplete(kind: '订单' | '出运单', id: number, finished: boolean) {
  const documents = kind === '订单' ? offers : waybills
  if (documents.get(id)) documents.save({ id, costFinish: finished ? 1 : 0 })
}

export const addOfferNote = (offer_id: number, content: string, file: UploadResult | null, allow2p: 0 | 1 = 0) =>
  offerNotes.add({ offer_id, content, file, allow2p, gmt_create: now() })
