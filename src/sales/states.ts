/** The colour in which an offer's approval state is shown. */
export function offerStateKind(state: number) {
  if ([1, 2, 3, 7].includes(state)) return 'warning'
  if ([0, 4, 5].includes(state)) return 'primary'
  return state === 6 ? 'danger' : 'success'
}

export const accountStates = [
  { label: '未核算', value: 'Not Accounted' },
  { label: '已核算', value: 'Accounted' },
] as const
