/** Quotations, PIs and orders are all "offers"; this is their `type`. */
export const offerTypes = { quotation: 1, pi: 2, order: 3 } as const
export type OfferKind = (typeof offerTypes)[keyof typeof offerTypes]
export const isOrder = ({ type }: { type: number }) => type === offerTypes.order

/** The kind of document for which a part of a receipt is claimed. */
export const claimTypes = { order: 1, shipment: 3 } as const
export type ClaimType = (typeof claimTypes)[keyof typeof claimTypes]

/** What a template makes documents of; `offer` for PIs and orders. */
export const templateTypes = { offer: 1, shipment: 2, purchase: 3 } as const
export type TemplateType = (typeof templateTypes)[keyof typeof templateTypes]

/** The `approve_state` of quotations, PIs and orders. */
export const offerStates = {
  draft: 0,
  costsWait: 1,
  costsConfirmed: 2,
  waits: 3,
  /** Approved by the company's rules, without an approver. */
  autoPassed: 4,
  passed: 5,
  refused: 6,
  /** Not yet submitted; there are no costs that somebody has to confirm. */
  costless: 7,
  /** Shown for an approved order whose books are closed. */
  accounted: 8,
} as const

interface Offer {
  approve_state: number
}
/** The states of approved offers whose books are open. */
export const approvedStates: readonly number[] = [offerStates.autoPassed, offerStates.passed]
export const isApproved = ({ approve_state: state }: Offer) =>
  approvedStates.includes(state) || state === offerStates.accounted
export const canBeSubmitted = ({ approve_state: state }: Offer) =>
  state === offerStates.costsConfirmed || state === offerStates.costless || state === offerStates.refused

/** The state of one approver's step in the approval of an offer. */
export const offerStepStates = { waits: 1, handedUp: 2, passed: 3, refused: 4 } as const

/** The approval state of purchases and payment requests, and of each approver's step. */
export const approvalStates = { draft: 0, waits: 1, passed: 2, refused: 3, handedUp: 4, returned: 5 } as const
export const isPendingOrApproved = (state: number) =>
  state === approvalStates.waits || state === approvalStates.passed || state === approvalStates.handedUp

/** The `payState` of payment requests. */
export const paymentStates = { open: 1, paid: 3 } as const

/** The state of an export rebate; `none` for a shipment that is in no rebate. */
export const rebateStates = { waits: 0, paid: 1, none: 2 } as const

/** How much of a document or line has been paid, claimed, sent, bought … */
export const progressStates = {
  none: 0,
  part: 1,
  all: 2,
  /** For order lines whose goods needn't be bought. */
  needless: 3,
} as const
export const unfinished: readonly number[] = [progressStates.none, progressStates.part]
