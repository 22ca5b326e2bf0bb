import dayjs from 'dayjs'
import { endDecimals, fromStandardUnits, toStandardUnits } from '../../src/foundation/util/decimals'
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import { approvalStates } from '../../src/foundation/util/stateCodes'
import type { PurchaseLine, PurchaseNote } from '../../src/purchasing/purchasing.types'
import { actions, data, refuse, type Call } from '../actions'
import { visiblePurchase } from '../flow/access'
import { doneOf, roundFloat } from '../flow/amounts'
import { approverOnResubmit, approversFor, submit, withdrawApproval } from '../flow/approvals'
import { valuesOf } from '../flow/books'
import { boughtParts, deliveredOf, isBoughtLine } from '../flow/boughtAndSent'
import { logChanges } from '../flow/changes'
import { goodsForm, labelsOf, parseForm } from '../flow/forms'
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
  type StoredOfferLine,
  type StoredPurchase,
  type StoredPurchaseLine,
} from '../flow/records'
import { leftToBuy, partsToBuy } from '../flow/goodsToBuy'
import { purchaseFigures } from '../flow/sums'
import { currencyList, documentNumber, orgCosts, paymentTerms, shippers } from '../flow/terms'
import { readIn } from '../wording'
import { orgset } from '../seed/organisation'
import { checkCosts, correctStockPrices } from './costs'
import { tellOfLateGoods } from './lateGoods'
import { isUsed } from './lists'
import { supplierOf } from './suppliers'

/** The fields that the editor sends. */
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

/** Fields in the log of changes, with their names. */
export const loggedFields = {
  ...labelsOf(
    emptyPurchase,
    { purchaseCode: '单号', contactPhone: '联系人手机' },
    {
      unlogged: ['supplierid', 'paymentEname', 'preQualitytestDateRemind'],
    },
  ),
  products: '产品',
  prices: '采购价',
  freight: '费用',
  totalPrice: '总金额',
}
const loggedValues = ({ id }: StoredPurchase) =>
  readIn('zh', () => {
    const purchase = purchases.get(id)!
    const { freight, totalPrice } = purchaseFigures(purchase)
    const lines = purchaseProducts.by('purchaseid', id)
    const products = lines.map((line) => `${nameWithCode(line)} ${line.count}${line.unitCname}`)
    const prices = lines.map((line) => `${nameWithCode(line)} ${endDecimals(line.price)}`).sort()
    return { ...purchase, products, prices, freight, totalPrice }
  })

type Sent = Record<string, unknown>

/** All values that need approval, as a text to compare: if one of them changes, the order has to be approved again. */
const valuesToApprove = (purchase: StoredPurchase) =>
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

/**
 * The quantity that a sales order's line still needs, in its unit; for a part of a kit, what is needed of that part.
 */
function countToBuy(order: StoredOfferLine, { is_bom, product_id, xiaoshoubeishu }: typeof emptyPurchaseLine) {
  const needed = is_bom
    ? (partsToBuy(order).find((part) => part.product_id === product_id)?.remaining_num ?? 0)
    : toStandardUnits(leftToBuy(order), order.beishu)
  return Math.max(0, fromStandardUnits(needed, xiaoshoubeishu))
}

function readLine(sent: Sent, storedLines: readonly StoredPurchaseLine[]) {
  const line = parseForm(emptyPurchaseLine, sent)
  const order = offerProducts.get(line.offerProductid)
  if (!products.get(line.product_id) || (line.offerProductid && !order)) refuse('产品不存在或已被删除')
  const previous = storedLines.find(({ id }) => id === Number(sent.id))
  return {
    ...line,
    id: previous?.id,
    // A colleague may have bought the same goods since the editor was opened.
    ...(order && !(previous && isBoughtLine(previous)) && { waitPurchaseCount: countToBuy(order, line) }),
    // Not 0 for a draft without a price, or the order could be submitted without one.
    price: parseForm({ price: null as number | null }, sent).price as number,
  }
}

/** Refuses to delete lines whose goods are announced, dispatched or in stock. */
function checkDeletedLines(storedLines: readonly PurchaseLine[], lines: Pick<PurchaseLine, 'id'>[]) {
  const laterRecords = [deliveryNoticeProducts, dispatchProducts, stockMoves] as const
  const deleted = storedLines.filter(({ id }) => !lines.some((line) => line.id === id))
  const needed = deleted.find(({ id }) =>
    laterRecords.some((rows) => rows.find(({ purchaseproductid }) => purchaseproductid === id)),
  )
  if (needed) refuse('产品{}已有到货、发货或入库记录，不能删除', nameWithCode(needed))
}

