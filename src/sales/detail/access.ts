import { currentUser, hasRight } from '@/foundation'
import type { OfferRow } from '../sales.types'

/** Buyers read the orders that they buy for, and change nothing there. */
export const onlyReads = ({ user_id }: Pick<OfferRow, 'user_id'>) =>
  user_id !== currentUser().id && !hasRight(116, 305, 406, 604, 1001, 1002)
