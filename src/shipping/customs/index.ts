import { lazyDialog } from '@/foundation/kit'

/** "出运单据": makes the customs documents of a shipment. Emits `filed` when they are among its notes. */
export const CustomsDialog = lazyDialog(() => import('./CustomsDialog.vue'))
