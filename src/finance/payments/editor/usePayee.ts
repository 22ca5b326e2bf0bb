import { computed, shallowRef, type Ref } from 'vue'
import { toastOnError, useReadsBeforeSubmit, warnOfChanges } from '@/foundation/kit'
import type { SupplierAccount, SupplierRow } from '@/purchasing'
import { getAccounts, type PaymentForm } from '../payments.api'

const accountFields = {
  supplierPayName: 'payName',
  supplierPayAccount: 'payAccount',
  supplierBankName: 'bankName',
  supplierBankAddress: 'bankAddress',
} as const
const bankFields = Object.keys(accountFields) as (keyof typeof accountFields)[]

/** A payment request's payee and his bank account. */
export function usePayee(request: Ref<PaymentForm>) {
  const accounts = shallowRef<(SupplierAccount & { id: number })[]>([])
  const readBeforeSubmit = useReadsBeforeSubmit()

  const bankIn = (account: SupplierAccount) => Object.values(accountFields).map((field) => account[field] ?? '')
  const bank = computed(() => bankFields.map((field) => request.value[field] ?? '').join())

  async function readAccounts() {
    const { supplierid } = request.value
    const reply = await toastOnError(readBeforeSubmit('accounts', supplierid ? getAccounts(supplierid) : undefined))
    accounts.value = reply?.data ?? []
  }

  /** The account chosen for each payee, in case the payee is chosen again. */
  const chosen = new Map<number | undefined, number | undefined>()
  function chooseAccount(id?: number) {
    const account = accounts.value.find((one) => one.id === id)
    request.value.accountid = id
    chosen.set(request.value.supplierid, id)
    if (!account) return
    for (const [field, source] of Object.entries(accountFields)) {
      Object.assign(request.value, { [field]: account[source] })
    }
  }

  return {
    accounts,
    /** The chosen account; none once its fields were typed over, so that it can be chosen again. */
    account: computed(
      () => accounts.value.find((one) => one.id === request.value.accountid && bankIn(one).join() === bank.value)?.id,
    ),
    chooseAccount,

    /** Changes the payee, with the bank account. */
    async choose({ id: supplierid, companyName }: Partial<Pick<SupplierRow, 'id' | 'companyName'>>) {
      const noAccount = Object.fromEntries(bankFields.map((field) => [field, '']))
      accounts.value = []
      Object.assign(request.value, { supplierid, supplierCompanyName: companyName, accountid: undefined, ...noAccount })
      await readAccounts()
      // An account that was typed while the list was being read stays.
      const typed = bankFields.some((field) => request.value[field])
      const [only, ...others] = accounts.value
      const account = others.length ? accounts.value.find((one) => one.id === chosen.get(supplierid)) : only
      if (account && !typed) chooseAccount(account.id)
      if (others.length) request.value.save2Supplier = false
    },

    /**
     * Reads the accounts for a stored request. A single one is filled in as it is now, by the form's
     * `countAsSaved`. With several, the stored fields stay, as they may have been typed.
     */
    async read(countAsSaved?: (change: () => void) => void) {
      const stored = bank.value
      await readAccounts()
      const [only, ...others] = accounts.value
      const known = others.length ? accounts.value.find(({ id }) => id === request.value.accountid) : only
      if (!countAsSaved || !known || stored !== bank.value) return
      const now = bankIn(known)
      if (!others.length) countAsSaved(() => chooseAccount(known.id))
      if (stored === now.join()) return
      const text = others.length
        ? '供应商资料中的收款账号与此申请不同，付款前请核对：{}'
        : '收款账号已换成供应商资料中的：{}'
      warnOfChanges(text, now.filter(Boolean))
    },

    /** Takes over corrections of the account since it was chosen, and names them. */
    async renewAccount(): Promise<string[]> {
      const { supplierid, accountid } = request.value
      const before = accounts.value.find(({ id }) => id === accountid)
      const reply = before && (await getAccounts(supplierid!))
      if (!reply?.data) return []
      accounts.value = reply.data
      const now = reply.data.find(({ id }) => id === accountid)
      const [was, is] = [before, now].map(
        (account) => (field: keyof typeof accountFields) => account?.[accountFields[field]] ?? '',
      )
      // Fields that were typed over stay.
      const corrected = bankFields.filter((field) => request.value[field] === was(field) && is(field) !== was(field))
      for (const field of corrected) request.value[field] = is(field)
      if (corrected.length) request.value.accountid = now?.id
      return corrected.map(is)
    },

    clear() {
      readBeforeSubmit.drop()
      accounts.value = []
      chosen.clear()
    },
  }
}
