export type { Bank, DocTemplate, Head, OrgCost, OrgShipper, PaymentTerm, PayType, TemplateType } from './settings.types'
export { getHeads, getOrgCosts, getPaymentTerms, getPayTypes, getShippers, getTemplates } from './settings.api'
export { getMessageTypes } from './system/system.api'
export { useRules } from './useRules'
