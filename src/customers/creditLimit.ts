import { $http, t, useRootStore } from '@/foundation'
import { askText } from '@/foundation/kit'

/** What the user types, if it is a number above 0; anything else changes nothing. */
export async function askCreditLimit(current?: number) {
  const question = `${t('请输入信用额度')} ${useRootStore().basicCurrency}`
  const limit = await askText(question, { value: String(current ?? '') })
  return Number(limit) > 0 && isFinite(Number(limit)) ? limit : undefined
}

/** `ids`: one customer, or several joined by commas. */
export const saveCreditLimit = (ids: number | string, value: string) =>
  $http.post('company/editCreditLimit', { ids, value })
