/*
 * Builds linked business documents for the seed data, from an order through purchase, arrival,
 * stock, shipment and dispatch to receipts, payments, invoices and rebates. Each function fills in
 * a whole record with its lines, lets the caller's values replace the defaults, and mostly returns
 * the stored records so that the next document can refer to them. Goods are copied from the
 * product, prices and quantities are converted between a line's unit and the standard unit, and
 * document numbers are derived from a key. Companies, products, suppliers and payment terms must
 * exist first. The caller keeps to the order of the documents, as later ones read figures from
 * earlier ones.
 */
import dayjs from 'dayjs'
import type { Receipt, PaymentRequest, PaymentTargetType } from '../../src/finance/finance.types'
import { approvalStates, offerStates, offerTypes, paymentStates } from '../../src/foundation/util/stateCodes'
import type { Offer, OfferCost, OfferLine } from '../../src/sales/sales.types'
import type { Purchase, PurchaseLine } from '../../src/purchasing/purchasing.types'
import type { Dispatch, Waybill } from '../../src/shipping/shipping.types'
import { companies, contactsOf } from '../customers/records'
import { countryByCode, countries } from '../countries'
import { roundFloat, sumOf } from '../flow/amounts'
import { approvals, type ApprovalKind, type ApprovalState } from '../flow/approvals'
import { openCosts } from '../flow/costShares'
import { moveStock } from '../flow/moves'
import {
  claims,
  collects,
  deliveryNoticeProducts,
  deliveryNotices,
  dispatches,
  dispatchProducts,
  invoiceProducts,
  invoices,
  offerCosts,
  offerProducts,
  offers,
  payapplies,
  payapplyTargets,
  products,
  productUnits,
  purchaseProducts,
  purchases,
  qualityCheckProducts,
  qualityChecks,
  rebates,
  rebateWaybills,
  supplierAccounts,
  supplierContacts,
  suppliers,
  warebatches,
  waybillFees,
  waybillProducts,
  waybills,
  type StoredBatch,
  type StoredDispatchLine,
  type StoredOffer,
  type StoredOfferLine,
  type StoredProduct,
  type StoredPurchase,
  type StoredPurchaseLine,
  type StoredWaybill,
  type StoredWaybillLine,
} from '../flow/records'
import { waybillFigures } from '../flow/shipments'
import { offerFigures, offerLineFigures, unitCostOf } from '../flow/sums'
import { orgCosts, paymentTerms, rateOf } from '../flow/terms'
import { now, today } from '../time'

/**
 * Functions that add documents to the example records, such as orders, purchases and shipments. All fields have a
 * sensible value; `given` replaces some of them for a special case.
 */

export const unix = (time: string) => dayjs(time).unix()
/**
 * Expects a time that begins with the year, month and day, as `after` returns it, and cuts off the
 * rest.
 */
export const day = (time: string) => time.slice(0, 10)
/** The time `days` after another one. */
export const after = (time: string, days: number) => dayjs(time).add(days, 'day').format('YYYY-MM-DD HH:mm:ss')

/**
 * The number of a document: the day, and three digits that follow from its `key`. It stays the same when other
 * documents are added. If another document of that day has the same digits, the next free ones.
 */
function numbered(prefix: string, time: string, key: string, isTaken: (number: string) => unknown): string {
  // Each character multiplies the sum by 31 and adds its code, modulo 900. The key "AB" gives 65,
  // then 65 × 31 + 66 = 2081, which leaves 281; with 100 added, the number ends in 381.
  let digits = 0
  // Iterating a string goes by whole code points, so `codePointAt(0)` reads each character in
  // full.
  for (const sign of key) digits = (digits * 31 + sign.codePointAt(0)!) % 900
  const begin = prefix + day(time).slice(2).replaceAll('-', '')
  // Counts up and wraps from 999 to 100, so the number keeps three digits. The loop needs a free
  // number to end: one prefix can have at most 900 documents a day. Which of two clashing keys
  // moves on depends on the order in which they are added.
  while (isTaken(`${begin}${100 + digits}`)) digits = (digits + 1) % 900
  return `${begin}${100 + digits}`
}

