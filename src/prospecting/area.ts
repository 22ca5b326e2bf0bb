/*
 * Describes one area of the program as plain data: its screens, each with a route, a title and a
 * loader, and what happens when the user changes or logs out. The components are imported inside
 * functions, so a screen's code is fetched when its `load` is called and not when the area is
 * registered. `endMapSession` is imported directly instead, because the two callbacks need it at
 * hand whether or not the map has ever been opened.
 */
import type { Area } from '@/foundation/app/area'
import { endMapSession } from './map/mapSession'

/**
 * Shared by the routes `bingMap` and `searchbymap`, so that both lead to the same component; a
 * change to the map search reaches both.
 */
const mapSearch = () => import('./map/MapSearch.vue')

/**
 * The map session ends on a change of user as well as on logout, so that the next user doesn't
 * continue the session of the one before.
 */
export const prospecting: Area = {
  screens: [
    { route: 'customerscene', title: '客户联系人挖掘', load: () => import('./records/CustomerScene.vue') },
    { route: 'domainsearchlist', title: '联系人挖掘记录', load: () => import('./records/MinedSites.vue') },
    { route: 'productnamesearch', title: '产品搜', load: () => import('./products/ProductSearches.vue') },
    { route: 'autotask', title: '自动任务', load: () => import('./records/TaskList.vue') },
    { route: 'quarnSearch', title: '行业搜', load: () => import('./database/IndustrySearch.vue') },
    { route: 'bingMap', title: '地图搜客户', load: mapSearch },
    { route: 'searchbymap', title: '地图搜客户', load: mapSearch },
    { route: 'websitemsg', title: '网站留言', load: () => import('./incoming/WebsiteMessages.vue') },
    { route: 'aliinquiry', title: '平台询盘', load: () => import('./incoming/MarketInquiries.vue') },
    { route: 'exhibitiondata', title: '展会采购商', load: () => import('./incoming/FairBuyers.vue') },
  ],
  userChanged: endMapSession,
  loggedOut: endMapSession,
}
