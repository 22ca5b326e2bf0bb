import dayjs from 'dayjs'
import { approvalStates } from '../../src/foundation/util/stateCodes'
import type { PurchaseLine, PurchaseNote } from '../../src/purchasing/purchasing.types'
import { numMul } from '../../src/foundation/util/decimals'
import { actions, data, refuse, type Call } from '../actions'
import { visiblePurchase } from '../flow/access'
import { roundFloat } from '../flow/amounts'
import { approverOnResubmit, approversFor, notifyAboutOffer, submit, withdraw } from '../flow/approvals'
import { valuesOf } from '../flow/books'
import { logChanges } from '../flow/changes'
import { goodsForm, labelsOf, parseForm } from '../flow/forms'
import { priceBatch, shippersOf } from '../flow/moves'
import {
  deliveryNoticeProducts,
  dispatchProducts,
  offerProducts,
  offers,
  products,
  purchaseCosts,
  purchaseNotes,
  purchaseProducts,
  purchases,
  stockMoves,
  warebatches,
  type StoredOfferLine,
  type StoredPurchase,
  type StoredPurchaseLine,
} from '../flow/records'
import { isBoughtLine, offerLineFigures, partsToBuy, purchaseFigures, purchaseLineFigures } from '../flow/sums'
import { currencyList, documentNumber, orgCosts, paymentTerms, shippers } from '../flow/terms'
import { groupsOf } from '../lists'
import { orgset } from '../seed/organisation'
import { isUsed } from './lists'
import { supplierOf } from './suppliers'

/** What the editor writes. */
export const emptyPurchase = {
  purchaseCode: '',
  supplierid: 0,
  supplierCompanyName: '',
  contactName: '',
  contactPhone: '',
  currency: '',
  exchangeRate: 0,
  paymentCname: '',
  paymentEname: '',
  payday: 0,
  propay: 0,
  paymentDetail: '',
  deliveryPoints: '',
  preQualitytestDate: '',
  preQualitytestDateRemind: 0,
  actQualitytestDate: '',
  mark: '',
  label: '',
  remark: '',
}
export const emptyPurchaseLine = {
  ...goodsForm,
  offerProductid: 0,
  is_bom: 0 as 0 | 1,
  supplierName: '',
  count: 0,
  price: 0,
  vatrate: 0,
  deliveryDate: '',
  huohaoDate: '',
  remark: '',
  waitPurchaseCount: 0,
  xiaoshoubeishu: 1,
  xiaoshouunit: '',
}
export const emptyPurchaseCost = { cname: '', ename: '', money: 0, remark: '' }

/** What the log of changes tells. */
export const loggedFields = {
  ...labelsOf(emptyPurchase, { purchaseCode: '单号', contactPhone: '联系人手机' }, [
    'supplierid',
    'paymentEname',
    'preQualitytestDateRemind',
  ]),
  products: '产品',
  prices: '采购价',
  freight: '费用',
  totalPrice: '总金额',
}
function logged(purchase: StoredPurchase) {
  const { freight, totalPrice } = purchaseFigures(purchase)
  const lines = purchaseProducts.by('purchaseid', purchase.id)
  const products = lines.map(({ productCname, count, unitCname }) => `${productCname} ${count}${unitCname}`)
  const prices = lines.map(({ productCname, price }) => `${productCname} ${price}`).sort()
  return { ...purchase, products, prices, freight, totalPrice }
}

type Sent = Record<string, unknown>

/** What an approver agrees to. */
const agreed = (purchase: StoredPurchase) =>
  [
    valuesOf([purchase], 'supplierid', 'currency', 'exchangeRate', 'paymentCname', 'payday', 'propay', 'paymentDetail'),
    valuesOf(
      purchaseProducts.by('purchaseid', purchase.id),
      'offerProductid',
      'product_id',
      'count',
      'beishu',
      'price',
      'vatrate',
      'deliveryDate',
    ),
    valuesOf(purchaseCosts.by('purchaseid', purchase.id), 'cname', 'money'),
  ].join()

/** In the unit that was sold. Parts of a kit wait by themselves. */
function waitingFor(order: StoredOfferLine, { is_bom, product_id, xiaoshoubeishu }: typeof emptyPurchaseLine) {
  const waits = is_bom
    ? (partsToBuy(order).find((part) => part.product_id === product_id)?.remaining_num ?? 0)
    : (order.amount - offerLineFigures(order).purchaseCount) * order.beishu
  return Math.max(0, roundFloat(waits / (xiaoshoubeishu || 1)))
}

