import { computed, ref, type Ref } from 'vue'
import { hiddenPrice, useRights, useRootStore, type Reply } from '@/foundation'
import { useLoad, useMergeOnSave, useUnsaved } from '@/foundation/kit'
import { formatMoney, type Numeric, utils } from '@/foundation/util'

interface Accounts<Line> {
  productlist: Line[]
  payapplylist: { money: number; exchangeRate: number }[]
}

/**
 * The income and costs of an order or a shipment. Unsaved entries in its `lines` stay when prices, receipts or payments
 * change meanwhile. `costs`, `money` and the `sum` of the lines are in the base currency.
 */
export function useBooks<Line extends { rebateMoney: number | null }, Books extends Accounts<Line>>(
  fetch: () => Promise<Reply<Books & Accounts<Line>>>,
) {
  const { isFinance, isSensitive } = useRights()
  const store = useRootStore()

  const lines = ref([]) as Ref<Line[]>
  const { saved, unsaved } = useUnsaved(() => lines.value)
  const put = ({ productlist }: Accounts<Line>) =>
    (lines.value = productlist.map((line) => ({ ...line, rebateMoney: line.rebateMoney ?? 0 })))
  const read = useLoad(fetch, {
    take(books) {
      if (unsaved()) return void merge.refresh()
      put(books)
      merge.setBaseline(books)
      saved()
    },
  })
  /** Shows figures that have changed meanwhile before the books are closed. */
  const merge = useMergeOnSave<Books & Accounts<Line>>(fetch, {
    mine: () => ({ productlist: lines.value }) as Partial<Books & Accounts<Line>>,
    put(books) {
      put(books)
      read.data = books
    },
    watched: ['receiveNet', 'amount', 'count', 'actual_purchase', 'actPurchaseMoney', 'finishedCost'],
    names: {
      receiveNet: '净收款',
      actual_purchase: '采购单价',
      actPurchaseMoney: '采购单价',
      finishedCost: '加工成本',
      rebateMoney: '退税金额',
      actual_export_tax_rate: '总关税',
      tariffMoney: '总关税',
    },
  })

  const costs = computed(() =>
    utils.numAddArr(read.data!.payapplylist, ({ money, exchangeRate }) => utils.numMul([money, exchangeRate])),
  )
  const money = (value: Numeric) => ((value ?? '') === '' ? '' : `${store.baseCurrencySign} ${formatMoney(value)}`)
  const sum = (value: (line: Line) => number | null) =>
    isSensitive ? money(utils.numAddArr(lines.value, value)) : hiddenPrice
  return { read, lines, saved, join: merge.join, costs, money, sum, mayAccount: isFinance && isSensitive }
}
