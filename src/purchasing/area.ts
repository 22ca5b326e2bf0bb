import type { Area } from '@/foundation/app/area'

export const purchasing: Area = {
  screens: [
    {
      route: 'waitbuyproduct',
      title: '新增采购单',
      openOnce: '已打开新增或修改采购单的标签页，请先关闭',
      load: () => import('./editor/PurchaseEditor.vue'),
    },
    { route: 'purchaselist', title: '采购单列表' },
    { route: 'purchasedetail', title: '采购单详情' },
    { route: 'purchaseapprove', title: '采购审核' },
    { route: 'qualitycheck', title: '质检管理' },
    { route: 'purchaseproductlist', title: '采购产品明细' },
    { route: 'supplierindex', title: '供应商管理' },
  ],
}
