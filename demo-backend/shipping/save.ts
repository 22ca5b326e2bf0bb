/*
 * Lists order lines that wait for shipment, and adds, changes and deletes shipments. A save reads
 * the head first, then the lines against it, and refuses bad input before the first write. The
 * writes that follow have a fixed order, because lines, stock locks, cost shares, charges and
 * claims refer to each other by id. Changing a shipment compares stored lines with sent ones to
 * tell kept, new and removed lines apart; log entries and delay messages need values taken before
 * the writes. Deleting applies the same cleanup to the whole shipment.
 */
import dayjs from 'dayjs'
import { covered, fromStandardUnits } from '../../src/foundation/util/decimals'
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import { isApproved, isOrder } from '../../src/foundation/util/stateCodes'
import type { FeeEntry, WaitingProduct } from '../../src/shipping/editor/editor.api'
import { actions, data, done, refuse, type Call } from '../actions'
import { editableOffer, editableWaybill, visibleWaybill, worksOnOffer } from '../flow/access'
import { countries } from '../countries'
import { doneOf, piecesOf, sumOf } from '../flow/amounts'
import { checkBooksOpen, valuesOf } from '../flow/books'
import { sentOf, waybillLineFigures } from '../flow/boughtAndSent'
import { chargesOn } from '../flow/cash'
import { logChanges } from '../flow/changes'
import { noteLeftOut, openCosts, shareCosts, takeOverCosts } from '../flow/costShares'
import { announceEarlierReceipts, separateClaims } from '../flow/numberedReceipts'
import { delayOf, tellOfDelay } from '../flow/delays'
import { goodsForm, labelsOf, parseForm } from '../flow/forms'
import { redactFigures } from '../flow/goods'
import { checkPaid, checkShippable, noteLeftBehind, priceIn, updateCharges } from '../flow/moves'
import { holds } from '../lists'
import { customerNames } from '../flow/lists/conditions'
import {
  claims,
  invoiceWaybills,
  offerProducts,
  offers,
  purchaseProducts,
  purchases,
  rebateWaybills,
  stockLocks,
  waybillFees,
  waybillNotes,
  waybillProducts,
  waybills,
  type StoredOffer,
  type StoredOfferLine,
  type StoredWaybill,
  type StoredWaybillLine,
} from '../flow/records'
import { typedShipmentLabels, waybillFigures, waybillRow } from '../flow/shipments'
import { offerFigures, offerLineFigures } from '../flow/sums'
import { currencyList, documentNumber, paymentTerms } from '../flow/terms'
import { dismissMessages } from '../messages'
import { userName } from '../people'
import { noTrace } from '../seed/documents'
import { textIn } from '../texts'
import { readIn } from '../wording'
import { deleteDispatched, isReturned } from './dispatch'
import { unlockSpareStock } from './locks'

/** The fields that the shipment editor sends. */
export const emptyWaybill = {
  waybillCode: '',
  waybillCode2: '',
  companyid: 0,
  companyName: '',
  offerUserid: 0,
  offerCodes: '',
  currencyEname: '',
  exchangeRate: 0,
  freight: 0,
  countryid: 0,
  startPlace: '',
  endPlace: '',
  transport: '',
  market: '',
  deliveryDate: '',
  payday: null as number | null,
  needDeclaration: '是' as '是' | '否',
  tradeTerms: '',
  priceTerm: '',
  paymentCname: '',
  paymentEname: '',
  paymentDetail: '',
  deliveryAddress: '',
  mark: '',
  remark: '',
  sysLabel: '',
}
/**
 * Gives parseForm the fields of a line with their defaults. What readLines parses this way is
 * stored with the line, so a field added here is stored as well.
 */
export const emptyWaybillLine = {
  ...goodsForm,
  offerProductid: 0,
  count: 0,
  price: 0,
  vatrate: 0,
  rebaterate: 0,
  deliveryDate: '',
  remark: '',
}

