import type { Area } from '@/foundation/app/area'

export const products: Area = {
  screens: [
    { route: 'productlist', title: '产品列表', load: () => import('./list/ProductList.vue') },
    { route: 'productdetail', title: '产品详情', load: () => import('./detail/ProductDetail.vue') },
    { route: 'productsetting', title: '产品设置', load: () => import('./settings/ProductSettings.vue') },
    { route: 'productstock', title: '产品库存', load: () => import('./stock/StockList.vue') },
    { route: 'inoutlist', title: '出入库记录', load: () => import('./stock/StockLog.vue') },
  ],
}
