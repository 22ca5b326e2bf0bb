import { $http } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'
import { getPurchase } from '../purchasing.api'
import type { PurchaseApproval } from '../purchasing.types'

export interface ApprovalQuery extends PageQuery {
  /** `approvalStates` */
  approveState: number
}

/** Purchase orders that the user has to approve, or has decided on. */
export const getApprovals = (query: ApprovalQuery) =>
  $http.ask<Page<PurchaseApproval>>('purchase/getApprovelist', query)
/** A purchase order with its profit. */
export const getPurchaseWithProfit = (id: number) => getPurchase({ id, hasProductProfit: 'yes' })

/** Approves a purchase order. `id`: of the `PurchaseApproval`, not of the order. */
export const passPurchase = (id: number, remark: string) => $http.post('purchase/passPurchaseApprove', { id, remark })
/** Refuses a purchase order. `id`: of the `PurchaseApproval`, not of the order. */
export const refusePurchase = (id: number, remark: string) =>
  $http.post('purchase/refusePurchaseApprove', { id, remark })

interface Approvers {
  approveUserList: { id: number; cname: string; approveName?: string | null }[]
  approveUserid?: number | null
}
export const getApprovers = () => $http.get<Approvers>('purchase/getApproveUser')
export const handUp = (id: number, approveUserid: number, remark: string) =>
  $http.post('purchase/submitUpPurchaseApprove', { id, remark, approveUserid })
