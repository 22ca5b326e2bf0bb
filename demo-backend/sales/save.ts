/*
 * Saves an offer or order with its lines, costs and first notes, then decides its approval state.
 * `offer/save` runs `check` first, which refuses bad input while the records still hold the old
 * state. Before `store` overwrites that state, the handler collects what depends on it: the
 * approved values, the delays, and the buyers and shippers to tell. After the write,
 * `submitOrApprove` compares the new offer with the approved values and either starts the order or
 * updates its shipments. Notices go out last. A step that compares old with new must therefore
 * keep its place before `store`.
 */
import { toStandardUnits } from '../../src/foundation/util/decimals'
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import { isApproved, isOrder, offerStates, progressStates } from '../../src/foundation/util/stateCodes'
import type { Offer, OfferCost, OfferLine, OfferNote } from '../../src/sales/sales.types'
import { actions, data, refuse, type Call } from '../actions'
import { countries } from '../countries'
import { visibleCompany } from '../customers/access'
import { approvalsOf, notifyAboutOffer, submit, withdrawApproval } from '../flow/approvals'
import { checkBooksOpen, isInForce, valuesOf } from '../flow/books'
import { isBoughtLine } from '../flow/boughtAndSent'
import { logChanges } from '../flow/changes'
import { delaysOf, tellOfDelay } from '../flow/delays'
import { goodsForm, labelsOf, parseForm } from '../flow/forms'
import { seesFigure, visibleFigures } from '../flow/goods'
import { buyersOf, renumberOnShipments, shippersOf, startOrder, updateShipmentsOf } from '../flow/moves'
import {
  claims,
  offerCosts,
  offerNotes,
  offerProducts,
  offers,
  products,
  purchaseProducts,
  waybillProducts,
  type StoredOffer,
  type StoredOfferLine,
  type StoredPurchaseLine,
} from '../flow/records'
import { offerFigures, offerLineFigures, purchaseLineFigures, typedLabels } from '../flow/sums'
import { documentNumber, paymentTerms } from '../flow/terms'
import { merchandisers } from '../people'
import { orgset } from '../seed/organisation'
import { now } from '../time'
import { readIn } from '../wording'
import { ownOffer } from './editor'
import { purchaseInBase } from './prices'
import { approvedValues, review, type ApprovedValues } from './review'

/** The fields that the editor saves. */
export const emptyOffer = {
  offer_number: '',
  offerCode2: '',
  company_id: 0,
  companyName: '',
  contactName: '',
  contactPhone: '',
  contactEmail: '',
  label: '',
  headid: 0,
  currencyEname: '',
  exchange_rate: 0,
  market: '',
  transportWay: '',
  priceTerm: '',
  destination_country_id: 0,
  shipping_port: '',
  destination_port: '',
  piid: null as number | null,
  picode: '',
  effective_day: null as number | null,
  delivery: 0,
  paymentCname: '',
  paymentEname: '',
  payday: 0,
  payment_detail: '',
  commission: null as number | null,
  commission_name: '',
  mark: '',
  remark: '',
}
/**
 * The line fields taken over as the client sends them. `readLine` spreads them first and then sets
 * price, purchase price, price term and `noPurchase` by rules of their own, so those win over a
 * field of the same name here.
 */
export const emptyOfferLine = {
  ...goodsForm,
  price_type: 1,
  img: '',
  amount: 0,
  deliveryDate: '',
  vatrate: 0,
  rebaterate: 0,
  exportrate: 0,
  commendPrice: '',
  remark: '',
  purchaseRemark: '',
}
/**
 * Holds only the sales side of a cost. `merid`, `mermoney`, `merremark` and `confirmTime` are left
 * out, so a client can't set them; `storeCosts` takes them from the stored cost or resets them.
 */
export const emptyOfferCost = { cname: '', ename: '', salemoney: 0, saleremark: '' }

/** The fields that the change log of an offer covers, with their labels. */
export const loggedFields = {
  ...labelsOf(
    emptyOffer,
    {
      companyName: '客户名',
      market: '市场',
      effective_day: '有效期(天)',
      delivery: '交货期(天)',
      mark: '产品唛头',
    },
    {
      unlogged: [
        'company_id',
        'contactPhone',
        'contactEmail',
        'headid',
        'destination_country_id',
        'piid',
        'paymentEname',
        'commission_name',
      ],
    },
  ),
  mers: '跟单',
  products: '产品',
  prices: '单价',
  total_money: '总金额',
}

