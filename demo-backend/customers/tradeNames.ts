/*
 * Lists, adds and deletes the extra company names that are kept under a customer's company id.
 * Each handler passes that id through visibleCompany before it answers with rows or changes them.
 */
import type { TradeName } from '../../src/customers/detail/customs/tradeNames.api'
import { actions, data, done, refuse } from '../actions'
import { collection } from '../records'
import { trimmed } from '../texts'
import { visibleCompany } from './access'

const specificCompanies = collection<TradeName & { companyid: number }>('specificCompanies')

actions({
  'LocalCustomsExtra/getSpecificCompanyList'(call) {
    const { id } = visibleCompany(call, call.args.customerId)
    return data(specificCompanies.filter(({ companyid }) => companyid === id))
  },

  'LocalCustomsExtra/newSpecificCustomer'(call) {
    const companyid = visibleCompany(call, call.args.CustomerId).id
    const companyName = trimmed(call.args.CompanyName) || refuse('请输入公司名称')
    return data(specificCompanies.add({ companyid, companyName }))
  },

  'LocalCustomsExtra/deleteCustomerInterests'(call) {
    // The request names only the row, so the row itself tells which company the caller must be
    // able to see.
    const { id, companyid } = specificCompanies.get(call.id) ?? refuse('参数错误')
    visibleCompany(call, companyid)
    specificCompanies.remove(id)
    return done()
  },
})