/**
 * Renames a product's fields to those of a document line. The line gets a copy, so it holds the
 * product as it was at that time. Missing measures become 0. The product's `id` is taken out of
 * the rest because the line has an id of its own.
 */
const goodsOf = ({ id, ...product }: StoredProduct) => ({
  product_id: id,
  productCname: product.cname,
  productEname: product.ename,
  productType: product.model_number,
  specification: product.standard,
  attribute: product.attribute,
  materialCode: product.productCode,
  pack_name: product.pack_name,
  packNum: product.packNum ?? 0,
  length: product.length ?? 0,
  width: product.width ?? 0,
  height: product.height ?? 0,
  netweight: product.netweight ?? 0,
  weight: product.weight ?? 0,
})
/** The product's unit that contains `beishu` standard units. */
const unitOf = ({ id, unitCname, unitEname }: StoredProduct, beishu = 1) => {
  // If no unit has this factor, as is usual for 1, the names of the product's own unit are used,
  // while `beishu` is kept as asked for.
  const larger = productUnits.by('productid', id).find((unit) => unit.beishu === beishu)
  return { unitCname: larger?.cname ?? unitCname, unitEname: larger?.ename ?? unitEname, beishu }
}

/** The ports for cities that have no container port. */
const ports: Record<string, string> = {
  Lyon: 'Le Havre',
  Bologna: 'Ravenna',
  Porto: 'Leixões',
  Brno: 'Hamburg',
  Graz: 'Koper',
  Basel: 'Rotterdam',
  Guadalajara: 'Manzanillo',
  Curitiba: 'Paranaguá',
  Rosario: 'Buenos Aires',
  Arequipa: 'Callao',
  Medellín: 'Cartagena',
  'Chiang Mai': 'Laem Chabang',
  Pune: 'Nhava Sheva',
}

/** Adds a request to approve a document. It was decided a day later, unless it still waits. */
export const addApproval = (
  kind: ApprovalKind,
  targetid: number,
  [submitUserid, approveUserid]: [submitter: number, approver: number],
  createTime: string,
  state: ApprovalState = 'passed',
) =>
  approvals.add({
    kind,
    targetid,
    submitUserid,
    approveUserid,
    createTime,
    state,
    approveTime: state === 'waits' ? '' : [after(createTime, 1), now()].sort()[0],
    submitRemark: '',
    remark: state === 'refused' ? '价格需要重新核算' : '',
  })

// ---- Sales

type OrderLine = Partial<OfferLine> & Pick<OfferLine, 'product_id' | 'amount'>

