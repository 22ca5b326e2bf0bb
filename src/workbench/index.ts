import { lazy } from '@/foundation/kit'

// Other areas may import only these parts of the workbench.
export type { ScheduleItem } from './workbench.types'

/**
 * The form for an entry of the schedule: a new one that starts with `title`, or a stored `item`. The parent component gives
 * the dialog.
 */
export const ScheduleForm = lazy(() => import('./schedule/ScheduleForm.vue'))

/** How many customers came in a period, by department. */
export const NewCustomersCard = lazy(() => import('./charts/NewCustomersCard.vue'))
/** How often each way of finding customers was used in a period. */
export const ProspectingCard = lazy(() => import('./charts/ProspectingCard.vue'))
/** Amounts beside their targets. */
export const TargetChart = lazy(() => import('./charts/TargetChart.vue'))
