import { $http } from '@/foundation'

/** Gives a claimed part back to its receipt. */
export const cancelReceiveMoney = (claimId: number) => $http.get(`collect/cancelReceiveMoney?id=${claimId}`)
