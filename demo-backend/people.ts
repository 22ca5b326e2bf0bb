import { allows, roleCodes, type Act, type Role } from '../src/foundation/session/codes'
import { refuse } from './actions'
import { idList } from './records'
import { departments, users, type User } from './seed/organisation'

export const may = ({ auths }: Pick<User, 'auths'>, ...acts: Act[]) => allows(auths, ...acts)
export const isAdmin = (user: User) => may(user, 'administer')
export const isManager = (user: User) => may(user, 'manageSales')

export const userName = (id?: number) => users.get(id)?.cname ?? ''

/** Who has left sends nothing more, and is given nothing. */
export const isHere = (id: unknown) => users.get(id)?.state === 1
export const worksAs = (id: unknown, role: Role) => isHere(id) && users.get(id)!.roles.includes(roleCodes[role])

export const merchandisers = () => users.filter(({ id }) => worksAs(id, 'merchandiser')).map(({ id }) => id)

/** Whoever sends goods without selling or following orders keeps the warehouse: he sends those of every shipment. */
export const keepsStock = (user: User) => may(user, 'addDispatches') && !may(user, 'sell', 'followOrders')

/** Whether the user follows a document. Once all of its merchandisers have left, any other does, so that it isn't stuck. */
export function followedBy({ id }: Pick<User, 'id'>) {
  const able = merchandisers()
  return (mers: string) => {
    const own = idList(mers)
    return own.includes(id) || (able.includes(id) && !own.some((one) => able.includes(one)))
  }
}

/** Who is to follow a document: merchandisers, and whoever follows it already. */
export function chosenMers(sent: unknown, { mers }: { mers: string }) {
  const [chosen, able] = [idList(sent), [...merchandisers(), ...idList(mers)]]
  if (!chosen.length || chosen.some((id) => !able.includes(id))) refuse('请选择跟单')
  return { mers: chosen.join(',') }
}

/** The department and all below it. */
export function departmentsBelow(id: number): number[] {
  const below = departments.filter((department) => department.parent_id === id)
  return [id, ...below.flatMap((department) => departmentsBelow(department.id))]
}

/** The department itself or the next one above it that has a public pool; the topmost one always has. */
export function poolAbove(id: number): number {
  const department = departments.get(id)
  return !department || department.has_opensea ? id : poolAbove(department.parent_id)
}

/** Users whose customers this one works on as if they were his own. */
export function staffOf(user: User): Set<number> {
  if (isAdmin(user)) return new Set(users.rows.map(({ id }) => id))
  if (!isManager(user)) return new Set([user.id])
  const led = departmentsBelow(user.depid)
  return new Set([user.id, ...users.filter(({ depid }) => led.includes(depid)).map(({ id }) => id)])
}
