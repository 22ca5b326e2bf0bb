import { hasRight } from '@/foundation'

/** Whom `SupplierInput` offers as payee or issuer: purchasing sees everybody at once, others no suppliers of goods. */
export const payees = () => (hasRight(801) ? { browse: true } : { query: { notype: '供货商' as const } })

/** Where a payment request keeps what it takes of its payee's account. */
export const accountFields = {
  supplierPayName: 'payName',
  supplierPayAccount: 'payAccount',
  supplierBankName: 'bankName',
  supplierBankAddress: 'bankAddress',
} as const