/** Adds an order, or with another `type` a quotation or PI. */
export function addOrder(
  key: string,
  given: Partial<Offer> & Pick<Offer, 'company_id' | 'gmt_create'>,
  lines: OrderLine[],
  costs: Partial<OfferCost>[] = [],
): StoredOffer {
  // The company must exist. Its first contact is optional, and without one the contact fields stay
  // empty.
  const company = companies.get(given.company_id)!
  const [contact] = contactsOf(company.id)
  const { type = 3, gmt_create, currencyEname = 'USD', paymentCname = '电汇30%定金' } = given
  // A payment name that isn't among the terms leaves `term` undefined, and reading its fields
  // below throws.
  const term = paymentTerms.find(({ cname }) => cname === paymentCname)!
  // An inland city is replaced by its port, so Lyon becomes Le Havre. Any other `firstArea` is
  // itself taken as the port.
  const destination_port = ports[company.firstArea ?? ''] ?? company.firstArea ?? ''
  const exchange_rate = given.exchange_rate ?? rateOf(currencyEname)
  // `given` is spread last and replaces any default, even derived ones. The order counts as passed
  // by default, but no approval request is added for it here; a caller who wants one calls
  // `addApproval`.
  const offer = offers.add({
    type,
    offer_number: numbered(
      { 1: 'QT', 2: 'PI', 3: 'SO' }[type],
      gmt_create,
      key,
      (number) => offers.by('offer_number', number).length,
    ),
    offerCode2: '',
    companyName: company.name,
    contactName: contact?.name ?? '',
    contactPhone: contact?.phone ?? '',
    contactEmail: contact?.email ?? '',
    headid: 1,
    currencyEname,
    exchange_rate,
    market: '出口',
    transportWay: '海运',
    // CFR: the company pays the ocean freight, and charges it to the customer as a cost.
    priceTerm: costs.length ? 'CFR' : 'FOB',
    destination_country_id: company.country_id ?? 0,
    shipping_port: 'Ningbo',
    destination_port,
    piid: null,
    picode: '',
    label: '',
    effective_day: type === offerTypes.order ? null : 30,
    delivery: 30,
    paymentCname,
    paymentEname: term.ename,
    paymentNeedApprove: term.needApprove,
    payday: term.payday,
    payment_detail: term.desc,
    commission: null,
    commission_name: '',
    mark: `${company.name.toUpperCase()}\n${destination_port.toUpperCase()}\nC/NO. 1-UP`,
    remark: '',
    user_id: company.user_id,
    mers: '5',
    approve_state: offerStates.passed,
    gmt_modified: gmt_create,
    costFinish: 0,
    check_date: '',
    accountingQueryDate: '',
    ...given,
  })
  // `sort` follows the order of the array, starting from 0.
  lines.forEach((line, sort) => {
    const product = products.get(line.product_id)!
    // A line without `beishu` is in standard units.
    const unit = unitOf(product, line.beishu)
    // The sales price is scaled to the line's unit: a product at 6.4 sold in boxes of 12 costs
    // 76.8 per box. `purchase` isn't scaled and stays the product's own figure. A `price` in the
    // line wins over both product and factor, so it must already be per unit of the line.
    offerProducts.add({
      ...goodsOf(product),
      ...unit,
      offer_id: offer.id,
      sort,
      price_type: product.price_type,
      price_term: offer.priceTerm,
      img: '',
      price: roundFloat((product.price ?? 0) * unit.beishu),
      deliveryDate: day(after(gmt_create, offer.delivery)),
      vatrate: product.VAT_rate ?? 0,
      rebaterate: product.export_rebate_rate ?? 0,
      exportrate: product.export_tax_rate ?? 0,
      basicProfit: product.basic_profit ?? 0,
      finishedCost: product.production_cost ?? 0,
      purchase: product.purchase,
      purchaseCurrency: 'CNY',
      commendPrice: '',
      remark: '',
      purchaseRemark: '',
      noPurchase: 0,
      ...line,
    })
  })
  const [ocean] = orgCosts.rows
  // The names come from the first cost type on record. It is read inside the loop, so orders
  // without costs don't need it to exist.
  for (const cost of costs) {
    const { cname, ename } = ocean
    // A draft, or an order that waits for its costs, has unconfirmed costs: `mermoney` is null,
    // which differs from a confirmed amount of 0. In other states the confirmed amount equals
    // `salemoney`, dated one day after the order.
    const confirmed = offer.approve_state !== offerStates.costsWait && offer.approve_state !== offerStates.draft
    offerCosts.add({
      offer_id: offer.id,
      cname,
      ename,
      salemoney: 0,
      saleremark: '',
      merid: confirmed ? 5 : 0,
      mermoney: confirmed ? (cost.salemoney ?? 0) : null,
      merremark: '',
      confirmTime: confirmed ? after(gmt_create, 1) : '',
      ...cost,
    })
  }
  return offer
}

/**
 * Returns a copy, so callers can sort or cut the list without touching the array that the lookup
 * gave.
 */
export const linesOf = (offer: StoredOffer) => offerProducts.by('offer_id', offer.id).slice()

// ---- Purchasing

type BoughtLine = Partial<PurchaseLine> & { product_id: number; count: number }

/** The purchase line for what a sales order's line still needs. */
export function neededFor(line: StoredOfferLine): BoughtLine {
  // What was already bought is subtracted: of 500 ordered with 200 purchased, 300 are needed.
  // Purchases added earlier count, so two calls without a purchase in between ask for the same
  // goods twice. A fully purchased line still gives a result, with a count of 0.
  const { purchaseCount } = offerLineFigures(line)
  const needed = roundFloat(line.amount - purchaseCount)
  // `offerProductid` ties the purchase to the sales line, and `beishu` keeps it in the same unit.
  // The price is left out, so `addPurchase` takes it from the product.
  return {
    product_id: line.product_id,
    offerProductid: line.id,
    beishu: line.beishu,
    count: needed,
    waitPurchaseCount: needed,
    xiaoshoubeishu: line.beishu,
    xiaoshouunit: line.unitCname,
  }
}

