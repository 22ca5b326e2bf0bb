import type { KnownCustomer } from '@/customers'
import type { KnownTwice } from '../prospecting.types'

/** A customer who was found by name and by site stands there twice: claimed once, he is the user's in both places. */
export function takeClaimed(known: KnownTwice, now?: KnownCustomer | null) {
  if (known.company?.id === now?.id) known.company = now
  if (known.company2?.id === now?.id) known.company2 = now
}
