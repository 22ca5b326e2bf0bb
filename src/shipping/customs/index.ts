import { lazyDialog } from '@/foundation/kit'

/** "出运单据": the customs documents of a shipment; `filed` comes when they stand among its notes. */
export const CustomsDialog = lazyDialog(() => import('./CustomsDialog.vue'))
