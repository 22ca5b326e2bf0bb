import { $http } from '@/foundation'
import type { Page, UploadResult } from '@/foundation/kit'
import type { Bank } from '@/settings'
import type { ReceiptRow } from '../finance.types'

export interface ReceiptChoices {
  banklist: Bank[]
  /** Who has paid before. */
  paynamelist: string[]
  currencylist: { ename: string; exchangeRate: number }[]
}

export const getReceiptChoices = () => $http.get<ReceiptChoices>('collect/beforeAdd')
export const saveReceipt = (newreceive: Partial<ReceiptRow>, filelist: UploadResult[]) =>
  $http.post('collect/addCollect', { newreceive, filelist })

export async function getReceipt(id: number) {
  const reply = await $http.post<Page<ReceiptRow>>('collect/getCollectList2', { id })
  const receipt = reply.data?.list[0]
  return { ...reply, ok: !!receipt, data: receipt }
}
