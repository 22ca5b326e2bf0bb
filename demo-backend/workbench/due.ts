import dayjs from 'dayjs'
import type { MessageKind } from '../../src/foundation/util/messageKinds'
import { toStandardUnits } from '../../src/foundation/util/decimals'
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import { isOrder, progressStates } from '../../src/foundation/util/stateCodes'
import { companies, contacts } from '../customers/records'
import { addDays, sumOf } from '../flow/amounts'
import { isPurchaseInForce } from '../flow/approvals'
import { isInForce } from '../flow/books'
import { waybillLineFigures } from '../flow/boughtAndSent'
import { canClaim } from '../flow/cash'
import { productStock } from '../flow/goods'
import {
  dispatchProducts,
  offers,
  products,
  purchaseProducts,
  purchases,
  returnGoods,
  returnProducts,
  stockMoves,
  warebatches,
  waybillProducts,
  waybills,
  type StoredProduct,
  type StoredWaybill,
} from '../flow/records'
import { isLoaded, waybillFigures } from '../flow/shipments'
import { offerFigures, payDateOf, purchaseFigures, purchaseLineFigures } from '../flow/sums'
import { addReminder, dismissMessages, forgetReminders, messages, notify } from '../messages'
import { followedBy, isActiveUser, may, responsibleFor } from '../people'
import { orgset, users } from '../seed/organisation'
import { dateAgo, today } from '../time'
import { lastDue } from './plans'

/** Something that has to be done by a date. */
interface Due {
  /** The id of the record. */
  id: number
  /** For the message's text; the date is added to them. */
  values: string[]
  /** "yyyy-MM-dd", or empty. */
  date: string
  /** Whether there is still something to do. Called last, as it computes figures. */
  isOpen?(): boolean
}
interface Rule {
  kind: MessageKind
  /** The message's text. Its last placeholder is for the date. */
  text: string
  /** How many days before the date the reminder is sent. */
  daysBefore: (due: Due) => number
  /**
   * How many days after the date the reminder may still be sent: 7, unless the date is often entered late. After a longer
   * absence, users get the reminders since their last look.
   */
  daysAfter?: number
  duesOf(userId: number): Due[]
}

/** Gives a function that tells whether the user is responsible for a document: as its merchandiser, or as one of `people`. */
function isResponsible(id: number) {
  // The orders of a merchandiser who has left are followed by the others.
  const follows = isActiveUser(id) ? followedBy({ id }) : () => false
  return ({ mers }: { mers: string }, ...people: number[]) => people.includes(id) || follows(mers)
}
const shipmentsOf = (userId: number) => {
  const isHis = isResponsible(userId)
  return waybills.filter((waybill) => isHis(waybill, waybill.offerUserid, waybill.user_id))
}
const purchasesOf = (userId: number) => purchases.by('user_id', userId).filter(isPurchaseInForce)
const threeDays = () => 3

/**
 * Whether a ship has left without a part of the goods. Goods that the customer has returned later were on the ship. A shipment
 * without any dispatch note doesn't count: the note may just not have been written.
 */
function leftIncomplete({ id, sjzyDate }: StoredWaybill) {
  const returned = (lineId: number) =>
    sumOf(
      dispatchProducts
        .by('waybillProductid', lineId)
        .flatMap((sent) => returnProducts.by('dispatchProductid', sent.id))
        .filter(({ returngoodsid }) => returnGoods.get(returngoodsid)!.createTime.slice(0, 10) > sjzyDate),
      ({ count }) => count,
    )
  const lines = waybillProducts.by('waybillid', id).map((line) => ({ ...line, ...waybillLineFigures(line) }))
  const isMissing = ({ id, count, beishu, dispatchCount, dispatchState }: (typeof lines)[number]) =>
    dispatchState < progressStates.all && toStandardUnits(count - dispatchCount, beishu) > returned(id)
  return lines.some(({ dispatchCount }) => dispatchCount > 0) && lines.some(isMissing)
}