/** The fields in the change log of a shipment, with their labels. */
export const loggedFields = {
  ...labelsOf(
    emptyWaybill,
    { deliveryDate: '预计装运' },
    {
      unlogged: [
        'companyid',
        'companyName',
        'offerUserid',
        'currencyEname',
        'countryid',
        'market',
        'priceTerm',
        'paymentEname',
      ],
    },
  ),
  mers: '跟单',
  products: '产品',
  totalPrice: '总金额',
}
const loggedValues = ({ id }: StoredWaybill) =>
  readIn('zh', () => {
    // Read again by id instead of using the argument, so that the same function gives the old
    // values before a save and the new ones after it. The fixed language keeps both sides
    // comparable, whoever saves.
    const waybill = waybills.get(id)!
    const lines = waybillProducts.by('waybillid', id)
    const products = lines.map((line) => `${nameWithCode(line)} × ${line.count} ${line.unitEname}`)
    return { ...waybill, ...waybillFigures(waybill), products }
  })

// ---- Order lines that wait for shipment

const purchaseDigest = (line: StoredOfferLine, { language }: Call) =>
  purchaseProducts
    .by('offerProductid', line.id)
    .map(({ purchaseid, count, unitCname }) => {
      const { purchaseCode, supplierCompanyName } = purchases.get(purchaseid)!
      return `${purchaseCode} ${supplierCompanyName} ${count} ${textIn(language, unitCname)}`
    })
    .join(';')

/**
 * Puts the line's own goods and prices together with the terms of its order. Order values such as
 * total_money and weifenpeifeiyong therefore repeat on each line of the same order and must not be
 * added up over lines.
 */
function waitingProduct(order: StoredOffer, line: StoredOfferLine, waybillCount: number, call: Call): WaitingProduct {
  const { total_money, saleTotalCost, useTotalCost, countryCname } = offerFigures(order)
  const { amount, price, vatrate, rebaterate, deliveryDate, remark } = line
  return {
    ...parseForm(goodsForm, line),
    offerProductid: line.id,
    offer_id: order.id,
    amount,
    waybillCount,
    price,
    vatrate,
    rebaterate,
    deliveryDate,
    remark,
    purchaseDigest: purchaseDigest(line, call),
    offer_number: order.offer_number,
    gmt_create: order.gmt_create,
    delivery: order.delivery,
    companyid: order.company_id,
    companyName: order.companyName,
    offerUserid: order.user_id,
    currencyEname: order.currencyEname,
    total_money,
    saleTotalCost,
    useTotalCost,
    weifenpeifeiyong: openCosts(order.id),
    countryid: order.destination_country_id,
    countryCname,
    countryName: countryCname,
    startPlace: order.shipping_port,
    endPlace: order.destination_port,
    deliveryAddress: '',
    paymentCname: order.paymentCname,
    payday: order.payday,
    paymentDetail: order.payment_detail,
    priceTerm: order.priceTerm,
    transportWay: order.transportWay,
    market: order.market,
    mark: order.mark,
    offerCode2: order.offerCode2,
    offerRemark: order.remark,
  }
}

/** Order lines that aren't fully on shipments, the newest order first. */
function waitingProducts(call: Call): WaitingProduct[] {
  const { args, user } = call
  const isOwnOffer = worksOnOffer(user)
  return offers
    .filter(
      (order) =>
        isOrder(order) &&
        isApproved(order) &&
        !order.check_date &&
        isOwnOffer(order) &&
        holds(args.offer_number, order.offer_number) &&
        holds(args.companyName, ...customerNames(order.company_id, order.companyName)) &&
        holds(args.offerUsername, userName(order.user_id)),
    )
    .sort((one, other) => other.gmt_create.localeCompare(one.gmt_create))
    .flatMap((order) =>
      offerProducts.by('offer_id', order.id).flatMap((line) => {
        const { waybillCount, purchaseCount } = offerLineFigures(line)
        // A line of 100 with 60 on shipments still waits; with 100 it doesn't. The filter value
        // '1' further narrows the list to lines of which something has been purchased.
        const waits = waybillCount < line.amount && (args.existPurchaseProduct !== '1' || purchaseCount > 0)
        return waits ? waitingProduct(order, line, waybillCount, call) : []
      }),
    )
}

