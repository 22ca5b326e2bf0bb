import { $http } from '@/foundation'
import type { Page } from '@/foundation/kit'
import type { OfferNote, OfferPart, OfferQuery, OfferRow } from './sales.types'

/** A page of the quotations, PIs or orders that the user may see; `type` tells which. */
export const getOffers = (query: OfferQuery) => $http.ask<Page<OfferRow>>('offer/getOfferList2', query)

interface NoteFilter {
  /** Only notes with a file. */
  hasfile?: 1
  /** Only notes that buyers may read. */
  allow2p?: 1
}
export const getOfferNotes = (id: number, filter?: NoteFilter) =>
  $http.askList<OfferNote>('offer/getCommentList', { id, ...filter })

/** The parts of a line whose product is a kit. */
export const getOfferBom = (offerId: number, lineId: number) =>
  $http.getList<OfferPart>(`offers/${offerId}/products/${lineId}/bom`)
/** How many of each part are still to be bought. */
export const getOfferBomPurchaseProgress = (offerId: number, lineId: number) =>
  $http.getList<{ product_id: number; remaining_num: number }>(
    `offers/${offerId}/products/${lineId}/bomPurchaseProgress`,
  )
