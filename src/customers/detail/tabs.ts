import type { Component } from 'vue'
import { t } from '@/foundation'
import { hasRight } from '@/foundation/session/rights'
import type { PoolSettings } from '../customers.types'

export interface CustomerTab {
  key: string
  label: string
  /** Gets the customer as `company`. Left out where the detail draws the tab itself. */
  component?: Component
}

/**
 * The tabs of a customer, in their order. A new one is a line here:
 * { key: '7', label: t('产品'), component: defineAsyncComponent(() => import('./CustomerProducts.vue')) }
 */
export const customerTabs: CustomerTab[] = [
  { key: '1', label: t('资料') },
  { key: '2', label: t('来往动态') },
]

/** Customers of the public pool show no more than the organisation allows. */
export const mayOpenTab = (key: string, pool?: PoolSettings) =>
  key === '1' || !pool || Boolean(Number(pool.showtab)) || hasRight(116)