function readLine(sent: Sent, own: readonly StoredPurchaseLine[]) {
  const line = parseForm(emptyPurchaseLine, sent)
  const order = offerProducts.get(line.offerProductid)
  if (!products.get(line.product_id) || (line.offerProductid && !order)) refuse('产品不存在或已被删除')
  const former = own.find(({ id }) => id === Number(sent.id))
  return {
    ...line,
    id: former?.id,
    // A colleague may have bought the same since the editor read it.
    ...(order && !(former && isBoughtLine(former)) && { waitPurchaseCount: waitingFor(order, line) }),
    // A draft's price may be open: 0 would pass for one once it is handed in.
    price: parseForm({ price: null as number | null }, sent).price as number,
  }
}

/** Lines whose goods are announced, dispatched or in stock must stay. */
function checkGone(own: readonly PurchaseLine[], lines: Pick<PurchaseLine, 'id'>[]) {
  const used = [deliveryNoticeProducts, dispatchProducts, stockMoves] as const
  const gone = own.filter(({ id }) => !lines.some((line) => line.id === id))
  const needed = gone.find(({ id }) =>
    used.some((rows) => rows.find(({ purchaseproductid }) => purchaseproductid === id)),
  )
  if (needed) refuse('产品{}已有到货、发货或入库记录，不能删除', needed.productCname)
}

/** Nobody can have ordered less than has come. */
function checkCame(own: readonly StoredPurchaseLine[], lines: Pick<PurchaseLine, 'id' | 'count' | 'beishu'>[]) {
  for (const line of own) {
    const now = lines.find(({ id }) => id === line.id)
    const { dispatchCount, batchCount } = purchaseLineFigures(line)
    const came = roundFloat((dispatchCount + batchCount) * line.beishu)
    if (now && roundFloat(now.count * now.beishu) < came)
      refuse('产品{}已发货或入库{}，采购数量不能更少', line.productCname, roundFloat(came / now.beishu))
  }
}

function readHead(
  sent: Sent,
  stored: StoredPurchase | undefined,
  lines: Pick<PurchaseLine, 'offerProductid'>[],
  { user }: Call,
) {
  const head = parseForm(emptyPurchase, sent)
  const number = head.purchaseCode.trim() || stored?.purchaseCode
  if (number && purchases.find((other) => other.purchaseCode === number && other.id !== stored?.id)) {
    refuse('单号{}已被使用', number)
  }
  const orders = lines.flatMap(
    ({ offerProductid }) => offers.get(offerProducts.get(offerProductid)?.offer_id)?.offer_number ?? [],
  )
  // A draft may have none yet.
  const supplier = head.supplierid ? supplierOf(head.supplierid).name : undefined
  return {
    ...head,
    purchaseCode: number ?? documentNumber('purchase', { user, supplier, orders: [...new Set(orders)] }),
  }
}

/** In the base currency, per standard unit. */
const costIn = (purchase: Pick<StoredPurchase, 'exchangeRate'>, { price, beishu }: StoredPurchaseLine) =>
  roundFloat(numMul([price, purchase.exchangeRate], 4) / (beishu || 1))

/** Goods in stock take a corrected price, if their batch holds nothing else and nobody has given it another one. */
function followPrices(former: StoredPurchase, own: readonly StoredPurchaseLine[]) {
  const purchase = purchases.get(former.id)!
  for (const line of own) {
    const now = purchaseProducts.get(line.id)
    if (!now) continue
    const [before, after] = [costIn(former, line), costIn(purchase, now)]
    if (before === after) continue
    for (const id of new Set(stockMoves.by('purchaseproductid', line.id).map(({ warebatchid }) => warebatchid))) {
      const { price, rebatePrice } = warebatches.get(id)!
      const came = stockMoves.by('warebatchid', id).filter(({ num, type }) => num > 0 && type !== '退货入库')
      const isOwn = came.every(({ purchaseproductid }) => purchaseproductid === line.id)
      if (isOwn && Math.abs(price - before) < 0.0001)
        priceBatch(id, { price: after, rebatePrice: rebatePrice === price ? after : rebatePrice })
    }
  }
}

