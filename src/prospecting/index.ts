import { lazyDialog } from '@/foundation/kit'

export type { CompanyNameSearch } from './prospecting.types'

/**
 * Looks for a company's website by its name, to mine it: searches at once for `keyword`, in the country with the code
 * `gl`, or shows a stored search (`record`).
 */
export const CompanySearchDialog = lazyDialog(() => import('./names/CompanySearchDialog.vue'))
/** Finds the people and mail addresses on a website (`address`). */
export const MiningDialog = lazyDialog(() => import('./mining/MiningDialog.vue'))
