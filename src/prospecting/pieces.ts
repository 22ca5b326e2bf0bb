import { lazy, lazyDialog } from '@/foundation/kit'

/** Components that several folders of this area use; those for other areas, too, are in `index.ts`. */

/**
 * Searches the global company database by keyword (`type` 1) or by industry (2), at once if it gets a `search`: its
 * fields go into the form.
 */
export const DatabaseSearchDialog = lazyDialog(() => import('./database/DatabaseSearchDialog.vue'))
/** The searches of the database so far, with their companies, and the buttons for new ones (`type` as above). */
export const DatabaseSearchList = lazy(() => import('./database/DatabaseSearchList.vue'))
