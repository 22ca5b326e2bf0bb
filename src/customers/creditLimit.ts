import { ElMessageBox } from 'element-plus'
import { $http, t, useRootStore } from '@/foundation'

/** What the user types, if it is a number above 0; anything else changes nothing. */
export const askCreditLimit = (current?: number) =>
  ElMessageBox.prompt(`${t('请输入信用额度')} ${useRootStore().basicCurrency}`, t('提示'), {
    inputValue: String(current ?? ''),
  }).then(
    ({ value }) => (Number(value) > 0 && isFinite(Number(value)) ? value : undefined),
    () => undefined,
  )

/** `ids`: one customer, or several joined by commas. */
export const saveCreditLimit = (ids: number | string, value: string) =>
  $http.post('company/editCreditLimit', { ids, value })