/**
 * Gives a snapshot for the change log. `store` calls it once before the write and once after it,
 * and `logChanges` gets both.
 */
const loggedValues = ({ id }: StoredOffer) =>
  readIn('zh', () => {
    // Reads the offer again by its id and doesn't use the argument's values, so the result depends
    // on when the function is called.
    const offer = offers.get(id)!
    const lines = offerProducts.by('offer_id', id)
    const nameOf = (line: StoredOfferLine) => `${nameWithCode(line)} ${line.productType}`
    const products = lines.map((line) => `${nameOf(line)} × ${line.amount} ${line.unitEname}`)
    // Sorted, so that moving lines around doesn't look like a change of prices. `products` keeps
    // the order of the lines.
    const prices = lines.map((line) => `${nameOf(line)} ${line.price}`).sort()
    return { ...offer, ...offerFigures(offer), products, prices }
  })

/** A line or cost as the client has sent it, not checked yet. */
type Sent = Record<string, unknown>

/** The values that an order's accounting depends on, as a text for comparing. */
const accountingBasis = (
  head: Pick<Offer, 'currencyEname' | 'exchange_rate' | 'market'>,
  lines: readonly Partial<OfferLine>[],
  costs: readonly object[],
) =>
  [
    valuesOf([head], 'currencyEname', 'exchange_rate', 'market'),
    valuesOf(lines, 'id', 'product_id', 'amount', 'beishu', 'price', 'purchase', 'vatrate', 'rebaterate', 'exportrate'),
    valuesOf(
      costs.map((cost) => parseForm(emptyOfferCost, cost)).filter(({ salemoney }) => salemoney),
      'salemoney',
    ),
  ].join()

/** Fields of an order that its shipments have copied: destination, transport and payment. */
const shipmentFields = [
  'destination_country_id',
  'shipping_port',
  'destination_port',
  'transportWay',
  'priceTerm',
  'paymentCname',
  'payday',
  'payment_detail',
  'mark',
] as const
/** Fields of a line that buyers depend on. */
const buyerFields = ['amount', 'deliveryDate', 'purchaseRemark'] as const

/**
 * Checks the head and fills in what the client may not decide or didn't send. For a new offer
 * `stored` is undefined.
 */
function readHead(sent: Partial<Offer>, stored: StoredOffer | undefined, call: Call) {
  const head = parseForm(emptyOffer, { ...sent, label: typedLabels(sent.label ?? '') })
  // Access is checked only when the customer changes: an offer can still be saved with the
  // customer it already has.
  if (head.company_id && head.company_id !== stored?.company_id) visibleCompany(call, head.company_id)
  // An empty or blank number keeps the stored one. For a new offer it stays undefined, and
  // `documentNumber` supplies one below.
  const number = head.offer_number.trim() || stored?.offer_number
  if (number && offers.find((other) => other.offer_number === number && other.id !== stored?.id)) {
    refuse('单号{}已被使用', number)
  }
  // The type is fixed once the offer is stored, whatever is sent. A new offer needs 1, 2 or 3; "2"
  // as text works too, and anything else is refused.
  const type = stored?.type ?? ([1, 2, 3] as const).find((known) => known === Number(sent.type)) ?? refuse('参数错误')
  const country = countries.find(({ id }) => id === head.destination_country_id)?.code
  const term = paymentTerms.find(({ cname }) => cname === head.paymentCname)
  // The order of the spreads matters: the stored commission has to come after `head`, or a user
  // who can't see it would overwrite it with what his editor sent. If the payment term is no
  // longer in the list, the offer keeps its earlier `paymentNeedApprove`.
  return {
    ...head,
    ...(stored && !seesFigure(call.user, 'commission') && { commission: stored.commission }),
    type,
    offer_number: number ?? documentNumber(`offer${type}`, { user: call.user, country }),
    paymentNeedApprove: term?.needApprove ?? stored?.paymentNeedApprove ?? 0,
    gmt_modified: now(),
  }
}

/**
 * Checks and completes a sent line: hidden prices, and fields that the editor doesn't send, come from the stored line
 * or the product.
 */