export function addPurchase(
  key: string,
  given: Partial<Omit<Purchase, 'createTime'>> & { supplierid: number; created: string },
  lines: BoughtLine[],
): StoredPurchase {
  // `created` is a readable time. It is kept apart from the other fields because the record stores
  // `createTime` in Unix seconds.
  const { created, ...fields } = given
  const { companyName } = suppliers.get(given.supplierid)!
  const [contact] = supplierContacts.by('supplierid', given.supplierid)
  const term = paymentTerms.find(({ cname }) => cname === '30%定金，余款30天')!
  // There must be at least one line: the first one leads through its sales line to the order whose
  // shipping mark is taken over. For goods bought without an order, the mark stays empty.
  const purchase = purchases.add({
    purchaseCode: numbered('CG', created, key, (number) => purchases.by('purchaseCode', number).length),
    supplierCompanyName: companyName,
    contactName: contact?.name ?? '',
    contactPhone: contact?.phone ?? '',
    currency: 'CNY',
    exchangeRate: 1,
    paymentCname: term.cname,
    paymentEname: term.ename,
    payday: term.payday,
    propay: term.propay,
    paymentDetail: term.desc,
    preQualitytestDate: day(after(created, 20)),
    preQualitytestDateRemind: 3,
    actQualitytestDate: '',
    mark: offers.get(offerProducts.get(lines[0].offerProductid)?.offer_id)?.mark ?? '',
    deliveryPoints: '宁波北仑物流园3号仓',
    remark: '',
    label: '',
    user_id: 6,
    approveState: approvalStates.passed,
    createTime: unix(created),
    ...fields,
  })
  // A purchase that is passed gets a matching approval by user 9, decided a day later, or now if
  // that day hasn't come yet. For other states no request is added here.
  if (purchase.approveState === approvalStates.passed)
    addApproval('purchase', purchase.id, [purchase.user_id, 9], created)
  for (const line of lines) {
    const product = products.get(line.product_id)!
    const unit = unitOf(product, line.beishu)
    // The purchase price is for the line's unit, so it is multiplied by `beishu`; `addStock`
    // divides it again. Values in the line come last and replace these.
    purchaseProducts.add({
      ...goodsOf(product),
      ...unit,
      purchaseid: purchase.id,
      offerProductid: 0,
      is_bom: 0,
      supplierName: product.supplierName,
      price: roundFloat((product.purchase ?? 0) * unit.beishu),
      vatrate: 13,
      deliveryDate: day(after(created, 25)),
      huohaoDate: '',
      remark: '',
      waitPurchaseCount: 0,
      xiaoshoubeishu: 1,
      xiaoshouunit: '',
      ...line,
    })
  }
  return purchase
}

/**
 * Also a copy, for the arrivals and stock that follow from the purchase.
 */
export const boughtOf = (purchase: StoredPurchase) => purchaseProducts.by('purchaseid', purchase.id).slice()

