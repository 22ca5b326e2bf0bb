import dayjs from 'dayjs'
import type { UploadResult } from '../../src/foundation/kit'
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import { offerStates } from '../../src/foundation/util/stateCodes'
import type { StockBatch, StockMove } from '../../src/products/products.types'
import type { OfferCost } from '../../src/sales/sales.types'
import { refuse, type Call } from '../actions'
import { followersOf, responsibleFor } from '../people'
import { idList } from '../records'
import { orgset, type User } from '../seed/organisation'
import { now, today } from '../time'
import { piecesOf, roundFloat, sumOf } from './amounts'
import { notifyAboutOffer, notifyBuyers } from './approvals'
import { checkBooksOpen } from './books'
import { boughtParts } from './boughtAndSent'
import { canClaim } from './cash'
import { chargeDueCosts, isApprovedOrder } from './costShares'
import { parseForm } from './forms'
import { usableStock } from './goods'
import {
  assemblyIn,
  assemblyOut,
  bomLines,
  dispatchProducts,
  offerCosts,
  offerNotes,
  offerProducts,
  offers,
  products,
  purchaseProducts,
  purchases,
  stockMoves,
  warebatches,
  waybillProducts,
  waybills,
  withFormerSeller,
  type StoredBatch,
  type StoredDispatchLine,
  type StoredMove,
  type StoredOffer,
  type StoredOfferLine,
  type StoredWaybill,
  type StoredWaybillLine,
} from './records'
import { isLoaded } from './shipments'
import { invoicedCount, noticedCount, offerFigures } from './sums'

/** Functions by which one area changes the records of another. */

const unixNow = () => dayjs().unix()

// ---- Stock

export type Goods = Pick<StockBatch, 'productid' | 'batch' | 'price' | 'vatrate'> & Partial<StockBatch>

/** Finds the batch with the number of these goods. Refuses if it has another price or VAT rate. */
export function findBatch<T extends Goods>({ productid, batch, price, vatrate }: Goods, batches: readonly T[]) {
  const found = batches.find((other) => other.productid === productid && other.batch === batch)
  if (found && (found.price !== price || found.vatrate !== vatrate))
    refuse('{}：批次号{}已用于其他价格或增值税率，请换一个批次号', nameWithCode(products.get(productid)!), batch)
  return found
}

const batchFor = (goods: Goods): StoredBatch =>
  findBatch(goods, warebatches.by('productid', goods.productid)) ??
  warebatches.add({ batchdesc: '', rebatePrice: goods.price, ...goods, id: undefined })

type MoveDetails = Partial<StockMove> & { user_id: number; waybillProductid?: number }

/** Refuses to take more from a batch than may be used. */
export function checkUsable({ id, productid, batch }: StoredBatch, num: number, waybillProductid?: number) {
  if (num > usableStock(id, waybillProductid)) {
    refuse('{}：批次{}的可用库存不足', nameWithCode(products.get(productid)!), batch)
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

// ---- Orders

/** The sales price of an order line's goods, per unit of a shipment line. */
export const priceIn = (ordered: StoredOfferLine, { beishu }: Pick<StoredWaybillLine, 'beishu'>) =>
  roundFloat((ordered.price / ordered.beishu) * beishu)

const tellShippers = ({ id }: StoredOffer, people: number[], asker?: Pick<Call, 'user'>) =>
  notifyAboutOffer(id, people, '{}{}的单价或费用有修改，出运单已更新', 'orderChanged', asker)

/**
 * After a shipment was changed or deleted: its orders' other shipments charge what is due now. The user who has changed it gets
 * a message, too: he hasn't typed these amounts.
 */
export function updateCharges(orders: readonly StoredOffer[]) {
  for (const order of orders.filter(isApprovedOrder)) tellShippers(order, chargeDueCosts(order.id))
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
  tellShippers(order, [...followers, ...chargeDueCosts(order.id)], asker)
}

/** The people who have bought goods for these order lines. */
export const buyersOf = (lines: readonly Pick<StoredOfferLine, 'id'>[]) =>
  lines
    .flatMap(({ id }) => purchaseProducts.by('offerProductid', id))
    .map(({ purchaseid }) => responsibleFor(purchases.get(purchaseid)!.user_id))

/** The people who ship goods of these order lines. Shipments that are on their way don't count. */
export const shippersOf = (
  lines: readonly Pick<StoredOfferLine, 'id'>[],
  isConcerned: (shipment: StoredWaybill, line: StoredWaybillLine) => boolean = () => true,
) =>
  lines
    .flatMap(({ id }) => waybillProducts.by('offerProductid', id))
    .flatMap((line) => {
      const shipment = waybills.get(line.waybillid)!
      const { mers, user_id } = shipment
      return isLoaded(shipment) || !isConcerned(shipment, line) ? [] : [user_id, ...followersOf(mers)]
    })

/** Before the parts list of a product changes: orders for which parts have been bought keep the present one. */
export function keepPartsLists(product_id: number) {
  const bill = bomLines.by('product_id', product_id).slice()
  for (const { id, bill: kept } of offerProducts.by('product_id', product_id).slice())
    if (!kept && boughtParts(id).length) offerProducts.save({ id, bill })
}

/** When an order comes into force: updates its shipments, and tells buyers of new goods to buy. */
export function startOrder(order: StoredOffer, asker: Pick<Call, 'user'>) {
  updateShipmentsOf(order, asker)
  notifyBuyers(asker)
}

// ---- Shipments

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

/** Notes the orders that get goods back from a changed or deleted shipment: reminders ask for another one. */
export function noteLeftBehind(
  before: readonly StoredWaybillLine[],
  after: readonly Partial<StoredWaybillLine>[] = [],
) {
  const pieces = ({ count = 0, beishu = 0 }: Partial<StoredWaybillLine> = {}) => piecesOf({ count, beishu })
  const reduced = before.filter((line) => pieces(after.find(({ id }) => id === line.id)) < pieces(line))
  for (const id of new Set(reduced.map(({ offer_id }) => offer_id))) offers.save({ id, leftBehind: today() })
}

/** Only goods of approved orders whose books are open are put on shipments. */
export function checkShippable(order: StoredOffer) {
  if (!isApprovedOrder(order)) refuse('审核通过的订单才能生成出运单')
  checkBooksOpen({ offer_id: order.id })
}

/**
 * Refuses orders without credit that have no receipt yet, if the organisation asks for one before goods are shipped.
 * Orders free of charge never get one.
 */
export function checkPaid(orders: StoredOffer[]) {
  if (!canClaim('o') || !Number(orgset().checkPayment)) return
  const unpaid = orders.find((order) => {
    const { total_money, receiveMoney } = offerFigures(order)
    return !order.payday && total_money > 0 && !receiveMoney
  })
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