function readLine(
  sent: Sent,
  sort: number,
  storedLines: readonly OfferLine[],
  { user }: Call,
): Omit<OfferLine, 'offer_id'> {
  const product = products.get(sent.product_id) ?? refuse('产品不存在或已被删除')
  // Only lines of this offer are searched. A missing id, or one from another offer, finds nothing,
  // and the line is then stored as a new one.
  const stored = storedLines.find(({ id }) => id === Number(sent.id))
  // A stored line is the base as a whole, so fields that the editor doesn't send survive the save.
  // A new line starts with the product's purchase price, profit and cost.
  const base = stored ?? {
    purchase: purchaseInBase(product),
    basicProfit: product.basic_profit ?? 0,
    finishedCost: product.production_cost ?? 0,
  }
  // Null and a missing value both count as not sent, but 0 counts as sent. Without the check for
  // visibility, a user who doesn't see purchase prices could overwrite them.
  const isPriceSent = visibleFigures(user).purchaseVisible && (sent.purchase ?? undefined) !== undefined
  // There are three cases: a sent price is parsed with its currency, an unsent one comes from the
  // stored line, and a new line without a price falls back to `base.purchase`.
  const priceSource = isPriceSent ? parseForm({ purchase: null as number | null, purchaseCurrency: '' }, sent) : stored
  // The purchase price goes through `purchaseInBase`, so `purchaseCurrency` must be set to the
  // basic currency with it. Keeping the sent currency would label the converted amount wrongly.
  return {
    ...base,
    ...parseForm(emptyOfferLine, sent),
    // A draft's price may be missing. Don't store 0: the goods would be free once the offer is submitted.
    price: parseForm({ price: null as number | null }, sent).price as number,
    id: stored?.id,
    sort,
    price_term: String(sent.priceTerms ?? ''),
    purchase: priceSource ? purchaseInBase(priceSource) : base.purchase,
    purchaseCurrency: orgset().basicCurrency,
    noPurchase: Number(sent.purchaseState) === progressStates.needless ? 1 : 0,
  }
}

/** Refuses to delete lines that were bought or put on a shipment, or to reduce them below the planned quantity. */
function checkRemovedGoods(
  storedLines: readonly StoredOfferLine[],
  lines: Pick<OfferLine, 'id' | 'amount' | 'beishu'>[],
) {
  // A stored line counts as deleted when none of the sent lines has its id. A single bought
  // purchase line or any shipment line is enough to block the deletion.
  const usedLine = storedLines.find(
    ({ id }) =>
      !lines.some((line) => line.id === id) &&
      (purchaseProducts.by('offerProductid', id!).some(isBoughtLine) ||
        waybillProducts.by('offerProductid', id!).length),
  )
  if (usedLine) refuse('产品{}已采购或已安排出运，不能删除', nameWithCode(usedLine))
  // The limit is the smaller of the planned and the stored quantity. With 100 on the line and 120
  // planned, saving 100 again passes, but 99 in the same unit is refused. Both sides are compared
  // in standard units, because `beishu` may have changed too. New lines have no stored line and
  // are skipped.
  for (const { id, amount, beishu } of lines) {
    const line = storedLines.find((stored) => stored.id === id)
    const planned = line ? offerLineFigures(line).waybillCount : 0
    if (line && toStandardUnits(amount, beishu) < toStandardUnits(Math.min(planned, line.amount), line.beishu))
      refuse('产品{}已安排出运{}，数量不能更少，请先修改出运单', nameWithCode(line), planned)
  }
}

function storeCosts(offer_id: number, list: Sent[]) {
  const storedCosts = offerCosts.by('offer_id', offer_id)
  // Replaces the merchandiser's confirmation when the charged amount changes. With `salemoney` 100
  // and `mermoney` 120 stored, sending 100 or 120 keeps the confirmation, while 110 resets it to
  // these values.
  const unconfirmed: Pick<OfferCost, 'merid' | 'mermoney' | 'merremark' | 'confirmTime'> = {
    merid: 0,
    mermoney: null,
    merremark: '',
    confirmTime: '',
  }
  const sentIds = list.map((sent) => {
    const stored = storedCosts.find(({ id }) => id === Number(sent.id))
    const cost = parseForm(emptyOfferCost, sent)
    // If the salesperson now charges the confirmed amount, the cost stays confirmed.
    const confirmation = stored && [stored.salemoney, stored.mermoney].includes(cost.salemoney) ? stored : unconfirmed
    return offerCosts.save({ ...confirmation, ...cost, offer_id, id: stored?.id } satisfies OfferCost).id
  })
  // Keep costs that the merchandiser has added: the editor doesn't send them.
  const removed = storedCosts.filter(
    ({ id, salemoney, confirmTime }) => !sentIds.includes(id) && (salemoney || !confirmTime),
  )
  // An unsent cost with `salemoney` 0 and a `confirmTime` stays. With an amount in `salemoney` it
  // is removed, confirmed or not.
  offerCosts.remove(removed.map(({ id }) => id))
}

