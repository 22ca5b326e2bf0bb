import dayjs from 'dayjs'
import type { MessageKind } from '../../src/foundation/util/messageKinds'
import { isOrder, progressStates } from '../../src/foundation/util/stateCodes'
import { companies, contacts } from '../customers/records'
import { addDays, roundFloat, sumOf } from '../flow/amounts'
import { isPurchaseInForce } from '../flow/approvals'
import { isInForce } from '../flow/books'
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
import { waybillFigures, waybillLineFigures } from '../flow/shipments'
import { offerFigures, payDateOf, purchaseFigures, purchaseLineFigures } from '../flow/sums'
import { addReminder, forgetReminders, messages, notify } from '../messages'
import { followedBy, isActiveUser, may, responsibleFor } from '../people'
import { orgset, users } from '../seed/organisation'
import { dateAgo, today } from '../time'
import { lastDue } from './plans'

interface Due {
  id: number
  values: string[]
  /** "yyyy-MM-dd", or nothing. */
  date: string
  /** Whether the matter is still open. A function, because the figures behind it take long to calculate. */
  waits?(): boolean
}
interface Rule {
  kind: MessageKind
  /** The message's text. Its last value is the day. */
  text: string
  ahead: (due: Due) => number
  /** Days after which nobody is reminded any more: 7, unless the day is often entered late. */
  late?: number
  of(userId: number): Due[]
}

function concerns(id: number) {
  // Orders of a merchandiser who has left are followed by the others.
  const follows = isActiveUser(id) ? followedBy({ id }) : () => false
  return ({ mers }: { mers: string }, ...people: number[]) => people.includes(id) || follows(mers)
}
const shipmentsOf = (userId: number) => {
  const own = concerns(userId)
  return waybills.filter((waybill) => own(waybill, waybill.offerUserid, waybill.user_id))
}
const purchasesOf = (userId: number) => purchases.by('user_id', userId).filter(isPurchaseInForce)
const threeDays = () => 3

/**
 * Whether a ship has left without a part of the goods. Those that the customer returned later did leave; a shipment without
 * any dispatch note may have been sent without writing one.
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
    dispatchState < progressStates.all && roundFloat(dispatchCount + returned(id) / beishu) < count
  return lines.some(({ dispatchCount }) => dispatchCount > 0) && lines.some(isMissing)
}

/** The day on which a product's stock fell below its warning level; empty if there is enough again. */
function lowSince({ id, stockalert }: StoredProduct) {
  const least = Number(stockalert)
  if (!(least > 0) || productStock(id) >= least) return ''
  const moves = warebatches.by('productid', id).flatMap((batch) => stockMoves.by('warebatchid', batch.id))
  let [stock, since] = [0, 0]
  for (const { num, createTime } of moves.toSorted((one, other) => one.createTime - other.createTime)) {
    if (stock >= least && stock + num < least) since = createTime
    stock += num
  }
  return since ? dayjs.unix(since).format('YYYY-MM-DD') : ''
}

