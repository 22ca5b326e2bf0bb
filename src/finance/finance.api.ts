import { $http, t } from '@/foundation'
import { confirmed } from '@/foundation/kit'
import type { ClaimTarget, ReceiptFigures } from './finance.types'

/**
 * Undoes a claim, and the one that the service has made with it: money that names an order is claimed for its shipment, too,
 * and the other way round.
 */
export const cancelReceiveMoney = (claimId: number) => $http.do(`collect/cancelReceiveMoney?id=${claimId}`)

/**
 * Gives parts of a receipt to orders and shipments. `code` 1: they are stored, and `collect` has the figures of the
 * receipt. 2: they are more than the total of an order or shipment, and nothing is stored: the client asks the user,
 * and sends them again with `isOverReceiveConfirmed`.
 */
export async function claimReceipt(collectId: number, targetlist: ClaimTarget[]): Promise<ReceiptFigures | undefined> {
  for (const target of targetlist) target.serviceMoney ??= 0
  const send = async (isOverReceiveConfirmed: boolean) => {
    const body = { collectId, targetlist, isOverReceiveConfirmed }
    return (await $http.post<{ code: 1 | 2; data: { collect: ReceiptFigures } }>('collect/receive', body)).data
  }
  let answer = await send(false)
  if (answer?.code === 2) {
    const question = t('认领后将超过订单或出运单总金额，是否继续认领？')
    if (!(await confirmed(question, { title: t('超额认领提示') }))) return
    answer = await send(true)
  }
  if (answer?.code === 1) return answer.data.collect
}
