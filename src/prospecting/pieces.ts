import { promised } from '@/foundation/kit'
import type { DatabaseQuery } from './prospecting.types'

/** What one folder of this area has for the others; `index.ts` has what other areas use too. */

/**
 * Searches the global company database by keyword (`type` 1) or by industry (2), at once if it gets a `search`: its
 * fields go into the form.
 */
export const DatabaseSearchDialog = promised<{ type: 1 | 2; search?: Partial<DatabaseQuery> }, { closed: [] }>()
/** What was searched for there, with the companies found, and the buttons for new searches. */
export const DatabaseSearchList = promised<{ type: 1 | 2 }>()
