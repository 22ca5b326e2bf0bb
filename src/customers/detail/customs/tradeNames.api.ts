/*
 * Lists, adds and deletes the further trade names of a customer, each with one request.
 */
import { $http, queryText } from '@/foundation'

/** A further name under which the customer trades. */
export interface TradeName {
  id: number
  companyName: string
}
export const getTradeNames = (customerId: number) =>
  $http.getList<TradeName>('LocalCustomsExtra/getSpecificCompanyList' + queryText({ customerId }))
/**
 * The capital letters belong to the request, because the parameters' names become its keys.
 */
export const addTradeName = (CustomerId: number, CompanyName: string) =>
  $http.post('LocalCustomsExtra/newSpecificCustomer', { CustomerId, CompanyName })
export const deleteTradeName = (id: number) => $http.do(`LocalCustomsExtra/deleteCustomerInterests?id=${id}`)