/** Adds an arrival notice for purchase lines, and with a `result` their inspection: 1 passed, 0 failed. */
export function addArrival(
  key: string,
  lines: StoredPurchaseLine[],
  arrived: string,
  { required = 1 as 0 | 1, result = undefined as 0 | 1 | undefined } = {},
) {
  // The notice takes its number from the day of arrival. The inspection below reuses these digits.
  const code = numbered('DH', arrived, key, (number) => deliveryNotices.by('code', number).length)
  const notice = deliveryNotices.add({ code, deliveryDate: day(arrived), remark: '', user_id: 6, createTime: arrived })
  // Without a required inspection, the line has neither inspector nor inspection time. Otherwise
  // the time is cut to the minute.
  const noticeLines = lines.map(({ id }) =>
    deliveryNoticeProducts.add({
      deliverynoticeid: notice.id,
      purchaseproductid: id,
      qualityRequired: required,
      remark: '',
      inspectorid: required ? 7 : 0,
      inspectorTime: required ? arrived.slice(0, 16) : '',
    }),
  )
  // Compares with `undefined` because 0 is a real result, a failed inspection. A plain test for
  // falsy values would drop it.
  if (result === undefined) return
  const createTime = after(arrived, 1)
  // DH is exchanged for ZJ and the digits stay, so notice and inspection can be matched by eye.
  // The digits are those of the arrival, though the inspection is dated a day later. There is one
  // inspection per notice, so its number needs no search for a free one.
  const check = qualityChecks.add({ code: 'ZJ' + code.slice(2), remark: '', filelist: [], user_id: 7, createTime })
  // One result holds for all lines of the notice. Mixed results take separate calls with different
  // lines.
  for (const { id } of noticeLines) {
    const remark = result ? '' : '外箱破损，需要返工'
    qualityCheckProducts.add({ qualitycheckid: check.id, deliverynoticeproductid: id, state: result, remark })
  }
}

/** Takes goods of a purchase line into stock, as a batch with the purchase order's number. */
export function addStock(line: StoredPurchaseLine, time: string, count = line.count * line.beishu): StoredBatch {
  const { purchaseCode, supplierCompanyName, exchangeRate } = purchases.get(line.purchaseid)!
  // Stock is valued per standard unit with the exchange rate applied: a box of 12 for 76.8 at a
  // rate of 1 gives 6.4 each. The default count is converted likewise, so 20 such boxes enter as
  // 240. A count given by the caller must be in standard units already.
  const price = roundFloat((line.price * exchangeRate) / line.beishu)
  const details = { purchaseproductid: line.id, purchaseCode, supplierCompanyName, user_id: 5, createTime: unix(time) }
  const goods = { productid: line.product_id, batch: purchaseCode, price, vatrate: line.vatrate }
  // The receipt into stock has the digits of the purchase order behind RK, so partial deliveries
  // of one order share this code.
  const code = `RK${purchaseCode.slice(2)}`
  // `moveStock` writes the movement and names the batch; the batch is then read back to return its
  // stored state.
  return warebatches.get(moveStock(goods, count, { ...details, code }).warebatchid)!
}

// ---- Shipping

