import { lazyDialog } from '@/foundation/kit'

/** What other areas use of lead discovery. */
export type { CompanyNameSearch } from './prospecting.types'

/**
 * Looks for a company's website by its name, to mine it: searches at once for `keyword`, in the country with the code
 * `gl`, or shows a stored search (`record`).
 */
export const CompanySearchDialog = lazyDialog(() => import('./names/CompanySearchDialog.vue'))
/** Whom a website names, and their addresses (`address`). */
export const MiningDialog = lazyDialog(() => import('./mining/MiningDialog.vue'))