const rules: Rule[] = [
  {
    kind: 'orderDue',
    text: '订单{}将于{}到交货期',
    ahead: threeDays,
    of(userId) {
      const own = concerns(userId)
      return offers
        .filter((offer) => isOrder(offer) && !offer.check_date && isInForce(offer) && own(offer, offer.user_id))
        .map((offer) => ({
          id: offer.id,
          values: [offer.offer_number],
          date: addDays(offer.gmt_create, offer.delivery),
          waits: () => offerFigures(offer).waybillState < progressStates.all,
        }))
    },
  },
  {
    kind: 'shipmentDue',
    text: '出运单{}将于{}装运',
    ahead: threeDays,
    of: (userId) =>
      shipmentsOf(userId)
        .filter(({ sjzyDate }) => !sjzyDate)
        .map(({ id, waybillCode, deliveryDate }) => ({ id, values: [waybillCode], date: deliveryDate })),
  },
  {
    kind: 'shipmentDue',
    text: '出运单{}的发货数量少于出运数量，但已于{}装运，请核对',
    ahead: () => 0,
    late: 30,
    of: (userId) =>
      shipmentsOf(userId)
        .filter(({ sjzyDate, accountDate }) => sjzyDate && !accountDate)
        .map((waybill) => ({
          id: waybill.id,
          values: [waybill.waybillCode],
          date: waybill.sjzyDate,
          waits: () => leftIncomplete(waybill),
        })),
  },
  {
    kind: 'shipmentPaymentDue',
    text: '出运单{}应于{}收款',
    ahead: () => Number(orgset().paymentRemindDay),
    of: (userId) =>
      waybills.by('offerUserid', userId).flatMap((waybill) => {
        const { id, waybillCode, deliveryDate, payday } = waybill
        if (payday === null || !deliveryDate) return []
        const date = addDays(deliveryDate, payday)
        return {
          id,
          values: [waybillCode],
          date,
          waits: () => canClaim('w') && waybillFigures(waybill).receiveState < progressStates.all,
        }
      }),
  },
  {
    kind: 'purchaseDue',
    text: '采购单{}应于{}交货',
    ahead: threeDays,
    of: (userId) =>
      purchasesOf(userId).flatMap(({ id, purchaseCode }) =>
        purchaseProducts.by('purchaseid', id).map((line) => ({
          id,
          values: [purchaseCode],
          date: line.deliveryDate,
          waits: () => purchaseLineFigures(line).dispatchState < progressStates.all,
        })),
      ),
  },
  {
    kind: 'purchaseDue',
    text: '采购单{}应于{}质检',
    ahead: ({ id }) => Number(purchases.get(id)!.preQualitytestDateRemind),
    of: (userId) =>
      purchasesOf(userId)
        .filter(({ actQualitytestDate }) => !actQualitytestDate)
        .map(({ id, purchaseCode, preQualitytestDate }) => ({ id, values: [purchaseCode], date: preQualitytestDate })),
  },
  {
    kind: 'purchasePaymentDue',
    text: '采购单{}应于{}付款',
    ahead: threeDays,
    of: (userId) =>
      purchasesOf(userId).map((purchase) => ({
        id: purchase.id,
        values: [purchase.purchaseCode],
        date: payDateOf(purchase),
        waits: () => purchaseFigures(purchase).payState < progressStates.all,
      })),
  },
  {
    kind: 'lowStock',
    text: '产品{}的库存自{}起低于预警值',
    ahead: () => 0,
    of: (userId) =>
      isActiveUser(userId) && may(users.get(userId)!, 'manageProducts', 'addDispatches')
        ? products.rows.map((product) => ({ id: product.id, values: [product.cname], date: lowSince(product) }))
        : [],
  },
  {
    kind: 'festival',
    text: '客户{}的联系人{}的节日：{}',
    ahead: threeDays,
    of: (userId) =>
      contacts.rows.flatMap(({ company_id, name, festival, remindme }) => {
        const company = companies.get(company_id)
        if (!remindme || !festival || company?.user_id !== userId) return []
        const yearly = { remindDate: festival, remindCycle: '每年', advanceDay: 3 } as const
        return { id: company.id, values: [company.name, name ?? ''], date: lastDue(yearly, today()) }
      }),
  },
]

/**
 * Sends a user the reminders of the next days, also those of people who have left his team. Missed reminders are sent late.
 * Reminders of matters that are done or have another day by now are marked as read.
 */
export function remindOfDueDays(userId: number) {
  const unread = messages.by('userId', userId).filter(({ isSeen }) => !isSeen)
  const people = users.filter(({ id }) => responsibleFor(id) === userId)
  for (const { kind, text, ahead, late = 7, of } of rules) {
    const dues = people.flatMap(({ id }) => of(id))
    for (const { id, sourceid, values } of unread.filter((message) => message.text === text)) {
      const isOpen = (due: Due) => due.id === sourceid && due.date === values.at(-1) && due.waits?.() !== false
      if (!dues.some(isOpen)) messages.save({ id, isSeen: 1 })
    }
    for (const due of dues) {
      const { id, values, date, waits } = due
      if (waits && !waits()) {
        forgetReminders([[userId, text, id, date]])
        continue
      }
      if (!date || date < dateAgo(late) || date > dateAgo(-ahead(due))) continue
      if (!addReminder(userId, text, id, date)) continue
      notify(kind, userId, { text, values: [...values, date], keyword: values[0], sourceid: id })
    }
  }
}
