export const accountStates = [
  { label: '未核算', value: 'not calculate' },
  { label: '已核算', value: 'calculated' },
] as const

/** How much of a shipment line has left. */
export const lineDispatchState = (state: number) => ['未发', '部分', '全部##state'][state] ?? ''
export const lineStateKind = (state: number) => ['', 'warning', 'success'][state]
