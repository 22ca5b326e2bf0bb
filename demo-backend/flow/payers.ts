import { isOrder, progressStates } from '../../src/foundation/util/stateCodes'
import { messageCodes } from '../../src/foundation/util/messageKinds'
import type { Call } from '../actions'
import { comparePayer } from '../customers/companyNames'
import { companies, type StoredCompany } from '../customers/records'
import { groupsOf } from '../lists'
import { dismissMessages, messages, notify, type CenterMessage } from '../messages'
import { isActiveUser, responsibleFor } from '../people'
import { isInForce } from './books'
import { canClaim, receiptFigures } from './cash'
import { counterpartsOf, type Document } from './receipts'
import {
  claims,
  collects,
  currentSeller,
  offers,
  orderOf,
  waybills,
  type StoredClaim,
  type StoredReceipt,
} from './records'
import { offerFigures } from './sums'

/** Which customer a receipt is from, and which salespeople are told that it waits to be claimed. */

/** The quotations, PIs, orders and shipments whose number a receipt names. Part shipments may share one. */
export function documentsNamed({ collectCode2 }: Pick<StoredReceipt, 'collectCode2'>) {
  const number = collectCode2.trim()
  const sales = number ? [...offers.by('offer_number', number), ...offers.by('offerCode2', number)] : []
  const shipments = number ? [...waybills.by('waybillCode', number), ...waybills.by('waybillCode2', number)] : []
  return { sales: [...new Set(sales)], orders: [...new Set(sales)].filter(isOrder), shipments: [...new Set(shipments)] }
}

const customerIdOf = (document: Document) => ('companyid' in document ? document.companyid : document.company_id)

/**
 * Whether a receipt is from this customer ("same") or may be ("part"): it names a document of his, his name, or a payer of
 * earlier receipts. Several customers may use the same number for their orders.
 */
function likelyPayer(company: StoredCompany, receipt: StoredReceipt) {
  const { sales, shipments } = documentsNamed(receipt)
  const named = new Set([...sales, ...shipments].map(customerIdOf))
  const isNamed = named.has(company.id)
  if (isNamed && named.size === 1) return 'same'
  return comparePayer(receipt.payName, company) ?? (isNamed ? 'part' : undefined)
}

/** The customers from whom a receipt is; if that isn't clear, all who may have paid it. */
function customersOf(receipt: StoredReceipt) {
  const possible = companies.rows.flatMap((company) => {
    const likeness = likelyPayer(company, receipt)
    return likeness ? { company, likeness } : []
  })
  const sure = possible.filter(({ likeness }) => likeness === 'same')
  return (sure.length ? sure : possible).map(({ company }) => company)
}

// ---- Messages

const waitingText = ({ money }: StoredReceipt) =>
  money < 0 ? '客户{}有退款等待领取（财务 → 领款）' : '客户{}有新的收款等待领取（财务 → 领款）'

/**
 * Documents for which a receipt still has to be claimed, as only their counterparts have claimed it: the shipments of its
 * order, or the orders of its shipment.
 */
function unclaimedDocuments(receipt: StoredReceipt): Document[] {
  const { offerReceiveState, waybillReceiveState } = receiptFigures(receipt)
  return claims.by('collectid', receipt.id).flatMap((claim) => {
    const document = waybills.get(claim.waybillid) ?? offers.get(claim.offer_id)
    const isOpen = claim.offer_id
      ? canClaim('w') && waybillReceiveState < progressStates.all
      : canClaim('o') && offerReceiveState < progressStates.all
    return document && isOpen ? counterpartsOf(document) : []
  })
}

/** Whether a receipt waits for salespeople: nothing of it is claimed, or only what the service has claimed by its number. */
const isUntouched = (receipt: StoredReceipt) => {
  const ownClaims = claims.by('collectid', receipt.id)
  return !ownClaims.length || (ownClaims.every(({ byNumber }) => byNumber) && unclaimedDocuments(receipt).length > 0)
}

function tell(seller: number, customer: StoredCompany, receipt: StoredReceipt, asker?: Pick<Call, 'user'>) {
  const receiver = responsibleFor(seller)
  const news = { text: waitingText(receipt), values: [customer.name], keyword: '', sourceid: customer.id }
  if (receiver && receiver !== asker?.user.id) notify('moneyWaits', receiver, news)
}

/**
 * Tells salespeople that a receipt waits to be claimed, if it may be from one of their customers. `asker` isn't told: he has
 * changed the receipt or its claims himself.
 */
export function notifyOfReceipt(receipt: StoredReceipt, asker?: Pick<Call, 'user'>) {
  const isRefund = receipt.money < 0
  const { sales, shipments } = documentsNamed(receipt)
  for (const customer of customersOf(receipt)) {
    const named = [...sales, ...shipments].filter((document) => customerIdOf(document) === customer.id)
    // The customer's orders may have stayed with another salesperson when he was handed over.
    const open = offers.by('company_id', customer.id).filter((offer) => {
      if (!isOrder(offer) || !isInForce(offer)) return false
      const { receiving_state, receiveMoney } = offerFigures(offer)
      return isRefund ? receiveMoney > 0 : receiving_state < progressStates.all
    })
    const sellers = [...named, ...open].map(currentSeller)
    for (const seller of new Set(sellers.length ? sellers : [customer.user_id])) tell(seller, customer, receipt, asker)
  }
}

/** Tells salespeople that a receipt was claimed for an order, but not for its shipments, or the other way round. */
export function notifyOfCounterparts(receipt: StoredReceipt, asker?: Pick<Call, 'user'>) {
  for (const [document] of groupsOf(unclaimedDocuments(receipt), currentSeller).values())
    tell(currentSeller(document), companies.get(customerIdOf(document))!, receipt, asker)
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
 * Dismisses the messages that a customer's receipt waits, for these users, unless he has another one like it of which
 * nothing is claimed yet.
 */
export function dismissForClaimers(receipt: StoredReceipt, companyId: number, users: number[]) {
  const company = companies.get(companyId)
  const isAlike = (other: StoredReceipt) =>
    waitingText(other) === waitingText(receipt) && !!company && !!likelyPayer(company, other)
  if (!collects.rows.some((other) => isUntouched(other) && isAlike(other)))
    dismissMessages(
      'moneyWaits',
      companyId,
      (message) => users.includes(message.userId) && message.text === waitingText(receipt),
    )
}

/**
 * Dismisses the messages about a receipt that was claimed or deleted, unless the customer has another one that waits. A
 * receipt no longer waits when a salesperson has claimed all of it for either orders or shipments: then its customer is
 * known.
 */
export function dismissReceiptMessages(receipt: StoredReceipt) {
  const text = waitingText(receipt)
  const waiting = collects.filter((other) => {
    const { offerReceiveState, waybillReceiveState } = receiptFigures(other)
    const isOpen = Math.max(offerReceiveState, waybillReceiveState) < progressStates.all
    return waitingText(other) === text && (isOpen || isUntouched(other))
  })
  for (const company of companies.filter((customer) => !!likelyPayer(customer, receipt)))
    if (!waiting.some((other) => likelyPayer(company, other)))
      dismissMessages('moneyWaits', company.id, (message) => message.text === text)
}

// ---- Names under which a customer pays

/** Adds a payer to the customer, to recognise his next receipt. Returns false if the customer had this payer before. */
export function rememberPayer(companyId: number, payer: string): boolean {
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
export function forgetPayer(claim: StoredClaim, counts = (other: StoredClaim) => other !== claim) {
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
