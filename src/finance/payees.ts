import { may } from '@/foundation'

/** Whom `SupplierInput` offers as payee or issuer: purchasing sees everybody at once, others no suppliers of goods. */
export const payees = () => (may('buy') ? { browse: true } : { query: { notype: '供货商' as const } })
