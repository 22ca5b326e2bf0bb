import { computed, ref, type Ref } from 'vue'
import { hiddenPrice, useRights, useRootStore, type Reply } from '@/foundation'
import { useLoad, useUnsaved } from '@/foundation/kit'
import { grouped, utils, type Numeric } from '@/foundation/util'

interface Accounts<Line> {
  productlist: Line[]
  payapplylist: { money: number; exchangeRate: number }[]
}

/**
 * What an order or a shipment has brought and cost. What finance enters into its `lines` outlasts newer receipts and
 * payments, until it is `saved`. `costs`, `money` and the `sum` of the lines are in the base currency.
 */
export function useBooks<Line extends { rebateMoney: number | null }, Books extends Accounts<Line>>(
  fetch: () => Promise<Reply<Books & Accounts<Line>>>,
) {
  const { isFinance, isSensitive } = useRights()
  const store = useRootStore()

  const lines = ref([]) as Ref<Line[]>
  const { saved, unsaved } = useUnsaved(() => lines.value)
  const read = useLoad(fetch, {
    take({ productlist }) {
      if (unsaved()) return
      lines.value = productlist.map((line) => ({ ...line, rebateMoney: line.rebateMoney ?? 0 }))
      saved()
    },
  })

  const costs = computed(() =>
    utils.numAddArr(read.data!.payapplylist, ({ money, exchangeRate }) => utils.numMul([money, exchangeRate])),
  )
  const money = (value: Numeric) => ((value ?? '') === '' ? '' : `${store.baseCurrencySign} ${grouped(value)}`)
  const sum = (value: (line: Line) => number | null) =>
    isSensitive ? money(utils.numAddArr(lines.value, value)) : hiddenPrice
  return { read, lines, saved, costs, money, sum, mayAccount: isFinance && isSensitive }
}
