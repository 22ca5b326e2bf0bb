/*
 * Reads the lists that the settings offer to other code, such as bank accounts and payment terms.
 * Each call sends its own request and nothing is kept here.
 */
import { $http } from '@/foundation'
import type { TemplateType } from '@/foundation/util'
import type { Bank, DocTemplate, Letterhead, OrgCost, OrgShipper, PaymentTerm, PayType } from './settings.types'

export const getLetterheads = () => $http.getList<Letterhead>('config/getOrganizationHead')
/** The organisation's own accounts. */
export const getBanks = () => $http.getList<Bank>('config/getbanklist')
export const getOrgCosts = () => $http.getList<OrgCost>('setting/getOrgCostList')
export const getShippers = () => $http.getList<OrgShipper>('Orgshipper/getList')
export const getPayTypes = () => $http.getList<PayType>('payapply/getPayTypeList')
export const getTemplates = (type: TemplateType) => $http.askList<DocTemplate>('setting/getPiTemplateList', { type })

export async function getPaymentTerms() {
  // The service wraps this list in an object. Taking it out while keeping the reply's other fields
  // gives callers the rows as `data`, which is undefined if the reply brought none.
  const reply = await $http.get<{ paymentlist: PaymentTerm[] }>('setting/getApproveSetting')
  return { ...reply, data: reply.data?.paymentlist }
}
