import type { KnownCustomer } from '@/customers'
import type { CompanyMatches } from '../prospecting.types'

/**
 * A customer that matches by name and by website is shown twice: when he is claimed in one place, the other changes,
 * too.
 */
export function takeClaimed(matches: CompanyMatches, claimed?: KnownCustomer | null) {
  if (matches.company?.id === claimed?.id) matches.company = claimed
  if (matches.company2?.id === claimed?.id) matches.company2 = claimed
}
