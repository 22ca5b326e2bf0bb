import type { Call } from '../../actions'
import { isAdmin, staffOf } from '../../people'
import type { User } from '../../seed/organisation'

export type Asker = Pick<Call, 'user' | 'language'>

const has = (user: User, ...rights: number[]) => rights.some((right) => user.auths.includes(right))

/** Offers and shipments: seen by whoever leads one of their people, follows them or keeps the books. */
export function seenBy(user: User) {
  const staff = staffOf(user)
  const all = isAdmin(user) || has(user, 604)
  return (mers: string, ...people: number[]) =>
    all || people.some((id) => staff.has(id)) || mers.split(',').includes(String(user.id))
}
export const seesPurchases = (user: User) => isAdmin(user) || has(user, 801, 804, 809, 1003, 604)
export const keepsBooks = (user: User) => isAdmin(user) || has(user, 604)
