import { may, t } from '@/foundation'
import { openPurchase } from '@/purchasing'
import { openOffer } from '@/sales'
import { openWaybill } from '@/shipping'
import type { PaymentTargetType } from '../finance.types'
import type { PaymentItem } from './payments.api'

/** The kinds of documents that a request can pay, with the name of each kind's sum; of equal sums the first one counts. */
export const kinds: Record<PaymentTargetType, string> = {
  采购单: '采购总金额',
  订单: '订单总金额',
  出运单: '出运总金额',
  采购其他费用: '采购其他费用总金额',
}

/** Gives what opens an item's document; nothing if the user may not see it. */
export function opener({ targetType, targetid }: PaymentItem) {
  if (!targetid) return
  if (targetType === '订单') return () => openOffer(targetid)
  if (targetType === '出运单') return () => openWaybill(targetid)
  return may('openPurchases') ? () => openPurchase(targetid, t('采购详情')) : undefined
}

/** A row of the breakdown of an item's amount. */
export interface Part {
  type?: string
  money?: number | string | null
}

/** The breakdown of an item's amount; empty if its JSON can't be read. */
export function partsOf({ muitJson }: Pick<PaymentItem, 'muitJson'>): Part[] {
  try {
    const parts: unknown = JSON.parse(muitJson || '[]')
    return Array.isArray(parts) ? parts : []
  } catch {
    return []
  }
}