// ---- Saving

type Sent = Record<string, unknown>
/**
 * Derived from the result of readLines, so a change to the returned object reaches checkSent and
 * ordersOf through the type checker.
 */
type Line = ReturnType<typeof readLines>[number]

/**
 * Turns the sent lines into checked ones. Without stored lines, as for a new shipment, each line
 * counts as new.
 */
function readLines(call: Call, head: typeof emptyWaybill, storedLines: readonly StoredWaybillLine[] = []) {
  const list: Sent[] = call.args.list
  // Callers rely on at least one line: addWaybill reads the first order without a check.
  if (!list?.length) refuse('请先选择出运产品')
  return list.map((sent) => {
    const line = parseForm(emptyWaybillLine, sent)
    const ordered = offerProducts.get(line.offerProductid) ?? refuse('参数错误')
    const order = offers.get(ordered.offer_id)!
    if (order.company_id !== head.companyid) refuse('一个出运单必须是同一个订单客户')
    // The head holds one currency and one exchange rate for all lines, so orders in different
    // currencies can't share a shipment.
    if (order.currencyEname !== head.currencyEname) refuse('一个出运单必须是同一个币种')
    if (!(line.count > 0)) refuse('{}：数量必须大于0', nameWithCode(line))
    // A sent id counts only if it belongs to this shipment and still names the same order line.
    // Otherwise the line is treated as new and gets checked as such.
    const storedLine = storedLines.find(
      ({ id, offerProductid }) => id === Number(sent.id) && offerProductid === ordered.id,
    )
    // Kept lines skip this check, so a shipment can still be saved when the caller may no longer
    // edit one of its orders.
    if (!storedLine) checkShippable(editableOffer(call, order.id))
    // New lines take the order's current price: it may have changed since the editor read it.
    const price = storedLine?.price ?? priceIn(ordered, line)
    // An undefined id marks a new line for the steps that follow.
    return { ...line, price, id: storedLine?.id, offer_id: order.id }
  })
}

/** The values that a shipment's accounting depends on, as a text for comparing. */
const accountingBasis = (head: typeof emptyWaybill, lines: readonly (typeof emptyWaybillLine & { id?: number })[]) =>
  [
    valuesOf([head], 'currencyEname', 'exchangeRate', 'freight', 'needDeclaration'),
    valuesOf(lines, 'id', 'offerProductid', 'count', 'beishu', 'price', 'vatrate', 'rebaterate'),
  ].join()

function readHead(call: Call, id?: number) {
  const sent = call.args.form ?? {}
  const head = parseForm(emptyWaybill, { ...sent, sysLabel: typedShipmentLabels(sent.sysLabel ?? '') })
  if (!head.deliveryDate) refuse('请输入装运日期')
  // Refuses NaN as well as zero and negative rates.
  if (!(head.exchangeRate > 0)) refuse('请输入正确的汇率')
  const code = head.waybillCode.trim()
  // An empty code passes, since the callers fill it in later. When a shipment is changed, its own
  // id is left out of the search, so keeping its code is no conflict.
  if (code && waybills.find((other) => other.waybillCode === code && other.id !== id)) refuse('单号{}已被使用', code)
  // Returns the trimmed code, the same text that was tested for being unique.
  return { ...head, waybillCode: code }
}

/** Refuses a quantity below the dispatched one: goods that have left would wait for another shipment. */
function checkSent(storedLines: readonly StoredWaybillLine[], lines: Line[]) {
  for (const line of storedLines) {
    const now = lines.find(({ id }) => id === line.id)
    // Lines that are missing from the request are dealt with by editWaybill, which has its own
    // check for removed ones.
    if (!now) continue
    // Compared in pieces, because the unit factor beishu can change along with the count.
    const [next, previous] = [now, line].map(piecesOf)
    const sent = sentOf(line)
    // Only a reduction can be refused. With 6 of 10 dispatched in the same unit, 8 is accepted and
    // 5 is not; an unchanged or raised quantity passes whatever has left.
    if (next < previous && doneOf(now.count, now.beishu, sent) > now.count)
      refuse('产品{}已发货{}，出运数量不能更少', nameWithCode(line), fromStandardUnits(sent, now.beishu))
  }
}