/** Adds a shipment of order lines, or with `count` of a part of them. It takes over the orders' costs. */
export function addWaybill(
  key: string,
  given: Partial<Omit<Waybill, 'createTime'>> & { created: string },
  lines: { line: StoredOfferLine; count?: number }[],
): StoredWaybill {
  const { created, ...fields } = given
  // Each order counts once, in the order in which its first line appears. The first one supplies
  // customer, currency, ports and terms for the whole shipment, so the orders combined here should
  // agree in these.
  const orders = [...new Set(lines.map(({ line }) => line.offer_id))].map((id) => offers.get(id)!)
  const [offer] = orders
  // Open costs are worked out before this shipment and its fees are stored, so they can't include
  // them. Their sum becomes the freight.
  const fees = orders.map(({ id }) => ({ offer_id: id, fright: openCosts(id) }))
  // `noTrace` is spread before `fields`, so a caller can fill in single dates of the trace. It is
  // declared further down, which works because this body runs after the module has loaded. A
  // `payday` of 0 is stored as null.
  const waybill = waybills.add({
    waybillCode: numbered('CY', created, key, (number) => waybills.by('waybillCode', number).length),
    waybillCode2: offer.offerCode2,
    companyid: offer.company_id,
    companyName: offer.companyName,
    offerUserid: offer.user_id,
    offerCodes: orders.map(({ offer_number }) => offer_number).join(','),
    currencyEname: offer.currencyEname,
    exchangeRate: offer.exchange_rate,
    countryid: offer.destination_country_id,
    startPlace: offer.shipping_port,
    endPlace: offer.destination_port,
    transport: offer.transportWay,
    market: offer.market,
    needDeclaration: offer.market === '内销' ? '否' : '是',
    tradeTerms: offer.priceTerm,
    priceTerm: offer.priceTerm,
    paymentCname: offer.paymentCname,
    paymentEname: offer.paymentEname,
    paymentDetail: offer.payment_detail,
    payday: offer.payday || null,
    deliveryAddress: '',
    mark: offer.mark,
    remark: '',
    sysLabel: '',
    freight: sumOf(fees, ({ fright }) => fright),
    user_id: 5,
    mers: '5',
    createTime: unix(created),
    updateTime: unix(created),
    lastTraceUserid: 5,
    lastTraceTime: created,
    costFinish: 0,
    accountDate: '',
    accountingQueryDate: '',
    ...noTrace,
    ...fields,
  })
  // `count` is in the unit of the order line, unlike in `addDispatch`, where it is in standard
  // units. By default the whole line is shipped.
  for (const { line, count = line.amount } of lines) {
    const { id: offerProductid, offer_id, product_id, deliveryDate, vatrate, rebaterate, price, remark } = line
    // Goods and unit are copied from the product again, but price and tax rates come from the
    // order line, where they may have been changed for this customer.
    waybillProducts.add({
      ...goodsOf(products.get(product_id)!),
      ...unitOf(products.get(product_id)!, line.beishu),
      waybillid: waybill.id,
      offer_id,
      offerProductid,
      count,
      deliveryDate,
      vatrate,
      rebaterate,
      price,
      remark,
    })
  }
  // Each order gets a fee row, even if its open costs are 0.
  for (const fee of fees) waybillFees.add({ waybillid: waybill.id, ...fee })
  return waybill
}
/** The trace of a new shipment, still empty. */
export const noTrace = {
  yujidingcang: '',
  dingcangDate: '',
  etdDate: '',
  etaDate: '',
  huodainame: '',
  socode: '',
  fahuoDate: '',
  fahuoRemark: '',
  fangxingDate: '',
  bgdCode: '',
  bgdNeedback: '',
  bgdbackDate: '',
  deliveryDate: '',
  sjzyDate: '',
  receivetidanDate: '',
  tidanhao: '',
  tidanDate: '',
  tidanleixing: '',
  jiaodanDate: '',
  jiaodanbeizhu: '',
  daogangDate: '',
  wanchengDate: '',
  wanchengbeizhu: '',
}

/**
 * A copy as well, ready to be passed on as lines of a dispatch.
 */
export const shippedOf = (waybill: StoredWaybill) => waybillProducts.by('waybillid', waybill.id).slice()

/**
 * Adds a dispatch note. `from`: the purchase line or the batch with the goods. `count`: a part of the line, in standard
 * units.
 */
export function addDispatch(
  key: string,
  given: Partial<Dispatch> & { createTime: string },
  lines: { line: StoredWaybillLine; from: StoredPurchaseLine | StoredBatch; count?: number }[],
): StoredDispatchLine[] {
  const dispatchCode = numbered('FH', given.createTime, key, (number) => dispatches.by('dispatchCode', number).length)
  const note = dispatches.add({
    dispatchCode,
    deliveryDate: day(given.createTime),
    deliveryAddress: '宁波北仑港三期',
    remark: '',
    userid: 5,
    ...given,
  })
  // Converts to standard units: a line of 20 boxes of 12 is dispatched as 240.
  return lines.map(({ line, from, count = line.count * line.beishu }) => {
    // The kind of source is told by its fields: purchase lines have a `purchaseid`. Giving batches
    // a field of that name would send them down the wrong branch.
    const isPurchased = 'purchaseid' in from
    const code = `CK${dispatchCode.slice(2)}`
    // Goods that go straight from the supplier don't pass through stock, so they cause no
    // movement. For a batch, the negative count takes the goods out, and the movement carries the
    // dispatch number in `purchaseCode`.
    if (!isPurchased) {
      const details = { type: '发货出库', purchaseCode: dispatchCode, user_id: 5, createTime: unix(given.createTime) }
      moveStock(from, -count, { ...details, code, waybillProductid: line.id })
    }
    // Exactly one of `purchaseproductid` and `warebatchid` is set, and the other is 0. `inoutCode`
    // links to the stock movement, so it is filled for batches and empty for direct deliveries.
    // All lines of the note from stock share one code.
    return dispatchProducts.add({
      dispatchid: note.id,
      waybillProductid: line.id,
      purchaseproductid: isPurchased ? from.id : 0,
      warebatchid: isPurchased ? 0 : from.id,
      inoutCode: isPurchased ? '' : code,
      dispatchProductCount: count,
      returnOf: 0,
      remark: '',
      noticeIgnored: 0,
    })
  })
}

