/*
 * Reads the expected and claimed receipts of an order, and changes the expected ones and the
 * order's settled state through separate requests that return no new OrderReceipts by their
 * declared types.
 */
import { $http } from '@/foundation'
import type { ClaimRow } from '@/finance'
import type { OfferRow, PreReceive } from '../../sales.types'

/** `prelist`: expected receipts; `actlist`: claimed ones. */
export interface OrderReceipts {
  prelist: (PreReceive & { id: number; desc?: string })[]
  actlist: ClaimRow[]
  offer: OfferRow
}

export const getOrderReceipts = (id: number) => $http.get<OrderReceipts>(`offer/getReceiveList?id=${id}`)
export const saveExpected = (expected: Partial<PreReceive>) => $http.post('offer/addPreReceving', expected)
export const removeExpected = (id: number) => $http.do(`offer/removePreReceive?id=${id}`)
/**
 * The flag picks the endpoint, so the same function also reopens a settled order.
 */
export const setReceiptsSettled = (id: number, settled: boolean) =>
  $http.do(`offer/${settled ? 'setReceiveFinish' : 'setReceiveUnfinish'}?id=${id}`)
