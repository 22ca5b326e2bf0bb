import { fromStandardUnits, isSameQuantity, takeInOrder, toStandardUnits, utils, type Numeric } from '@/foundation/util'
import type { StockBatchRow } from '@/products'
import type { PurchaseLineRow } from '@/purchasing'
import type { WaitingGoods } from './dispatch.api'

/**
 * A batch or purchase line that goods are taken from. `willbindcount` is the quantity taken, in the unit of the source:
 * purchase lines have their own unit, batches count in standard units. The shipment line may have a third unit.
 */
export type BatchSource = StockBatchRow & { willbindcount?: Numeric }
export type PurchaseSource = PurchaseLineRow & { willbindcount?: Numeric }

/** The sources of a line, either batches or purchase lines. `count` is in standard units. */
export type Binding =
  { type: '库存'; count: number; sources: BatchSource[] } | { type: '采购'; count: number; sources: PurchaseSource[] }

/** A line of a new dispatch note. */
export interface DispatchDraft extends WaitingGoods {
  remark: string
  binding?: Binding
}

const { numAddArr, numDiv } = utils
export const notSent = ({ count, dispatchCount }: WaitingGoods) => numAddArr([count, -dispatchCount])
const needOf = (line: WaitingGoods) => toStandardUnits(notSent(line), line.beishu)

/** Whether more is taken than the line still needs. */
export const isTooMuch = (line: DispatchDraft) => Number(line.binding?.count) > needOf(line)

/** Takes the goods of a line from these sources. If 1360.5 metres of one are 1487.9 yards, no centimetres come from the next. */
function takeGoods(line: WaitingGoods, usable: Numeric[]): number[] {
  const taken = takeInOrder(needOf(line), usable)
  const last = taken.findIndex((_, at) => isSameQuantity(notSent(line), line.beishu, numAddArr(taken.slice(0, at + 1))))
  return taken.map((count, at) => (last >= 0 && at > last ? 0 : count))
}

/** Takes the goods of a line from the oldest batches. */
export function proposeBatches(line: WaitingGoods, batches: StockBatchRow[]): BatchSource[] {
  const taken = takeGoods(line, batches.map(({ usableNum }) => usableNum)) // prettier-ignore
  return batches.map((batch, at) => ({ ...batch, willbindcount: taken[at] || undefined }))
}

/** Takes the goods of a line from the earliest purchases, without those that wait for their quality check. */
export function proposePurchases(line: WaitingGoods, bought: PurchaseLineRow[]): PurchaseSource[] {
  const usable = bought.map((one) => (one.allowDelivery ? toStandardUnits(one.shengyushuliang, one.beishu) : 0))
  const taken = takeGoods(line, usable)
  return bought.map((one, at) => {
    const whole = taken[at] === usable[at]
    return { ...one, willbindcount: (whole ? taken[at] && one.shengyushuliang : numDiv(taken[at], one.beishu)) || undefined } // prettier-ignore
  })
}

const filled = <Source extends { willbindcount?: Numeric }>(sources: Source[]) =>
  sources.filter(({ willbindcount }) => Number(willbindcount))

/** The chosen batches; undefined if no quantity is entered. */
export function bindBatches(all: BatchSource[]): Binding | undefined {
  const sources = filled(all)
  const count = numAddArr(sources, ({ willbindcount }) => willbindcount)
  return count ? { type: '库存', count, sources } : undefined
}
export function bindPurchases(all: PurchaseSource[]): Binding | undefined {
  const sources = filled(all).filter(({ allowDelivery }) => allowDelivery)
  const count = numAddArr(sources, ({ beishu, willbindcount }) => toStandardUnits(willbindcount, beishu))
  return count ? { type: '采购', count, sources } : undefined
}

type Source = BatchSource | PurchaseSource
/** Identifies a source also if the service sends no ids. */
const keyOf = (source: Source) => [source.id, 'batch' in source ? source.batch : source.purchaseCode].join()

/**
 * Proposes sources for several lines, from the top. Goods that a line takes are no longer available for the next lines;
 * `held`, the stock that was locked for that line, wasn't available for them anyway.
 */
const fromTop =
  <One extends Source>(
    left: keyof One,
    held: (source: One) => number,
    bind: (line: WaitingGoods, sources: One[]) => Binding | undefined,
  ) =>
  (lines: WaitingGoods[], found: One[][]) => {
    /** In standard units. */
    const taken = new Map<string, number>()
    const sizeOf = (source: One) => ('beishu' in source ? source.beishu : 1)
    return lines.map((line, at) => {
      const rest = (source: One) => {
        const all = toStandardUnits(source[left] as Numeric, sizeOf(source))
        return fromStandardUnits(numAddArr([all, -(taken.get(keyOf(source)) ?? 0)]), sizeOf(source))
      }
      const binding = bind(
        line,
        found[at].map((source) => ({ ...source, [left]: rest(source) })),
      )
      const bound = new Map(binding?.sources.map((source) => [keyOf(source), source.willbindcount]))
      for (const source of found[at]) {
        const key = keyOf(source)
        const beyond = Math.max(0, numAddArr([toStandardUnits(bound.get(key), sizeOf(source)), -held(source)]))
        taken.set(key, numAddArr([taken.get(key), beyond]))
      }
      return binding
    })
  }
export const bindAllBatches = fromTop<BatchSource>(
  'usableNum',
  ({ usableNum, allNum, lockCount }) => numAddArr([usableNum, -allNum, lockCount]),
  (line, all) => bindBatches(proposeBatches(line, all)),
)
export const bindAllPurchases = fromTop<PurchaseSource>(
  'shengyushuliang',
  () => 0,
  (line, all) => bindPurchases(proposePurchases(line, all)),
)

/** The line as the service expects it. The number of unused sources is sent as a text. */
export function sentLine({ binding, ...line }: DispatchDraft) {
  const { type, count = 0, sources = [] } = binding ?? {}
  const [ware, purchase] = [type === '库存', type === '采购']
  return {
    ...line,
    type,
    wareCount: ware ? count : 0,
    wareArrCount: ware ? sources.length : '0',
    purchaseCount: purchase ? count : 0,
    purchaseArrCount: purchase ? sources.length : '0',
    purchaselist: sources,
  }
}
