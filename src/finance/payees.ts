import { may } from '@/foundation'

/** The suppliers that `SupplierInput` offers: buyers can browse all, others find only those that sell no goods. */
export const payees = () => (may('buy') ? { browse: true } : { query: { notype: '供货商' as const } })
