import { $http, t } from '@/foundation'
import { confirmed } from '@/foundation/kit'
import type { ClaimTarget, ReceiptFigures } from './finance.types'

/** Undoes a claim. */
export const cancelReceiveMoney = (claimId: number) => $http.do(`collect/cancelReceiveMoney?id=${claimId}`)

/**
 * Gives parts of a receipt to orders and shipments, and answers what is claimed of it then. Where that is more than the
 * total of one of them, the user is asked first; nothing comes if he declines.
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