/** The day on which a product's stock fell below its warning level; empty if there is enough again. */
function lowSince({ id, stockalert }: StoredProduct) {
  const warningLevel = Number(stockalert)
  if (!(warningLevel > 0) || productStock(id) >= warningLevel) return ''
  const moves = warebatches.by('productid', id).flatMap((batch) => stockMoves.by('warebatchid', batch.id))
  let [stock, since] = [0, 0]
  for (const { num, createTime } of moves.toSorted((a, b) => a.createTime - b.createTime)) {
    if (stock >= warningLevel && stock + num < warningLevel) since = createTime
    stock += num
  }
  return since ? dayjs.unix(since).format('YYYY-MM-DD') : ''
}

/**
 * The orders with goods that aren't on a shipment, by their delivery date; or those of which a shipment has given goods back
 * after that date, by the day on which it did.
 */
function ordersToShip(userId: number, areLeftBehind: boolean): Due[] {
  const isHis = isResponsible(userId)
  return offers
    .filter((offer) => isOrder(offer) && !offer.check_date && isInForce(offer) && isHis(offer, offer.user_id))
    .flatMap((offer) => {
      const { id, offer_number, gmt_create, delivery, leftBehind = '' } = offer
      const promised = addDays(gmt_create, delivery)
      if (leftBehind > promised !== areLeftBehind) return []
      const isOpen = () => offerFigures(offer).waybillState < progressStates.all
      return { id, values: [offer_number], date: areLeftBehind ? leftBehind : promised, isOpen }
    })
}

const rules: Rule[] = [
  {
    kind: 'orderDue',
    text: '订单{}将于{}到交货期',
    daysBefore: threeDays,
    duesOf: (userId) => ordersToShip(userId, false),
  },
  {
    kind: 'orderDue',
    text: '订单{}自{}起又有产品等待出运',
    daysBefore: () => 0,
    duesOf: (userId) => ordersToShip(userId, true),
  },
  {
    kind: 'shipmentDue',
    text: '出运单{}将于{}装运',
    daysBefore: threeDays,
    duesOf: (userId) =>
      shipmentsOf(userId)
        .filter((waybill) => !isLoaded(waybill))
        .map(({ id, waybillCode, deliveryDate }) => ({ id, values: [waybillCode], date: deliveryDate })),
  },
  {
    kind: 'shipmentDue',
    text: '出运单{}的发货数量少于出运数量，但已于{}装运，请核对',
    daysBefore: () => 0,
    daysAfter: 30,
    duesOf: (userId) =>
      shipmentsOf(userId)
        .filter(({ sjzyDate, accountDate }) => sjzyDate && !accountDate)
        .map((waybill) => ({
          id: waybill.id,
          values: [waybill.waybillCode],
          date: waybill.sjzyDate,
          isOpen: () => leftIncomplete(waybill),
        })),
  },
  {
    kind: 'shipmentPaymentDue',
    text: '出运单{}应于{}收款',
    daysBefore: () => Number(orgset().paymentRemindDay),
    duesOf: (userId) =>
      waybills.by('offerUserid', userId).flatMap((waybill) => {
        const { id, waybillCode, deliveryDate, payday } = waybill
        if (payday === null || !deliveryDate) return []
        const date = addDays(deliveryDate, payday)
        return {
          id,
          values: [waybillCode],
          date,
          isOpen: () => canClaim('w') && waybillFigures(waybill).receiveState < progressStates.all,
        }
      }),
  },
  {
    kind: 'purchaseDue',
    text: '采购单{}应于{}交货',
    daysBefore: threeDays,
    duesOf: (userId) =>
      purchasesOf(userId).flatMap(({ id, purchaseCode }) =>
        purchaseProducts.by('purchaseid', id).map((line) => ({
          id,
          values: [purchaseCode],
          date: line.deliveryDate,
          isOpen: () => purchaseLineFigures(line).dispatchState < progressStates.all,
        })),
      ),
  },
  {
    kind: 'purchaseDue',
    text: '采购单{}应于{}质检',
    daysBefore: ({ id }) => Number(purchases.get(id)!.preQualitytestDateRemind),
    duesOf: (userId) =>
      purchasesOf(userId)
        .filter(({ actQualitytestDate }) => !actQualitytestDate)
        .map(({ id, purchaseCode, preQualitytestDate }) => ({ id, values: [purchaseCode], date: preQualitytestDate })),
  },
  {
    kind: 'purchasePaymentDue',
    text: '采购单{}应于{}付款',
    daysBefore: threeDays,
    duesOf: (userId) =>
      purchasesOf(userId).map((purchase) => ({
        id: purchase.id,
        values: [purchase.purchaseCode],
        date: payDateOf(purchase),
        isOpen: () => purchaseFigures(purchase).payState < progressStates.all,
      })),
  },
  {
    kind: 'lowStock',
    text: '产品{}的库存自{}起低于预警值',
    daysBefore: () => 0,
    duesOf: (userId) =>
      isActiveUser(userId) && may(users.get(userId)!, 'manageProducts', 'addDispatches')
        ? products.rows.map((product) => ({ id: product.id, values: [nameWithCode(product)], date: lowSince(product) }))
        : [],
  },
  {
    kind: 'festival',
    text: '客户{}的联系人{}的节日：{}',
    daysBefore: threeDays,
    duesOf: (userId) =>
      contacts.rows.flatMap(({ company_id, name, festival, remindme }) => {
        const company = companies.get(company_id)
        if (!remindme || !festival || company?.user_id !== userId) return []
        const yearly = { remindDate: festival, remindCycle: '每年', advanceDay: 3 } as const
        return { id: company.id, values: [company.name, name ?? ''], date: lastDue(yearly, today()) }
      }),
  },
]

