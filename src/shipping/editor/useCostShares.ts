import { ref, type Ref } from 'vue'
import { t } from '@/foundation'
import { covered, utils, type Numeric } from '@/foundation/util'
import type { FeeEntry, WaitingProduct, WaybillForm } from './editor.api'

/** Costs or discount of an order that no shipment has charged yet. */
export const openCosts = ({ weifenpeifeiyong, saleTotalCost, useTotalCost }: WaitingProduct) =>
  weifenpeifeiyong ?? covered(saleTotalCost, utils.numAddArr([saleTotalCost, -useTotalCost]))

/** The shares in their orders' costs that a shipment charges, for orders that were added in the editor. */
export function useCostShares(waybill: Ref<WaybillForm>) {
  const fees = ref<FeeEntry[]>([])
  const find = (offer: number) => fees.value.find(({ offer_id }) => offer_id === offer)

  /** Changes the share of an order, and the shipment's costs by the difference. */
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

    /** Adjusts the shares to the orders' current costs, unless the user has typed a smaller one. Returns what has changed. */
    renew(joined: WaitingProduct[], waiting: WaitingProduct[]): string[] {
      return fees.value.flatMap((fee) => {
        const [before, now] = [joined, waiting].map((all) => all.find(({ offer_id }) => offer_id === fee.offer_id))
        if (!before || !now) return []
        const [was, is, share] = [openCosts(before), openCosts(now), Number(fee.fright)]
        const isLess = was < 0 ? share >= is : share <= is
        if (was === is || (share !== was && isLess)) return []
        setFee(fee, is)
        return [`${fee.code} ${t('费用')} ${is}`]
      })
    },
  }
}
