/** Quotations, PIs and orders are offers, told apart by their `type`. */
export const offerTypes = { quotation: 1, pi: 2, order: 3 } as const
export type OfferKind = (typeof offerTypes)[keyof typeof offerTypes]
export const isOrder = ({ type }: { type: number }) => type === offerTypes.order

/** What a part of a receipt is claimed for. */
export const claimTypes = { order: 1, shipment: 3 } as const
export type ClaimType = (typeof claimTypes)[keyof typeof claimTypes]

/** Of quotations, PIs and orders. */
export const offerStates = {
  draft: 0,
  costsWait: 1,
  costsConfirmed: 2,
  waits: 3,
  /** By the company's own rules, without an approver. */
  autoPassed: 4,
  passed: 5,
  refused: 6,
  /** Still to be handed in, without costs that somebody has to confirm. */
  costless: 7,
  /** An order is shown so while its books are closed. */
  accounted: 8,
} as const

interface Offer {
  approve_state: number
}
/** Approved, with books that are still open. */
export const approvedStates: readonly number[] = [offerStates.autoPassed, offerStates.passed]
export const isApproved = ({ approve_state: state }: Offer) =>
  approvedStates.includes(state) || state === offerStates.accounted
export const canBeSubmitted = ({ approve_state: state }: Offer) =>
  state === offerStates.costsConfirmed || state === offerStates.costless || state === offerStates.refused

/** One approver's part in the approval of an offer. */
export const offerStepStates = { waits: 1, handedUp: 2, passed: 3, refused: 4 } as const

/** Of purchases and payment requests, and of each approver's part in them. */
export const approvalStates = { draft: 0, waits: 1, passed: 2, refused: 3, handedUp: 4, returned: 5 } as const
/** Neither a draft nor refused or returned. */
export const isUnderWay = (state: number) =>
  state === approvalStates.waits || state === approvalStates.passed || state === approvalStates.handedUp

/** Of payment requests. */
export const paymentStates = { open: 1, paid: 3 } as const

/** Of export rebates, and of shipments, which may be in none. */
export const rebateStates = { waits: 0, paid: 1, none: 2 } as const

/** How much has been paid, claimed, sent, bought … */
export const progressStates = {
  none: 0,
  part: 1,
  all: 2,
  /** Of order lines that nobody has to buy. */
  needless: 3,
} as const
/** Nothing or only a part has been done. */
export const unfinished: readonly number[] = [progressStates.none, progressStates.part]