// ---- Finance

/** Adds a receipt, and its claims for orders and shipments. */
export function addReceipt(
  key: string,
  given: Partial<Receipt> & Pick<Receipt, 'money' | 'registrationDate'>,
  targets: { offer?: StoredOffer; waybill?: StoredWaybill; money?: number }[] = [],
) {
  // A receipt may have no targets yet. Then there is no company, the payer stays empty, and the
  // currency falls back to USD unless given.
  const [first] = targets
  // The first target decides the payer, so all targets should belong to the same customer.
  const company = companies.get(first?.offer?.company_id ?? first?.waybill?.companyid)
  const currencyEname = given.currencyEname ?? first?.offer?.currencyEname ?? first?.waybill?.currencyEname ?? 'USD'
  // Uses the country's id minus 1 as its index, which holds as long as the list is sorted by id
  // from 1 without gaps. Without a company or its country, China is used.
  const country = countries[(company?.country_id ?? countryByCode('CN').id) - 1]
  const receipt = collects.add({
    collectCode: numbered('SK', given.registrationDate, key, (number) => collects.by('collectCode', number).length),
    collectCode2: '',
    currencyEname,
    exchangeRate: rateOf(currencyEname),
    payName: company?.name ?? '',
    payAccount: '',
    receiveAccount: '3500 8765 4321 0001(Bank of China, Ningbo Branch)(USD, EUR)',
    countryid: country.id,
    countryName: country.countryCname,
    payMethod: '电汇',
    purpose: '订单款',
    remark: '',
    filelist: [],
    user_id: 8,
    ...given,
  })
  // Without an amount, a target claims the whole receipt. With several targets, each needs its own
  // `money`, or their claims exceed what was received.
  for (const { offer, waybill, money = given.money } of targets) {
    // A target must have an order or a shipment, as one of them supplies the claim's user. The
    // time is 15:30 on the day of the receipt, or now if that is still ahead; `registrationDate`
    // must therefore be a plain date.
    claims.add({
      collectid: receipt.id,
      offer_id: offer?.id ?? 0,
      waybillid: waybill?.id ?? 0,
      money,
      serviceMoney: 0,
      remark: '',
      user_id: offer?.user_id ?? waybill!.offerUserid,
      createTime: Math.min(unix(given.registrationDate + ' 15:30:00'), dayjs().unix()),
    })
  }
  return receipt
}

/**
 * The caller supplies the `code` along with the id, and it is stored with the target as given.
 */
type Charge = { type: PaymentTargetType; id: number; code: string; money: number }

/** Adds a request to pay a supplier. Without a `payState`, it was paid a week later. */
export function addPayment(
  key: string,
  given: Partial<Omit<PaymentRequest, 'createTime'>> & { supplierid: number; money: number; created: string },
  charges: Charge[],
) {
  const { created, ...fields } = given
  const [account] = supplierAccounts.by('supplierid', given.supplierid)
  const payTime = day(after(created, 7))
  // The planned day is a week after the request. If it lies before today, the request counts as
  // paid (3); if it is today or later, it is still open (1). Dates in this form can be compared as
  // text.
  const payState = given.payState ?? (payTime < today() ? 3 : 1)
  // Time, method and user of the payment are filled in for the paid state and left empty
  // otherwise, so they agree with `payState`. Bank details come from the supplier's first account,
  // and stay empty if there is none.
  const request = payapplies.add({
    payCode: numbered('FK', created, key, (number) => payapplies.by('payCode', number).length),
    payType: '货款',
    currency: 'CNY',
    exchangeRate: 1,
    payTime,
    purpose: '',
    remark: '',
    supplierCompanyName: suppliers.get(given.supplierid)!.companyName,
    accountid: account?.id ?? 0,
    supplierPayName: account?.payName ?? '',
    supplierPayAccount: account?.payAccount ?? '',
    supplierBankName: account?.bankName ?? '',
    supplierBankAddress: account?.bankAddress ?? '',
    user_id: 6,
    approveState: approvalStates.passed,
    payState,
    payTime2: payState === paymentStates.paid ? payTime + ' 14:00:00' : '',
    payMethod: payState === paymentStates.paid ? '电汇' : '',
    payUserid: payState === paymentStates.paid ? 8 : 0,
    payRemark: '',
    atthlist: [],
    atthlist2: [],
    createTime: unix(created),
    ...fields,
  })
  // The charges show what the money is for. Their sum isn't compared with `given.money`, so the
  // caller has to make them agree.
  for (const { type: targetType, id: targetid, code: targetCode, money } of charges) {
    const target = { payapplyid: request.id, targetType, targetid, targetCode, money }
    payapplyTargets.add({ ...target, digest: '', remark: '', setFinish: '', muitJson: '' })
  }
  return request
}

