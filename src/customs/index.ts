import { $http, useRootStore } from '@/foundation'
import { lazy, lazyDialog } from '@/foundation/kit'

export type { TradeRecord } from './customs.types'
export {
  cancelSubscribe,
  checkSubscribe,
  getPurchasers,
  getPurchases,
  subscribe,
  type Purchaser,
  type SearchQuery,
} from './customs.api'

/** A list of trades with its pager (`list`); emits `detail` and `company` for what was clicked. */
export const TradeTable = lazy(() => import('./trades/TradeTable.vue'))
/** All details of one trade: `v-model`, `record`. */
export const TradeDetailDialog = lazyDialog(() => import('./trades/TradeDetailDialog.vue'))

/** Searches the customs data at once, by an HS code or by the name of the goods. */
export const openCustomsSearch = ({ hsCode = '', goodsName = '' }: { hsCode?: string; goodsName?: string }) =>
  useRootStore().newTabEvent({ name: '海关数据', route: 'customsdata', query: { hsCode, goodsName, search: true } })

/** Whether the user may search the customs data. */
export const mayUseCustomsData = () => $http.get<boolean>('LocalCustoms/checkPermission')