/** Refuses what can't be stored. */
function check(call: Call) {
  const { purchase: sent, list = [], isDraft, approveUserid } = call.args
  const stored = sent.id ? visiblePurchase(call, sent.id) : undefined
  const own = stored ? purchaseProducts.by('purchaseid', stored.id) : []
  const lines = (list as Sent[]).map((line) => readLine(line, own))
  checkGone(own, lines)
  checkCame(own, lines)
  const able = approversFor('purchase', call.user).approveUserList.some(({ id }) => id === Number(approveUserid))
  if (!isDraft && !able) refuse('请选择审核人')
  const head = readHead(sent, stored, lines, call)
  if (!isDraft && !(head.exchangeRate > 0)) refuse('请输入正确的汇率')
  if (stored && head.supplierid !== stored.supplierid && isUsed(stored))
    refuse('此采购单已有到货、发货、入库或付款记录，不能更换供应商')
  return { stored, own, head, lines }
}

/** Refuses nothing any more: all of it is stored, or nothing. */
function store({ stored, own, head, lines }: ReturnType<typeof check>, { args, user }: Call): StoredPurchase {
  const { costlist = [], commentlist = [] } = args
  const former = stored && logged(stored)
  const purchase = purchases.save({
    ...(stored ?? { user_id: user.id, createTime: dayjs().unix(), approveState: approvalStates.draft }),
    ...head,
    approved: stored?.approveState === approvalStates.passed || stored?.approved,
  } satisfies Omit<StoredPurchase, 'id'>)
  const { id } = purchase
  // They are added anew with their ids, so that they stand in the order in which they came.
  purchaseProducts.remove(own.map((line) => line.id))
  for (const line of lines) purchaseProducts.add({ ...line, purchaseid: id })
  const known = purchaseCosts.by('purchaseid', id).map((cost) => cost.id)
  purchaseCosts.remove(known)
  for (const cost of costlist as Sent[]) {
    const own = known.find((one) => one === Number(cost.id))
    purchaseCosts.add({ ...parseForm(emptyPurchaseCost, cost), id: own, purchaseid: id })
  }
  if (stored) followPrices(stored, own)
  for (const { content = '', file = null } of stored ? [] : (commentlist as PurchaseNote[])) {
    purchaseNotes.add({ purchaseid: id, content, file, createTime: dayjs().unix() })
  }
  if (former) logChanges('purchase', [former, logged(purchase)], loggedFields, user)
  return purchase
}

/** Merchandisers who have planned the shipment of goods learn that their supplier delivers on another day. */
function tellShippers({ own, lines }: ReturnType<typeof check>, call: Call) {
  const moved = own.filter((line) =>
    lines.some(({ id, deliveryDate }) => id === line.id && deliveryDate !== line.deliveryDate),
  )
  const ordered = moved.flatMap(({ offerProductid }) => offerProducts.get(offerProductid) ?? [])
  for (const [order, own] of groupsOf(ordered, ({ offer_id }) => offer_id))
    notifyAboutOffer(order, shippersOf(own), '{}{}的供应商交货期有修改，请核对出运单', 'orderChanged', call)
}

/** Lays it before its approver, unless he has agreed to the same or has it already. */
function handIn(purchase: StoredPurchase, former: string | undefined, call: Call) {
  const { id, approveState } = purchase
  const { isDraft, approveUserid } = call.args
  const changed = agreed(purchase) !== former
  const { approver, stays } = approverOnResubmit('purchase', id, approveUserid, changed)
  if (!isDraft && (stays || (!changed && approveState === approvalStates.passed))) return
  withdraw('purchase', id)
  if (isDraft) purchases.save({ id, approveState: approvalStates.draft })
  else submit('purchase', id, approver, call)
}

actions({
  'purchase/beforeAddInit': ({ user }) =>
    data({
      approveUser: approversFor('purchase', user),
      fahuolist: shippers.rows,
      paymentList: paymentTerms.rows,
      currencylist: currencyList(),
      feiyonglist: orgCosts.rows,
      orgset: orgset(),
    }),

  'purchase/save'(call) {
    call.need('buy')
    const checked = check(call)
    const former = checked.stored && agreed(checked.stored)
    const isBoughtAlready = checked.own.some(isBoughtLine)
    const purchase = store(checked, call)
    if (isBoughtAlready) tellShippers(checked, call)
    handIn(purchase, former, call)
    return data({ id: purchase.id })
  },
})
