import type { Area } from '@/foundation/app/area'

export const prospecting: Area = {
  screens: [
    { route: 'quarnSearch', title: '全球企业库', keep: false },
    { route: 'bingMap', title: '地图搜索', keep: false },
    { route: 'searchbymap', title: '地图找客户', keep: false },
    { route: 'productnamesearch', title: '产品名搜索' },
    { route: 'websitemsg', title: '网站留言' },
    { route: 'aliinquiry', title: '平台询盘' },
    { route: 'exhibitiondata', title: '展会数据' },
    { route: 'domainsearchlist', title: '域名搜索' },
    { route: 'customerscene', title: '客户场景' },
  ],
}
