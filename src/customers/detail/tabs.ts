import type { Component } from 'vue'
import { may, t } from '@/foundation'
import { lazy } from '@/foundation/kit'
import type { PoolSettings } from '../customers.types'

export interface CustomerTab {
  key: string
  label: string
  /** Gets the customer as `company`. Tabs without a component are in `CustomerDetail.vue`. */
  component?: Component
}

/** The tabs of a customer, in their order. */
export const customerTabs: CustomerTab[] = [
  { key: '1', label: t('资料') },
  { key: '2', label: t('来往动态') },
  {
    key: '10',
    label: t('信用额度'),
    component: lazy(() => import('./figures/CustomerCredit.vue')),
  },
  { key: '3', label: t('订单##plural'), component: lazy(() => import('./figures/CustomerOrders.vue')) },
  { key: '4', label: t('出运'), component: lazy(() => import('./figures/CustomerShipments.vue')) },
  {
    key: '5',
    label: t('出运收款'),
    component: lazy(() => import('./figures/CustomerReceivables.vue')),
  },
  { key: '6', label: t('附件'), component: lazy(() => import('./files/CustomerFiles.vue')) },
  { key: '7', label: t('产品##plural'), component: lazy(() => import('./figures/CustomerProducts.vue')) },
  {
    key: '8',
    label: t('收货地址'),
    component: lazy(() => import('./addresses/CustomerAddresses.vue')),
  },
  { key: '9', label: t('海关数据'), component: lazy(() => import('./customs/CustomerCustoms.vue')) },
]

/** In the public pool, the organisation can restrict everybody but administrators to the first tab. */
export const mayOpenTab = (key: string, pool?: PoolSettings) =>
  key === '1' || !pool || Boolean(Number(pool.showtab)) || may('administer')
