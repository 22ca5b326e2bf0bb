import { $http } from '@/foundation'
import type { Bank, DocTemplate, Head, OrgCost, OrgShipper, PaymentTerm, PayType, TemplateType } from './settings.types'

export const getHeads = () => $http.get<Head[]>('config/getOrganizationHead')
/** The organisation's own accounts. */
export const getBanks = () => $http.get<Bank[]>('config/getbanklist')
export const getOrgCosts = () => $http.get<OrgCost[]>('setting/getOrgCostList')
export const getShippers = () => $http.get<OrgShipper[]>('Orgshipper/getList')
export const getPayTypes = () => $http.get<PayType[]>('payapply/getPayTypeList')
export const getTemplates = (type: TemplateType) => $http.post<DocTemplate[]>('setting/getPiTemplateList', { type })

export async function getPaymentTerms() {
  const reply = await $http.get<{ paymentlist: PaymentTerm[] }>('setting/getApproveSetting')
  return { ...reply, data: reply.data?.paymentlist }
}
