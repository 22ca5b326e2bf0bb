import type { Area } from '@/foundation/app/area'

export const customs: Area = {
  screens: [
    { route: 'customsdata', title: '海关数据' },
    { route: 'singleCustomsTrade', title: '公司贸易记录', keep: false },
    { route: 'customsStatistic', title: '海关统计', keep: false },
  ],
}
