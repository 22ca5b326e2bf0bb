export const accountStates = [
  { label: '未核算', value: 'not calculate' },
  { label: '已核算', value: 'calculated' },
] as const