/** Checks the whole offer before anything is stored. */
function check(call: Call) {
  const { offer: sent, productlist = [], costlist = [] } = call.args
  // `ownOffer` comes before all other checks of an existing offer. Without an id the offer is new,
  // and the comparisons with a stored state below are skipped.
  const stored = sent.id ? ownOffer(call, sent.id) : undefined
  const storedLines = stored ? offerProducts.by('offer_id', stored.id) : []
  const lines = (productlist as Sent[]).map((line, sort) => readLine(line, sort, storedLines, call))
  checkRemovedGoods(storedLines, lines)
  const head = readHead(sent, stored, call)
  if (stored) {
    // The books matter only if a value in `accountingBasis` differs, so a new remark can be saved
    // without this check. Costs with `salemoney` 0 are left out on both sides; otherwise the
    // merchandiser's own costs, which the editor doesn't send, would look like a change.
    if (
      accountingBasis(stored, storedLines, offerCosts.by('offer_id', stored.id)) !==
      accountingBasis(head, lines, costlist)
    )
      checkBooksOpen({ offer_id: stored.id })
    const isOther = head.company_id !== stored.company_id
    const isShipped = storedLines.some(({ id }) => waybillProducts.by('offerProductid', id).length)
    if (isShipped && (isOther || head.currencyEname !== stored.currencyEname))
      refuse('此订单已安排出运，不能更换客户或币种')
    // The receipts came from the previous customer.
    if (isOther && claims.by('offer_id', stored.id).length) refuse('此订单已有收款，请先取消认领再更换客户')
  }
  return { stored, storedLines, head, lines }
}
/**
 * Carries the old and the new state side by side: `stored` and `storedLines` as read before the
 * write, `head` and `lines` as they are going to be stored.
 */
type Checked = ReturnType<typeof check>

/** Stores a checked offer. Nothing is refused here, so that an offer is never stored in part. */
function store({ stored, storedLines, head, lines }: Checked, { args, user }: Call): StoredOffer {
  const { costlist = [], commentlist = [], isDraft } = args
  // Has to be taken before `offers.save`, because `loggedValues` reads the collections.
  const previous = stored && loggedValues(stored)
  // The defaults apply to a new offer only; a stored one keeps all fields that `head` doesn't
  // contain. `approved` can be true only for a stored offer that is in force and isn't saved as a
  // draft.
  const offer = offers.save({
    ...(stored ?? {
      user_id: user.id,
      mers: user.mers || merchandisers().join(),
      approve_state: offerStates.draft,
      gmt_create: now(),
      costFinish: 0,
      check_date: '',
      accountingQueryDate: '',
    }),
    ...head,
    approved: !isDraft && !!stored && isInForce(stored),
  } satisfies Omit<Offer, 'id'>)
  const { id } = offer
  // Add all lines again, with their old ids: the collection then keeps the user's order.
  offerProducts.remove(storedLines.map((line) => line.id))
  for (const line of lines) offerProducts.add({ ...line, offer_id: id })
  storeCosts(id, costlist)
  if (stored && stored.offer_number !== offer.offer_number) renumberOnShipments(stored)
  // Must follow the lines and costs: the second snapshot reads them from the collections, and
  // earlier it would log the old products and totals.
  if (previous) logChanges('offer', [previous, loggedValues(offer)], loggedFields, user)
  // Notes are taken only with the first save. For a stored offer the sent `commentlist` is
  // ignored.
  for (const { content = '', allow2p, file = null, gmt_create = now() } of stored ? [] : (commentlist as OfferNote[])) {
    offerNotes.add({ offer_id: id, content, allow2p: allow2p ? 1 : 0, file, gmt_create })
  }
  return offer
}

/**
 * Submits the offer for approval, approves it or keeps its state. Returns the code of the client's message about this.
 */
