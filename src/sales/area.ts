/*
 * Lists the screens of the sales area, each with its route, its tab title and a function that
 * loads its component. Quotations, PIs and orders share one list component, and the latter two
 * name `offer` as their path.
 */
import type { Area } from '@/foundation/app/area'

/**
 * Each `import()` is wrapped in a function, so a screen's code is requested when `load` is called,
 * not when this list is read.
 */
export const sales: Area = {
  screens: [
    { route: 'offer', title: '报价列表', load: () => import('./list/OfferList.vue') },
    { route: 'pi', title: 'PI列表', path: 'offer', load: () => import('./list/OfferList.vue') },
    { route: 'order', title: '订单列表', path: 'offer', load: () => import('./list/OfferList.vue') },
    {
      route: 'offeradd',
      title: '新增报价订单',
      openOnce: '已打开新增或修改报价订单的标签页，请先关闭',
      load: () => import('./editor/OfferEditor.vue'),
    },
    { route: 'offerdetail', title: '报价订单详情', load: () => import('./detail/OfferDetail.vue') },
    {
      route: 'offerexamine',
      title: '报价订单审核',
      singleTab: 'menu',
      load: () => import('./approval/ApprovalList.vue'),
    },
    { route: 'inquiryadd', title: '新增询价', load: () => import('./inquiries/InquiryEditor.vue') },
    { route: 'inquirylist', title: '内部询价', load: () => import('./inquiries/InquiryList.vue') },
    { route: 'project', title: '项目管理', load: () => import('./projects/ProjectList.vue') },
    { route: 'saletarget', title: '销售目标', load: () => import('./targets/TargetList.vue') },
  ],
}
