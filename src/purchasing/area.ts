/*
 * Describes the purchasing screens as plain data: each entry ties a route to a title and to the
 * component that is shown for it.
 */
import type { Area } from '@/foundation/app/area'

export const purchasing: Area = {
  screens: [
    {
      route: 'waitbuyproduct',
      title: '新增采购单',
      openOnce: '已打开新增或修改采购单的标签页，请先关闭',
      // The import sits inside a function, so a screen's code is loaded when `load` is called and
      // not when this list is read.
      load: () => import('./editor/PurchaseEditor.vue'),
    },
    { route: 'purchaselist', title: '采购单列表', load: () => import('./list/PurchaseList.vue') },
    { route: 'purchasedetail', title: '采购单详情', load: () => import('./detail/PurchaseDetail.vue') },
    {
      route: 'purchaseapprove',
      title: '采购审核',
      singleTab: 'menu',
      load: () => import('./approval/ApprovalList.vue'),
    },
    { route: 'qualitycheck', title: '质检管理', load: () => import('./quality/QualityCheckList.vue') },
    { route: 'purchaseproductlist', title: '采购产品明细', load: () => import('./list/PurchaseLineList.vue') },
    { route: 'supplierindex', title: '供应商管理', load: () => import('./suppliers/SupplierList.vue') },
  ],
}