/**
 * When a user leaves, several colleagues may take over his documents: all of them also get the reminders that have come up
 * since his last look. Nobody gets a reminder twice.
 */
export function passRemindersOn(id: number) {
  const { remindedOn } = users.get(id)!
  if (isActiveUser(id) || !remindedOn) return
  for (const { id: colleague, remindedOn: own = today() } of users.filter((user) => isActiveUser(user.id)))
    if (own > remindedOn) users.save({ id: colleague, remindedOn })
}

/**
 * Sends a user the reminders that are due, also those of people who have left his team. Older reminders are marked as read if the
 * work is done, or if its date has changed.
 */
export function remindOfDueDays(userId: number) {
  const { remindedOn = today() } = users.get(userId)!
  const unread = messages.by('userId', userId).filter(({ isSeen }) => !isSeen)
  const people = users.filter(({ id }) => responsibleFor(id) === userId)
  for (const { kind, text, daysBefore, daysAfter = 7, duesOf } of rules) {
    const dues = people.flatMap(({ id }) => duesOf(id))
    for (const { id, sourceid, values } of unread.filter((message) => message.text === text)) {
      const stillHolds = (due: Due) => due.id === sourceid && due.date === values.at(-1) && due.isOpen?.() !== false
      if (!dues.some(stillHolds)) dismissMessages(kind, sourceid, (message) => message.id === id)
    }
    for (const due of dues) {
      const { id, values, date, isOpen } = due
      if (isOpen && !isOpen()) {
        forgetReminders([[userId, text, id, date]])
        continue
      }
      const isOld = date < dateAgo(daysAfter) && date < remindedOn
      if (!date || isOld || date > dateAgo(-daysBefore(due))) continue
      if (!addReminder(userId, text, id, date)) continue
      notify(kind, userId, { text, values: [...values, date], keyword: values[0], sourceid: id })
    }
  }
  if (users.get(userId)!.remindedOn !== today()) users.save({ id: userId, remindedOn: today() })
}
