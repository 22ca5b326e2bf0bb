import { $http, t, useRootStore } from '@/foundation'
import { askText } from '@/foundation/kit'

/** Asks for a credit limit, with or without commas between the thousands. Undefined if it is no number above 0. */
export async function askCreditLimit(current?: number) {
  const question = `${t('请输入信用额度')} ${useRootStore().basicCurrency}`
  const typed = (await askText(question, { value: String(current ?? '') }))?.trim()
  const limit = typed && /^\d{1,3}(,\d{3})+(\.\d+)?$/.test(typed) ? typed.replaceAll(',', '') : typed
  return Number(limit) > 0 && isFinite(Number(limit)) ? limit : undefined
}

/** `ids`: one customer, or several joined by commas. */
export const saveCreditLimit = (ids: number | string, value: string) =>
  $http.post('company/editCreditLimit', { ids, value })
