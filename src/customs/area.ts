/*
 * Registers the three customs screens by route and title; each component is imported only when its
 * load function is called.
 */
import type { Area } from '@/foundation/app/area'

export const customs: Area = {
  screens: [
    { route: 'customsdata', title: '海关数据', load: () => import('./search/CustomsSearch.vue') },
    {
      route: 'singleCustomsTrade',
      title: '海关交易记录',
      load: () => import('./trades/SingleTradeList.vue'),
    },
    { route: 'customsStatistic', title: '海关统计', load: () => import('./usage/CustomsUsage.vue') },
  ],
}
