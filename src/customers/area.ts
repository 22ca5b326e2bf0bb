/*
 * Describes the customer screens as data: each entry ties a route and a Chinese title to a
 * function that imports the component, so a screen's code is fetched only once its `load` is
 * called.
 */
import type { Area } from '@/foundation/app/area'

export const customers: Area = {
  screens: [
    { route: 'customerlist', title: '联系客户', load: () => import('./list/CustomerList.vue'), singleTab: 'menu' },
    { route: 'companydetail', title: '客户详情', load: () => import('./detail/CustomerDetail.vue') },
    { route: 'customerunfamiliar', title: '陌生客户', load: () => import('./leads/LeadList.vue') },
    { route: 'customeropensea', title: '公海客户', load: () => import('./pool/PublicPool.vue') },
    {
      route: 'customerfindingduplicate',
      title: '客户查重',
      load: () => import('./duplicates/DuplicateFinder.vue'),
    },
    { route: 'addresslist', title: '地址列表', load: () => import('./addresses/AddressList.vue') },
  ],
}