function submitOrApprove(offer: StoredOffer, before: ApprovedValues | undefined, call: Call): string {
  const { isDraft, approveUserid, approvedesc } = call.args
  const { id } = offer
  // Looks for a pending submission by this user only. Its remark is reused if he types no new one,
  // and then doesn't count as a new note.
  const waiting = approvalsOf('offer', id).find(
    ({ state, submitUserid }) => state === 'waits' && submitUserid === call.user.id,
  )
  const note: string = approvedesc || waiting?.submitRemark || ''
  // A draft skips the review. Its `keepsApproval` is undefined, so the next step withdraws the
  // approval.
  const { state, code, approver, keepsApproval } = isDraft
    ? { state: offerStates.draft, code: '0' }
    : review(offer, { before, chosen: approveUserid, hasNewNote: note !== (waiting?.submitRemark ?? '') }, call.user)
  if (!keepsApproval) withdrawApproval('offer', id)
  // When the offer is submitted anew, the state isn't saved here but left to `submit`. In all
  // other cases the reviewed state is written directly.
  if (state === offerStates.waits && !keepsApproval) submit('offer', id, approver, call, note)
  else offers.save({ id, approve_state: state })
  // Tests the state from the review, because `offer` was read before that state was saved. A fresh
  // approval starts the order; one that outlived the change only updates the shipments.
  if (isOrder(offer) && isApproved({ approve_state: state })) {
    if (keepsApproval) updateShipmentsOf(offer, call)
    else startOrder(offer, call)
  }
  return code
}

/** The buyers and shippers who have to be told about changed quantities, dates, shipping marks or destinations. */
function peopleToTell({ stored, storedLines, head, lines }: Checked) {
  // The delivery time belongs to the head but affects every line, so a change of it marks all
  // lines that remain. Deleted and new lines are in neither list, since both look for the same id
  // before and after.
  const isOtherDelivery = stored && stored.delivery !== head.delivery
  const changed = storedLines.filter((line) =>
    lines.some(
      (next) =>
        next.id === line.id &&
        (isOtherDelivery || valuesOf([next], ...buyerFields) !== valuesOf([line], ...buyerFields)),
    ),
  )
  const isShippedOtherwise = stored && valuesOf([stored], ...shipmentFields) !== valuesOf([head], ...shipmentFields)
  // Compares standard units, unlike `changed`, which looks at the plain `amount`. A new amount and
  // `beishu` that come to the same quantity are news for the buyers but not for the shippers.
  const replanned = storedLines.filter((line) =>
    lines.some(
      ({ id, amount, beishu, deliveryDate }) =>
        id === line.id &&
        (isOtherDelivery ||
          deliveryDate !== line.deliveryDate ||
          toStandardUnits(amount, beishu) !== toStandardUnits(line.amount, line.beishu)),
    ),
  )
  const isComing = (line: StoredPurchaseLine) => purchaseLineFigures(line).shengyushuliang > 0
  // A new shipping mark concerns only lines with a purchase whose `shengyushuliang` is above 0.
  const withOldMarks =
    stored && stored.mark !== head.mark
      ? storedLines.filter(({ id }) => purchaseProducts.by('offerProductid', id).some(isComing))
      : []
  return {
    buyers: buyersOf([...changed, ...withOldMarks]),
    shippersForTerms: isShippedOtherwise ? shippersOf(storedLines) : [],
    shippersForGoods: shippersOf(replanned),
  }
}

actions({
  'offer/save'(call) {
    const checked = check(call)
    const { stored } = checked
    // Undefined for a new offer, which also switches off the notice about added costs at the end.
    const before = stored && approvedValues(stored)
    const { buyers, shippersForTerms, shippersForGoods } = peopleToTell(checked)
    const delays = delaysOf(stored)
    const offer = store(checked, call)
    const code = submitOrApprove(offer, before, call)
    notifyAboutOffer(offer.id, buyers, '{}{}的产品数量、交货期、唛头或采购备注有修改', 'orderChanged', call)
    notifyAboutOffer(
      offer.id,
      shippersForTerms,
      '{}{}的目的地、唛头、交货或付款条件有修改，请核对出运单',
      'orderChanged',
      call,
    )
    notifyAboutOffer(offer.id, shippersForGoods, '{}{}的产品数量或交货期有修改，请核对出运单', 'orderChanged', call)
    for (const [shipment, delay] of delays) tellOfDelay(shipment, call, delay)
    // An earlier negative total counts as 0. Going from -50 to 0 tells nobody, because nothing is
    // charged on top; going from -50 to 20 does.
    if (before && offerFigures(offer).saleTotalCost > Math.max(0, before.saleTotalCost))
      notifyAboutOffer(offer.id, shippersOf(checked.storedLines), '{}{}加收了费用，请核对出运单', 'orderChanged', call)
    // The client knows the id of a stored offer already, so it gets the bare code. Only a new
    // offer returns its id as well.
    return data(stored ? code : { id: offer.id, code })
  },
})
