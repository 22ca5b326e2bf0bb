import { $http } from '@/foundation'

/** A department with its own people and the departments below it. */
export interface DepartmentUsers {
  id: number
  name: string
  deplist: DepartmentUsers[]
  userlist: { id: number }[]
}

export interface PaymentQuery {
  /** The ids of the people whose requests count, joined by ","; if empty, no request counts. */
  userids: string
  /** The kind of requests: 订单, 出运, 采购 or 其他. */
  source: string
  year: number
  /** `paymentStates`; empty for all. */
  payState: '' | '1' | '3'
}

/** Amounts of a month, in the base currency. */
export interface Forecast {
  /** Received for shipments (or orders). */
  yishou: number
  /** Still to be received for shipments (or orders). */
  qianshou: number
  /** Paid for goods. */
  yifu: number
  /** Still to be paid for goods. */
  qianfu: number
  /** Paid for other costs. */
  yifufeiyong: number
  /** Still to be paid for other costs. */
  yingfufeiyong: number
}

export const getDepartmentUsers = () => $http.get<DepartmentUsers>('setting/getDepartmentTree2')
export const getPaymentMonths = (query: PaymentQuery) =>
  $http.askList<{ month: string; money: number }>('report/getPayapplyData', query)
/** Last, this and next month. */
export const getForecast = () => $http.getList<Forecast>('payapply/getPayandReceiveForecast')
