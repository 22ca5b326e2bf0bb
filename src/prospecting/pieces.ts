import { lazy, lazyDialog } from '@/foundation/kit'

/** What one folder of this area has for the others; `index.ts` has what other areas use too. */

/**
 * Searches the global company database by keyword (`type` 1) or by industry (2), at once if it gets a `search`: its
 * fields go into the form.
 */
export const DatabaseSearchDialog = lazyDialog(() => import('./database/DatabaseSearchDialog.vue'))
/** What was searched for there, with the companies found, and the buttons for new searches (`type` as above). */
export const DatabaseSearchList = lazy(() => import('./database/DatabaseSearchList.vue'))
