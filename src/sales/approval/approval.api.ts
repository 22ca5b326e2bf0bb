import { $http } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'
import { offerStepStates } from '@/foundation/util'

/** A step in the approval of an offer: the decision of one approver. */
export interface OfferApproval {
  id: number
  offer_id: number
  offer_number: string
  companyName: string
  /** The salesperson. */
  offerUsername: string
  /** The user who submitted the offer to this approver. */
  fromUsername: string
  /** The approver. */
  userName: string
  /** `offerStepStates` */
  state: number
  gmt_create: string
  oper_time: string
  approveRemark: string
  saleRemark?: string
  fromRemark?: string
  autoRemark?: string
  /** The expected profit, in the base currency. */
  preProfit: number
  /** The expected profit in percent. */
  preProfitRate: number | null
}

export interface ApprovalQuery extends PageQuery {
  /** `offerTypes` */
  type: number
  /** `offerStepStates` */
  approveState: number | ''
  code?: string
}

interface Approvers {
  approveUserList: { id: number; cname: string; approveName?: string | null }[]
  approveUserid?: number | null
}

/** The approvals that wait for the user's decision, and those that the user has decided. */
export const getApprovals = (query: ApprovalQuery) => $http.ask<Page<OfferApproval>>('manager/getApproveList', query)
export const getApprovalsOf = (offerId: number) => $http.getList<OfferApproval>(`offer/getApproveList?id=${offerId}`)
/** Who can approve the user's quotations, PIs and orders; `approveUserid` is suggested. */
export const getApprovers = () => $http.get<Approvers>('offer/getApproveUser')
export type Decision = (typeof offerStepStates)['passed' | 'refused']
/**
 * Approves or refuses a quotation, PI or order. `id`: of the `OfferApproval`, not of the offer. `state`: 3 passed,
 * 4 refused (`offerStepStates`).
 */
export const decide = (id: number, state: Decision, remark: string) =>
  $http.post('manager/approveOffer', { id, state, remark })
/** `id`: of the `OfferApproval`, not of the offer. */
export const handUp = (id: number, approveUserid: number, remark: string) =>
  $http.post('manager/submitUpApprove', { id, remark, approveUserid })

export const remarksOf = ({ saleRemark, fromRemark, autoRemark }: OfferApproval) =>
  [saleRemark, fromRemark, autoRemark].filter(Boolean)
