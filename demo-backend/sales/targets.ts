/*
 * Reads and saves yearly sales targets, split into twelve months, for people and departments. Both
 * actions identify a target by user, department and year, with 0 for the part that doesn't apply.
 * Reading builds a row for each owner, even if nothing is stored yet; saving overwrites the stored
 * record of the same three values or adds one.
 */
import { roleCodes } from '../../src/foundation/session/codes'
import { actions, data, refuse } from '../actions'
import { sumOf } from '../flow/amounts'
import { saleTargets } from '../flow/records'
import { departmentsBelow, isActiveUser, isManager, may, staffOf } from '../people'
import { departments, users } from '../seed/organisation'

/**
 * Either `user_id` or `department_id` is 0: a row belongs to a person or to a department.
 */
type Owner = { user_id: number; department_id: number; name: string }

/** The target of a person or a department for a year. The months are empty until they are set. */
function targetRow({ name, ...owner }: Owner, age: number) {
  const stored = saleTargets
    .by('age', age)
    .find(({ user_id, department_id }) => user_id === owner.user_id && department_id === owner.department_id)
  // Unset months are empty texts, not 0, so that the client can tell "no target yet" from a target
  // of zero.
  const months = stored?.months ?? Array<string>(12).fill('')
  return {
    ...(stored && { id: stored.id }),
    ...owner,
    name,
    age,
    ...Object.fromEntries(months.map((target, index) => [`m${index + 1}`, target])),
    year_target: stored ? sumOf(stored.months, (target) => target) : '',
  }
}

actions({
  /**
   * The targets of a department, its subdepartments and its salespeople; for users who set no targets, only their own.
   */
  'manager/getsalestarget'({ args, user, need }) {
    need('sell', 'manageSales', 'administer')
    if (!may(user, 'manageSales', 'administer'))
      return data([targetRow({ user_id: user.id, department_id: 0, name: user.cname }, Number(args.age))])
    const department = departments.get(args.department_id) ?? refuse('部门不存在')
    // Goes one level down only: departments below the subdepartments aren't listed.
    const teams = [department, ...departments.by('parent_id', department.id)]
    // Salespeople who have left keep the targets that they had, and get no new ones.
    const hadTarget = (id: number) => saleTargets.by('user_id', id).some(({ age }) => age === Number(args.age))
    const people = users
      .by('depid', department.id)
      .filter(({ id, roles }) => roles.includes(roleCodes.sales) && (isActiveUser(id) || hadTarget(id)))
    const owners: Owner[] = [
      ...teams.map(({ id, name }) => ({ user_id: 0, department_id: id, name })),
      ...people.map(({ id, cname }) => ({ user_id: id, department_id: 0, name: cname })),
    ]
    return data(owners.map((owner) => targetRow(owner, Number(args.age))))
  },
  'manager/postsalestarget'({ args, user, need }) {
    const [user_id, department_id, age] = [args.user_id, args.department_id, args.age].map(Number)
    if (!users.get(user_id) && !departments.get(department_id)) refuse('部门不存在')
    // A `user_id` other than 0 decides alone; the department counts only without one. Whoever
    // isn't a manager in charge of the owner needs the right `administer`.
    const isLed = user_id ? staffOf(user).has(user_id) : departmentsBelow(user.depid).includes(department_id)
    if (!isLed || !isManager(user)) need('administer')
    const stored = saleTargets.find(
      (target) => target.user_id === user_id && target.department_id === department_id && target.age === age,
    )
    // All twelve months are replaced. A month that is missing, empty or not a number becomes 0,
    // and so no longer reads as unset.
    const months = Array.from({ length: 12 }, (_, index) => Number(args[`m${index + 1}`]) || 0)
    return data(saleTargets.save({ id: stored?.id, user_id, department_id, age, months }))
  },
})
