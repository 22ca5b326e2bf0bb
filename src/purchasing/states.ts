import { t } from '@/foundation'
import { PurchaseApproveState } from '@/foundation/util'

/** The approval of an order or of one request for it: its name, and the colour in which it is shown. */
export const approvalText = (state: unknown) => t(PurchaseApproveState.getLabel(Number(state)))
export const approvalKind = (state: unknown) => ['warning', 'primary', 'success', 'danger'][Number(state)] ?? 'primary'
