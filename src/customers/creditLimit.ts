import { ElMessageBox } from 'element-plus'
import { $http, t, useRootStore } from '@/foundation'

/** Commas stand between thousands only: elsewhere they could mean a decimal point. */
const amount = /^(\d+|\d{1,3}(,\d{3})+)(\.\d+)?$/
const plain = (text?: string) => (text ?? '').trim().replaceAll(',', '')

/** What the user types, without its commas; undefined if he thinks better of it. */
export const askCreditLimit = (current?: number) =>
  ElMessageBox.prompt(`${t('请输入信用额度')} ${useRootStore().basicCurrency}`, t('提示'), {
    inputValue: String(current ?? ''),
    inputValidator: (text) => (amount.test(text?.trim()) && Number(plain(text)) > 0) || t('请输入正确的金额'),
  }).then(
    ({ value }) => plain(value),
    () => undefined,
  )

/** `ids`: one customer, or several joined by commas. */
export const saveCreditLimit = (ids: number | string, value: string) =>
  $http.post('company/editCreditLimit', { ids, value })
