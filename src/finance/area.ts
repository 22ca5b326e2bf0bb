/*
 * Registers the finance screens: each entry ties a route name to a tab title and to a function
 * that imports the component. As the import runs only when `load` is called, listing a screen here
 * doesn't load its code.
 */
import type { Area } from '@/foundation/app/area'

/**
 * Route names are plain strings that callers repeat: `openPaymentRequest` opens "payapplydetail"
 * and `newPaymentRequest` opens "payapplyadd". Rename them in both places, as the compiler doesn't
 * connect the two.
 */
export const finance: Area = {
  screens: [
    { route: 'waitreceivelist', title: '收款列表', load: () => import('./receipts/ReceiptList.vue') },
    { route: 'lingkuanzhi', title: '领款', load: () => import('./receipts/ClaimingPage.vue') },
    { route: 'addreceipts', title: '新增收款', load: () => import('./receipts/NewReceipt.vue') },
    { route: 'payapplyadd', title: '新增付款申请', load: () => import('./payments/editor/PaymentEditor.vue') },
    { route: 'payapplydetail', title: '付款申请详情', load: () => import('./payments/detail/PaymentDetail.vue') },
    { route: 'payapplylist', title: '付款申请列表', load: () => import('./payments/PaymentList.vue') },
    {
      route: 'payapplyapprove',
      title: '付款审核',
      singleTab: 'menu',
      load: () => import('./payments/ApprovalList.vue'),
    },
    { route: 'invoiceadd', title: '新增发票', load: () => import('./invoices/InvoiceEditor.vue') },
    { route: 'invoicelist', title: '发票列表', load: () => import('./invoices/InvoiceList.vue') },
    { route: 'invoicenoticeproductlist', title: '开票通知明细', load: () => import('./invoices/NoticeList.vue') },
    { route: 'rebatetaxlist', title: '退税管理', load: () => import('./rebates/RebateList.vue') },
    { route: 'commissionCalculation', title: '提成核算', load: () => import('./commissions/CommissionSheet.vue') },
    { route: 'orderprereceive', title: '订单预收', load: () => import('./receipts/ExpectedReceipts.vue') },
  ],
}
