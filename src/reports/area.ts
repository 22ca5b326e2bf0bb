/*
 * Lists the report screens, each with its route, its title and a function that loads its
 * component. The screens are independent of each other, and the list itself only describes them;
 * nothing is loaded until a `load` is called.
 */
import type { Area } from '@/foundation/app/area'

/**
 * Keep each `import()` inside its arrow function. Written directly, it would start loading as soon
 * as this list is read, for all screens at once.
 */
export const reports: Area = {
  screens: [
    { route: 'customercount', title: '客户统计', load: () => import('./customers/CustomerReports.vue') },
    { route: 'waybilldata', title: '出运统计', load: () => import('./shipments/ShipmentReports.vue') },
    { route: 'purchasedata', title: '采购统计', load: () => import('./purchases/PurchaseReports.vue') },
    { route: 'productdata', title: '产品统计', load: () => import('./products/ProductReports.vue') },
    { route: 'emaildata', title: '邮件统计', load: () => import('./mail/MailReport.vue') },
    { route: 'payandreceive', title: '收付款统计', load: () => import('./payments/MoneyForecast.vue') },
    { route: 'accountingdata', title: '核算统计', load: () => import('./accounting/AccountingReports.vue') },
    { route: 'payapplydata', title: '付款统计', load: () => import('./payments/PaymentMonths.vue') },
    { route: 'viewablechart', title: '可视化报表', load: () => import('./board/ChartBoard.vue') },
    { route: 'xiaoshoushujutongji', title: '销售统计', load: () => import('./sales/SalesReports.vue') },
  ],
}
