import { approvalStates } from '@/foundation/util'

/** The look of an approval's state: what is done, and what must be done again. */
export const stateKind = (state: number) =>
  ({ [approvalStates.passed]: 'success', [approvalStates.returned]: 'danger' })[state] ?? 'info'