/** Adds a supplier's invoice for dispatched goods. */
export function addInvoice(key: string, supplierid: number, date: string, lines: StoredDispatchLine[]) {
  const supplier = suppliers.get(supplierid)!
  const { idrawer, itaxpayerno, iaddress, ibank, iphone, iaccount } = supplier
  // Cost including tax: the dispatched count times the unit cost of each line. Both must be per
  // standard unit, as `addDispatch` stores the count that way.
  const taxmoney = roundFloat(sumOf(lines, (line) => line.dispatchProductCount * unitCostOf(line)))
  // The net amount takes out 13% tax, the rate that `addPurchase` sets by default: 1130 with tax
  // gives 1000 without. Both amounts are rounded to two digits at the end, not line by line.
  const invoice = invoices.add({
    idrawer,
    itaxpayerno,
    iaddress,
    ibank,
    iphone,
    iaccount,
    type: '采购发票',
    supplierid,
    supplierName: supplier.companyName,
    money: Number((taxmoney / 1.13).toFixed(2)),
    taxmoney: Number(taxmoney.toFixed(2)),
    invoiceno: numbered('33', date, key, (number) => invoices.by('invoiceno', number).length),
    invoiceCode: '',
    invoiceDate: day(date),
    product: '',
    remark: '',
    imgUrl: '',
    user_id: 8,
  })
  // Each dispatched line is invoiced in full.
  for (const { id, dispatchProductCount } of lines) {
    invoiceProducts.add({ invoiceid: invoice.id, dispatchProductid: id, invoiceCount: dispatchProductCount })
  }
  return invoice
}

export function addRebate(key: string, createTime: string, status: 0 | 1, shipments: StoredWaybill[]) {
  const rebateno = numbered('TS', createTime, key, (number) => rebates.by('rebateno', number).length)
  // With status 1 the rebate is dated 20 days after its creation; with status 0 the date stays
  // empty.
  const rebateDate = status ? day(after(createTime, 20)) : ''
  const rebate = rebates.add({ rebateno, rebateDate, remark: '', status, imgUrl: '', user_id: 8, createTime })
  for (const { id } of shipments) rebateWaybills.add({ rebateid: rebate.id, waybillid: id })
}

/** Closes the books of an order and its shipment: their profits stay as they are on that day. */
export function closeBooks(offer: StoredOffer, waybill: StoredWaybill, time: string) {
  // Both sets of figures are computed before anything is saved, so neither can be affected by the
  // other document being closed. All costs, receipts and fees that should count must have been
  // added by now.
  const [order, shipment] = [offerFigures(offer), waybillFigures(waybill)]
  const date = day(time)
  // `accounted` holds the frozen values. A margin that can't be given is stored as 0.
  offers.save({
    id: offer.id,
    check_date: time,
    accountingQueryDate: date,
    accounted: { profit: order.total_profit_order, margin: order.profit_margin_order ?? 0 },
  })
  waybills.save({
    id: waybill.id,
    accountDate: time,
    accountingQueryDate: date,
    accounted: { profit: shipment.profit, margin: shipment.profitRate ?? 0 },
  })
}
