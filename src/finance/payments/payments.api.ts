import { $http, queryText, type Orgset } from '@/foundation'
import type { Page, PageQuery, UploadResult } from '@/foundation/kit'
import type { Numeric } from '@/foundation/util'
import type { PurchaseRow, SupplierAccount } from '@/purchasing'
import type { PayType } from '@/settings'
import type { PaymentRequest, PaymentRequestRow, PaymentTarget } from '../finance.types'

export interface Approvers {
  approveUserList: { id: number; cname: string; approveName: string }[]
  /** The approver whom the service suggests. */
  approveUserid: number
}

// ---- Writing a request

/** The editor's select lists. */
export interface PaymentStart extends Approvers {
  currencylist: { ename: string; exchangeRate: number }[]
  payTypeList: PayType[]
  orgset: Pick<Orgset, 'basicCurrency'>
}
/** The options for writing a payment request, with today's exchange rates. */
export const getPaymentStart = () => $http.get<PaymentStart>('payapply/beforeadd')

export type PaymentForm = Partial<Omit<PaymentRequest, 'money' | 'exchangeRate'>> & {
  money?: Numeric
  exchangeRate?: Numeric
  /** False for a payee with several accounts. */
  save2Supplier?: boolean
}

export type PaymentItem = Pick<PaymentTarget, 'targetid' | 'targetType' | 'targetCode'> &
  Partial<Pick<PaymentTarget, 'id' | 'digest' | 'remark' | 'setFinish' | 'muitJson'>> & {
    money?: Numeric
    /** Of a purchase order. */
    currency?: string
    supplierid?: number
    supplierCompanyName?: string
    /** The other payment requests for the same document, as text. */
    payDigest?: string
  }

export interface PaymentDetail {
  form: PaymentRequestRow & {
    /** The company's day of `createTime`, "yyyy-MM-dd". */
    createDate?: string
  }
  targetlist: PaymentItem[]
}
/** A payment request with what it pays for. */
export async function getPayment(id: number) {
  const reply = await $http.get<PaymentDetail>('payapply/getPayapplyDetail' + queryText({ id }))
  // Not every service numbers the items, but here those that are stored need an id.
  reply.data?.targetlist.forEach((item, index) => (item.id ??= index + 1))
  return reply
}

interface PaymentSave {
  form: PaymentForm
  targetlist: PaymentItem[]
  filelist: UploadResult[]
  approveUserid: number
}
/** Stores a payment request and submits it to the approver. */
export const savePayment = (content: PaymentSave) => $http.post('Payapply/addPayapply', content)

export const getAccounts = (supplierid: number) =>
  $http.getList<SupplierAccount & { id: number }>('Supplier/getAccounts' + queryText({ supplierid }))

/** By its whole number. */
export const findPurchases = (code: string) =>
  $http.getList<PurchaseRow>('purchase/getPurchaseListWithCode' + queryText({ code }))

// ---- Lists

export interface PaymentQuery extends PageQuery {
  keyword?: string
  /** A `payType`. */
  type?: string
  /** Always empty; may be ignored. */
  payType: ''
  /** `approvalStates` */
  state?: number | ''
  /** `paymentStates`. Without `state`, 1 finds only approved requests, which can be paid. */
  payState?: number | ''
  offerCode?: string
  waybillCode?: string
  purchaseCode?: string
  daterange?: string[] | null
  /** Ids of those who wrote the requests. */
  uidlist: number[]
  /** With its files. */
  withatth: 1
  /**
   * The sorted field, `payTime`, with `orderby` as the direction: "ascending" or "descending". Empty: the newest come
   * first.
   */
  sortby?: string
  orderby?: string
}
/** A page of the payment requests that the user may see. */
export const getPayments = (query: PaymentQuery) =>
  $http.ask<Page<PaymentRequestRow>>('Payapply/getPayapplyList', query)

