import { $http } from '@/foundation'

/** A department with its own people and the departments below it. */
export interface DepartmentUsers {
  id: number
  name: string
  deplist: DepartmentUsers[]
  userlist: { id: number }[]
}

export interface PaymentQuery {
  /** Who made the requests, ids joined by ","; without any nobody did. */
  userids: string
  /** What they are for. */
  source: string
  year: number
  /** `paymentStates`, empty for all. */
  payState: '' | '1' | '3'
}

/** Amounts of a month, in the base currency. */
export interface Forecast {
  /** Received on shipments, and still to be received. */
  yishou: number
  qianshou: number
  /** Paid for goods, and still to be paid. */
  yifu: number
  qianfu: number
  /** The same of costs. */
  yifufeiyong: number
  yingfufeiyong: number
}

export const getDepartmentUsers = () => $http.get<DepartmentUsers>('setting/getDepartmentTree2')
export const getPaymentMonths = (query: PaymentQuery) =>
  $http.askList<{ month: string; money: number }>('report/getPayapplyData', query)
/** Last, this and next month. */
export const getForecast = () => $http.getList<Forecast>('payapply/getPayandReceiveForecast')
