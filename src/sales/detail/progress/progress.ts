import { fromStandardUnits, toStandardUnits, utils } from '@/foundation/util'
import type { BoughtLine, OrderProgress, PlannedLine, SentLine, SoldLine } from './progress.api'

/** An order line with its purchases, shipments and dispatches. */
export interface LineProgress extends SoldLine {
  currency: string
  bought: BoughtLine[]
  planned: (PlannedLine & { sent: SentLine[] })[]
  sent: SentLine[]
  /** Sold, bought, planned and sent, all in the line's unit. */
  sums: [sold: number, bought: number, planned: number, sent: number]
}

export const linesOf = ({ offer, productlist, ...lists }: OrderProgress): LineProgress[] =>
  productlist.map((line) => {
    const ofLine = <T extends { offerProductid: number }>(rows: T[]) =>
      rows.filter((row) => row.offerProductid === line.id)
    const [bought, planned, sent] = [ofLine(lists.purchaselist), ofLine(lists.waybilllist), ofLine(lists.dispatchlist)]
    const inUnits = (standard: number) =>
      fromStandardUnits(standard, line.beishu, ...bought.map(({ beishu }) => Number(beishu)))
    return {
      ...line,
      currency: offer.currencyEname,
      bought,
      planned: planned.map((shipped) => ({
        ...shipped,
        sent: sent.filter(({ waybillProductid }) => waybillProductid === shipped.id),
      })),
      sent,
      sums: [
        line.amount,
        inUnits(utils.numAddArr(bought, ({ count, beishu }) => toStandardUnits(count, beishu || 1))),
        utils.numAddArr(planned, ({ count }) => count),
        inUnits(utils.numAddArr(sent, ({ dispatchProductCount }) => dispatchProductCount)),
      ],
    }
  })

/** The share of the lines that the chart shows at first, in percent: one line for every 100 pixels. */
export const shownShare = (width: number, lines: number) => Math.floor((100 * Math.floor(width / 100)) / lines)
