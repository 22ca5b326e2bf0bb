/*
 * Lists the screens of shipping as data, each with a route, a tab title and a function that
 * imports its component when called, so reading this list loads none of them.
 */
import type { Area } from '@/foundation/app/area'

export const shipping: Area = {
  screens: [
    { route: 'waybilllist', title: '出运单列表', load: () => import('./list/WaybillList.vue') },
    {
      route: 'waybilladd',
      title: '新增出运单',
      openOnce: '已打开新增或修改出运单的标签页，请先关闭',
      // One editor serves new and changed shipments, which is why the message above speaks of
      // both.
      load: () => import('./editor/WaybillEditor.vue'),
    },
    { route: 'waybilldetail', title: '出运单详情', load: () => import('./detail/WaybillDetail.vue') },
    { route: 'dispatchadd', title: '新增发货单', load: () => import('./dispatch/DispatchEditor.vue') },
    { route: 'dispatchlist', title: '发货单列表', load: () => import('./dispatch/DispatchList.vue') },
    { route: 'returngoodsproductlist', title: '退货明细', load: () => import('./dispatch/ReturnList.vue') },
    { route: 'freight', title: '运费管理', singleTab: true, load: () => import('./costs/CostConfirmation.vue') },
    { route: 'inoutwarehouse', title: '产品入库', load: () => import('./stockin/StockIn.vue') },
  ],
}
