/*
 * Gives screens the colour of an offer's approval state and the choices for accounting. The wide
 * key type accepts any number, so an unknown state finds undefined at run time.
 */
import { offerStates } from '@/foundation/util'

/** The colour in which an offer's approval state is shown. */
export const offerStateKinds: Record<number, string> = {
  [offerStates.draft]: 'primary',
  [offerStates.costsWait]: 'warning',
  [offerStates.costsConfirmed]: 'warning',
  [offerStates.waits]: 'warning',
  [offerStates.autoPassed]: 'primary',
  [offerStates.passed]: 'primary',
  [offerStates.refused]: 'danger',
  [offerStates.costless]: 'warning',
  [offerStates.accounted]: 'success',
} satisfies Record<(typeof offerStates)[keyof typeof offerStates], string>

/**
 * The labels are Chinese, the values English strings; as const keeps them as literal types.
 */
export const accountStates = [
  { label: '未核算', value: 'Not Accounted' },
  { label: '已核算', value: 'Accounted' },
] as const
