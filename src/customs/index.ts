import { $http, hasScreen, useRootStore } from '@/foundation'

export const hasCustomsSearch = () => hasScreen('customsdata')

/** Searches the customs data at once, by an HS code or by the name of the goods. */
export const openCustomsSearch = ({ hsCode = '', goodsName = '' }: { hsCode?: string; goodsName?: string }) =>
  useRootStore().newTabEvent({ name: '海关数据', route: 'customsdata', query: { hsCode, goodsName, search: true } })

/** Whether the user may search the customs data. */
export const mayUseCustomsData = () => $http.get<boolean>('LocalCustoms/checkPermission')
