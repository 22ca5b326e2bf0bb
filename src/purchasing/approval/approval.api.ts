import { $http, queryText } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'
import type { PurchaseApproval, PurchaseDetail } from '../purchasing.types'

export interface ApprovalQuery extends PageQuery {
  /** `approvalStates` */
  approveState: number
}

/** What the user has to decide, or has decided. */
export const getApprovals = (query: ApprovalQuery) =>
  $http.ask<Page<PurchaseApproval>>('purchase/getApprovelist', query)
/** The order with what it earns. */
export const getPurchaseWithProfit = (id: number) =>
  $http.get<PurchaseDetail>('purchase/getPurchaseDetail' + queryText({ hasProductProfit: 'yes', id }))

export const passPurchase = (id: number, remark: string) => $http.post('purchase/passPurchaseApprove', { id, remark })
export const refusePurchase = (id: number, remark: string) =>
  $http.post('purchase/refusePurchaseApprove', { id, remark })

interface Approvers {
  approveUserList: { id: number; cname: string; approveName?: string | null }[]
  approveUserid?: number | null
}
export const getApprovers = () => $http.get<Approvers>('purchase/getApproveUser')
export const handUp = (id: number, approveUserid: number, remark: string) =>
  $http.post('purchase/submitUpPurchaseApprove', { id, remark, approveUserid })