export const setRemark = (id: number, remark: string) => $http.post('payapply/editPayapplyRemark', { id, remark })
export const setPayRemark = (id: number, remark: string) => $http.post('payapply/editPayRemark', { id, remark })

export async function getChanges(id: number) {
  const reply = await $http.getList<{ content: string; createName: string; createTime: string }>(
    'payapply/getChangeLog' + queryText({ id }),
  )
  return { ...reply, data: reply.data?.map(({ createName, ...change }) => ({ ...change, userName: createName })) }
}

// ---- Approval

/** An approver's decision on a payment request. */
export interface PaymentApproval {
  id: number
  payapplyid: number
  /** `approvalStates`: the approver's own decision. */
  approveState: number
  submitUsername: string
  approveUsername: string
  /** Unix seconds. */
  createTime: number
  approveTime: string
  remark: string
}

/** With what the list shows of the request. */
export interface PaymentApprovalRow
  extends
    PaymentApproval,
    Pick<PaymentRequestRow, 'payCode' | 'supplierCompanyName' | 'payTime' | 'payType' | 'money' | 'currency'> {
  /** `approvalStates` */
  payapplyApproveState: number
  payapplyUsername: string
}

export interface ApprovalQuery extends PageQuery {
  /** `approvalStates` */
  state: number | ''
}
/** Payment requests on which the user has to decide, or has decided. */
export const getApprovals = (query: ApprovalQuery) =>
  $http.ask<Page<PaymentApprovalRow>>('Payapply/getPayapplyApproveList', query)
/** The oldest first. */
export const getApprovalsOf = (id: number) =>
  $http.getList<PaymentApproval>('Payapply/getApproveListbyPayapplyid' + queryText({ id }))

/** Approves a payment request. `id`: of the `PaymentApproval`, not of the request. */
export const pass = (id: number, remark: string) => $http.post('Payapply/passPayapplyApprove', { id, remark })
/** Refuses a payment request. `id`: of the `PaymentApproval`, not of the request. */
export const refuse = (id: number, remark: string) => $http.post('Payapply/refusePayapplyApprove', { id, remark })
export const getSuperiors = () => $http.get<Approvers>('payapply/getApproveUser')
export const handUp = (id: number, approveUserid: number, remark: string) =>
  $http.post('Payapply/upPayapplyApprove', { id, remark, approveUserid })

// ---- Paying

export interface Payment {
  id: number
  payTime2: string
  exchangeRate: Numeric
  payMethod: string
  remark: string
}
/** Registers that a request has been paid, with the bank's slips. Answers with the request as it stands then. */
export const pay = (data: Payment, filelist: UploadResult[]) =>
  $http.post<PaymentRequestRow>('Payapply/payPayapply', { data, filelist })
/** Returns a request to its author, also one that was paid already. Answers with the request as it stands then. */
export const returnPayment = (id: number, remark: string) =>
  $http.post<PaymentRequestRow>('Payapply/calcelPayapply', { id, remark })
export const deletePayment = (id: number) => $http.do('Payapply/delPayapply' + queryText({ id }))

// ---- Files

export type PaymentFile = PaymentRequest['atthlist'][number]
/** Documents of the request, and slips of the bank, as the service calls them (untranslated), each with its title. */
export const fileKinds = { 单据: '申请单据', 水单: '付款水单' } as const
export type FileKind = keyof typeof fileKinds
/** untranslated */
const lists = { 单据: 'payapply/getPayapplyFile', 水单: 'payapply/getPayapplyPayInfo' } as const

export const getFiles = (id: number, kind: FileKind) => $http.getList<PaymentFile>(lists[kind] + queryText({ id }))
export const addFiles = (id: number, filelist: UploadResult[], vstype: FileKind) =>
  $http.post('payapply/addFile', { id, filelist, vstype })
export const deleteFile = (id: number) => $http.do('payapply/delPayapplyFile' + queryText({ id }))