/**
 * Gives each order once, in the order of first appearance. Anything with an offer_id will do, so
 * stored lines, new lines and fees can be mixed.
 */
const ordersOf = (lines: readonly Pick<Line, 'offer_id'>[]) =>
  [...new Set(lines.map(({ offer_id }) => offer_id))].map((id) => offers.get(id)!)

/**
 * Deletes lines along with their dispatch records and stock locks, which would otherwise point to
 * missing lines. It doesn't test whether goods are still out: callers must first make sure that
 * isReturned holds for every id.
 */
function dropLines(ids: number[]) {
  deleteDispatched(ids)
  waybillProducts.remove(ids)
  stockLocks.remove(stockLocks.filter((lock) => ids.includes(lock.waybillProductid)).map(({ id }) => id))
}

actions({
  'waybill/beforeAddInit': () => data({ currencylist: currencyList(), paymentList: paymentTerms.rows }),
  'waybill/getWaitWaybillProduct': (call) => data(waitingProducts(call)),

  'waybill/getDetailbyid'(call) {
    const waybill = visibleWaybill(call, call.id)
    const lines = waybillProducts.by('waybillid', waybill.id)
    // Calculated figures are spread after the stored line, so they win where names coincide.
    // Redaction comes last and sees the head and the lines together.
    const detail = {
      waybill: waybillRow(waybill, call.language),
      productlist: lines.map((line) => ({ ...line, ...waybillLineFigures(line) })),
    }
    return data(redactFigures(call.user, detail))
  },

  'waybill/addWaybill'(call) {
    const { user } = call
    const head = readHead(call)
    // Needs the finished head, since each line is compared with its customer and currency.
    const lines = readLines(call, head)
    const orders = ordersOf(lines)
    checkPaid(orders)
    // Fees for orders without a line in this shipment are dropped, and an unreadable amount counts
    // as 0.
    const fees = ((call.args.offerCodelist ?? []) as FeeEntry[])
      .map(({ offer_id, fright }) => ({ offer_id: Number(offer_id), fright: Number(fright) || 0 }))
      .filter(({ offer_id }) => orders.some(({ id }) => id === offer_id))
    const country = countries.find(({ id }) => id === head.countryid)?.code
    const time = dayjs().unix()
    // The freight sent in the head is replaced by the sum of the fees: 30 for one order and 20 for
    // another give 50. A number is generated only if no code was entered. The followers, mers,
    // come from the first order.
    const { id } = waybills.add({
      ...noTrace,
      ...head,
      waybillCode:
        head.waybillCode ||
        documentNumber('waybill', { user, country, orders: orders.map(({ offer_number }) => offer_number) }),
      freight: sumOf(fees, ({ fright }) => fright),
      user_id: user.id,
      mers: orders[0].mers,
      createTime: time,
      updateTime: time,
      lastTraceUserid: 0,
      lastTraceTime: '',
      costFinish: 0,
      accountDate: '',
      accountingQueryDate: '',
    })
    // The following steps get ids or orders, not these lines, so whatever they look up has to be
    // stored by then.
    for (const line of lines) waybillProducts.add({ ...line, id: undefined, waybillid: id })
    for (const { offer_id, fright } of fees) takeOverCosts(id, offer_id, covered(fright, openCosts(offer_id)))
    for (const order of orders) noteLeftOut(order.id)
    announceEarlierReceipts(orders)
    tellOfDelay(id, call)
    return done()
  },

  'waybill/editWaybill'(call) {
    const stored = editableWaybill(call, call.args.form?.id)
    const head = readHead(call, stored.id)
    const storedLines = waybillProducts.by('waybillid', stored.id)
    const lines = readLines(call, head, storedLines)
    // Closed books block a save only if a value in the accounting basis differs. A new remark or
    // carton mark still goes through, while a changed price, quantity, freight or exchange rate
    // needs open books.
    if (accountingBasis(stored, storedLines) !== accountingBasis(head, lines)) checkBooksOpen({ waybillid: stored.id })
    const removed = storedLines.filter(({ id }) => !lines.some((line) => line.id === id))
    // A line can leave the shipment only when isReturned holds for it, which dropLines requires.
    const sent = removed.find(({ id }) => !isReturned(id))
    if (sent) refuse('产品{}已发货，不能删除', nameWithCode(sent))
    checkSent(storedLines, lines)

    // An order whose goods have left the shipment may still have a share in its costs.
    const orders = ordersOf([...storedLines, ...lines, ...waybillFees.by('waybillid', stored.id)])
    // Has to run before the first write: these are the old values for the change log and the old
    // delay for the message at the end.
    const [previous, delay] = [loggedValues(stored), delayOf(stored.id)]
    dropLines(removed.map(({ id }) => id))
    noteLeftBehind(storedLines, lines)
    // Gets the shipment as stored together with the new freight and lines, so it has to run before
    // the head is saved.
    shareCosts(stored, head.freight, lines)
    // Add all lines again, with their old ids: the collection then keeps the user's order.
    const storedById = new Map(storedLines.map((line) => [line.id, line]))
    // Uses plain remove, not dropLines: the lines come back with the same ids, and their locks and
    // dispatches must survive in between.
    waybillProducts.remove([...storedById.keys()])
    // Stored values are spread first and sent ones over them, so fields that the editor doesn't
    // send are kept. A new line finds nothing stored. Afterwards surplus locks are released: with
    // 10 locked, nothing dispatched and the need cut to 6, 4 become free.
    for (const line of lines)
      unlockSpareStock(waybillProducts.add({ ...storedById.get(line.id!), ...line, waybillid: stored.id }), call.user)
    // Clearing the code in the editor keeps the old number instead of creating a new one.
    const waybillCode = head.waybillCode || stored.waybillCode
    const waybill = waybills.save({ ...head, id: stored.id, waybillCode, updateTime: dayjs().unix() })
    // Covers orders that have just left the shipment as well, and runs after the lines and head
    // are saved.
    updateCharges(orders)
    separateClaims(stored.id)
    // Limited to orders that had no line in the shipment before, so a repeated save doesn't
    // announce the same receipts again.
    announceEarlierReceipts(ordersOf(lines).filter(({ id }) => !storedLines.some(({ offer_id }) => offer_id === id)))
    logChanges('waybill', [previous, loggedValues(waybill)], loggedFields, call.user)
    tellOfDelay(stored.id, call, delay)
    return done()
  },

  'waybill/delWaybill'(call) {
    const { id, waybillCode } = editableWaybill(call, call.id)
    checkBooksOpen({ waybillid: id })
    const storedLines = waybillProducts.by('waybillid', id)
    const lines = storedLines.map((line) => line.id)
    // Any charge, invoice or rebate blocks deletion, and so do goods that haven't come back. Among
    // claims, those marked isCounterpart don't block.
    if (
      chargesOn(id, '出运单').length ||
      claims.by('waybillid', id).some(({ isCounterpart }) => !isCounterpart) ||
      invoiceWaybills.by('waybillid', id).length ||
      rebateWaybills.by('waybillid', id).length ||
      !lines.every(isReturned)
    )
      refuse('出运单{}已有发货、收款、付款、发票或退税记录，不能删除', waybillCode)
    // Collected before the lines and fees are removed, because afterwards nothing would lead from
    // the shipment to its orders.
    const orders = ordersOf([...storedLines, ...waybillFees.by('waybillid', id)])
    noteLeftBehind(storedLines)
    dropLines(lines)
    separateClaims(id)
    // Fees and notes refer to the shipment by id, so they go before it.
    waybillFees.remove(waybillFees.by('waybillid', id).map((fee) => fee.id))
    waybillNotes.remove(waybillNotes.by('waybillInfoid', id).map((note) => note.id))
    waybills.remove(id)
    // Runs once the shipment is gone, so that the charges of its former orders are updated without
    // it.
    updateCharges(orders)
    dismissMessages('shipmentDue', id)
    return done()
  },
})