/** Refuses quantities below what was already dispatched or taken into stock. */
function checkQuantities(
  storedLines: readonly StoredPurchaseLine[],
  lines: Pick<PurchaseLine, 'id' | 'count' | 'beishu'>[],
) {
  for (const line of storedLines) {
    const changed = lines.find(({ id }) => id === line.id)
    const { dispatched, stocked } = deliveredOf(line)
    const received = roundFloat(dispatched + stocked)
    if (changed && doneOf(changed.count, changed.beishu, received) > changed.count)
      refuse('产品{}已发货或入库{}，采购数量不能更少', nameWithCode(line), fromStandardUnits(received, changed.beishu))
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
  // Drafts may have no supplier yet.
  const supplier = head.supplierid ? supplierOf(head.supplierid).name : undefined
  return {
    ...head,
    purchaseCode: number ?? documentNumber('purchase', { user, supplier, orders: [...new Set(orders)] }),
  }
}

/** Checks an order before it is stored, and refuses it if something is wrong. */
function check(call: Call) {
  const { purchase: sent, list = [], isDraft, approveUserid } = call.args
  const stored = sent.id ? visiblePurchase(call, sent.id) : undefined
  const storedLines = stored ? purchaseProducts.by('purchaseid', stored.id) : []
  const lines = (list as Sent[]).map((line) => readLine(line, storedLines))
  checkDeletedLines(storedLines, lines)
  checkQuantities(storedLines, lines)
  const mayApprove = approversFor('purchase', call.user).approveUserList.some(({ id }) => id === Number(approveUserid))
  if (!isDraft && !mayApprove) refuse('请选择审核人')
  const head = readHead(sent, stored, lines, call)
  if (!isDraft && !(head.exchangeRate > 0)) refuse('请输入正确的汇率')
  if (stored && head.supplierid !== stored.supplierid && isUsed(stored))
    refuse('此采购单已有到货、发货、入库或付款记录，不能更换供应商')
  checkCosts(stored, head, lines, !!isDraft)
  return { stored, storedLines, head, lines }
}

/** Stores a checked order. Don't refuse anything here: a part of the order would be stored already. */
function store({ stored, storedLines, head, lines }: ReturnType<typeof check>, { args, user }: Call): StoredPurchase {
  const { costlist = [], commentlist = [] } = args
  const previous = stored && loggedValues(stored)
  const purchase = purchases.save({
    ...(stored ?? { user_id: user.id, createTime: dayjs().unix(), approveState: approvalStates.draft }),
    ...head,
    approved: stored?.approveState === approvalStates.passed || stored?.approved,
  } satisfies Omit<StoredPurchase, 'id'>)
  const { id } = purchase
  // A former parts list was kept for parts that aren't bought any more.
  for (const { is_bom, offerProductid } of lines)
    if (is_bom && offerProducts.get(offerProductid)?.bill && !boughtParts(offerProductid).length)
      offerProducts.save({ id: offerProductid, bill: undefined })
  // Remove all lines and add them again with the same ids, to store them in the order of the request.
  purchaseProducts.remove(storedLines.map((line) => line.id))
  for (const line of lines) purchaseProducts.add({ ...line, purchaseid: id })
  const costIds = purchaseCosts.by('purchaseid', id).map((cost) => cost.id)
  purchaseCosts.remove(costIds)
  for (const cost of costlist as Sent[]) {
    const storedId = costIds.find((costId) => costId === Number(cost.id))
    purchaseCosts.add({ ...parseForm(emptyPurchaseCost, cost), id: storedId, purchaseid: id })
  }
  if (stored) correctStockPrices(stored, storedLines)
  for (const { content = '', file = null } of stored ? [] : (commentlist as PurchaseNote[])) {
    purchaseNotes.add({ purchaseid: id, content, file, createTime: dayjs().unix() })
  }
  if (previous) logChanges('purchase', [previous, loggedValues(purchase)], loggedFields, user)
  return purchase
}

/**
 * Sends the order to its approver, unless he has already approved the same values or still has to decide on them.
 * `valuesBefore`: the `valuesToApprove` before the change.
 */
function submitForApproval(purchase: StoredPurchase, valuesBefore: string | undefined, call: Call) {
  const { id, approveState } = purchase
  const { isDraft, approveUserid } = call.args
  const changed = valuesToApprove(purchase) !== valuesBefore
  const { approver, stays } = approverOnResubmit('purchase', id, approveUserid, changed)
  if (!isDraft && (stays || (!changed && approveState === approvalStates.passed))) return
  withdrawApproval('purchase', id)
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
    const valuesBefore = checked.stored && valuesToApprove(checked.stored)
    const isBoughtAlready = checked.storedLines.some(isBoughtLine)
    const purchase = store(checked, call)
    if (isBoughtAlready) tellOfLateGoods(checked.storedLines, call)
    submitForApproval(purchase, valuesBefore, call)
    return data({ id: purchase.id })
  },
})
