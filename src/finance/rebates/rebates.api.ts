import { $http } from '@/foundation'
import type { Rebate } from '../finance.types'

export const saveRebate = (rebate: Partial<Rebate> & { money: number }, waybillIds: number[]) =>
  $http.post('rebateTax/add2', { rebate, rebatewaybills: waybillIds.map((waybillid) => ({ waybillid })) })
