import { t } from '@/foundation'
import { PurchaseApproveState } from '@/foundation/util'

/** The name and the colour of a value of `approvalStates`. */
export const approvalText = (state: unknown) => t(PurchaseApproveState.getLabel(Number(state)))
export const approvalKind = (state: unknown) => ['warning', 'primary', 'success', 'danger'][Number(state)] ?? 'primary'
