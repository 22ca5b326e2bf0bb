/*
 * Reads and stores the settings for orders: payment terms, accounting, exchange rates and document
 * templates. Most functions pass the service's answer straight on; the accounting settings are
 * unwrapped first.
 */
import { $http, type Orgset } from '@/foundation'
import { cloneWithNulls, type TemplateType } from '@/foundation/util'
import { orEmpty } from '../orEmpty'
import type { AccountingConfig, DocTemplate, PaymentTerm, RateAdjustment } from '../settings.types'

export const savePaymentTerm = (term: Partial<PaymentTerm>) => $http.post<PaymentTerm>('setting/addPayment', term)
export const deletePaymentTerm = (id: number) => $http.do(`setting/delPayment?id=${id}`)

/**
 * The config is taken out of its wrapper before orEmpty sees it. A successful answer with a null
 * or missing accounting_config therefore gives {}, while a failed one keeps its other fields and
 * has undefined as data.
 */
export async function getAccounting() {
  const reply = await $http.get<{ accounting_config: AccountingConfig }>('setting/getApproveSetting')
  return orEmpty({ ...reply, data: reply.data?.accounting_config })
}
export const saveAccounting = (config: AccountingConfig) =>
  $http.post('setting/editAccountConfig', cloneWithNulls(config))

interface RateSettings {
  orgset: Orgset
  currencylist: { ename: string }[]
  adjustmentlist: RateAdjustment[]
}
export const getRateSettings = () => $http.get<RateSettings>('setting/huilvtiaozhengInit')
export const getRateAdjustments = () => $http.getList<RateAdjustment>('tool/getAdjustmentExchangeRate')
/**
 * Only these four fields are sent; whatever else the row holds stays behind.
 */
export const saveRateAdjustment = ({ id, ename, fixValue, balance }: Partial<RateAdjustment>) =>
  $http.post('setting/addExchangeRateAjustment', { id, ename, fixValue, balance })
/**
 * Unlike the deletes by id, this one posts the adjustment as it was passed in.
 */
export const deleteRateAdjustment = (adjustment: Partial<RateAdjustment>) =>
  $http.post('setting/delExchangeRateAjustment', adjustment)

export interface TemplateVariables {
  dataNameList: string[]
  productNameList: string[]
}
export const getTemplateVariables = (type: TemplateType) =>
  $http.ask<TemplateVariables>('setting/getPiTemplateVarName', { type })
export const saveTemplate = (template: Partial<DocTemplate>) =>
  $http.post<DocTemplate>('setting/addPiTemplate', template)
export const deleteTemplate = (id: number) => $http.do(`setting/delPiTemplate?id=${id}`)
