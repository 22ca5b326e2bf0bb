import { ref, type Ref } from 'vue'
import { t } from '@/foundation'
import { leftOf, utils, type Numeric } from '@/foundation/util'
import type { FeeEntry, WaitingProduct, WaybillForm } from './editor.api'

/** What no shipment has taken of its order's costs yet, or of its discount. */
export const openCosts = ({ saleTotalCost, useTotalCost }: WaitingProduct) => leftOf(saleTotalCost, useTotalCost)

/** What a shipment charges of its orders' costs, for each order that has come since it was opened. */
export function useCostShares(waybill: Ref<WaybillForm>) {
  const fees = ref<FeeEntry[]>([])
  const find = (offer: number) => fees.value.find(({ offer_id }) => offer_id === offer)

  /** Whatever else the shipment's costs hold stays. */
  function setFee(fee: FeeEntry, fright: Numeric) {
    waybill.value.freight = utils.numAddArr([waybill.value.freight, fright, -Number(fee.fright)])
    fee.fright = fright
  }

  return {
    fees,
    setFee,

    join(product: WaitingProduct) {
      const { offer_id, offer_number: code } = product
      if (find(offer_id)) return
      fees.value.push({ offer_id, code, fright: 0 })
      setFee(fees.value.at(-1)!, openCosts(product))
    },
    leave(offer: number) {
      const fee = find(offer)
      if (!fee) return
      setFee(fee, 0)
      fees.value = fees.value.filter((other) => other !== fee)
    },

    /** Follows what the orders have left by now, unless the user has typed a smaller share. Names what has changed. */
    renew(joined: WaitingProduct[], waiting: WaitingProduct[]): string[] {
      return fees.value.flatMap((fee) => {
        const [before, now] = [joined, waiting].map((all) => all.find(({ offer_id }) => offer_id === fee.offer_id))
        if (!before || !now) return []
        const [was, is, share] = [openCosts(before), openCosts(now), Number(fee.fright)]
        const isLess = is < 0 ? share >= is : share <= is
        if (was === is || (share !== was && isLess)) return []
        setFee(fee, is)
        return [`${fee.code} ${t('费用')} ${is}`]
      })
    },
  }
}
