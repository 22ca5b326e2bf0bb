import { roleCodes } from '../../src/foundation/session/codes'
import { actions, data, refuse } from '../actions'
import { sumOf } from '../flow/amounts'
import { saleTargets } from '../flow/records'
import { departmentsBelow, isManager, may, staffOf } from '../people'
import { departments, users } from '../seed/organisation'

type Owner = { user_id: number; department_id: number; name: string }

/** The target of a person or a department for a year; its months are empty until somebody has set them. */
function targetRow({ name, ...owner }: Owner, age: number) {
  const known = saleTargets
    .by('age', age)
    .find(({ user_id, department_id }) => user_id === owner.user_id && department_id === owner.department_id)
  const months = known?.months ?? Array<string>(12).fill('')
  return {
    ...(known && { id: known.id }),
    ...owner,
    name,
    age,
    ...Object.fromEntries(months.map((target, index) => [`m${index + 1}`, target])),
    year_target: known ? sumOf(known.months, (target) => target) : '',
  }
}

actions({
  /** The targets of a department, its subdepartments and its salespeople; for users who set no targets, only their own. */
  'manager/getsalestarget'({ args, user, need }) {
    need('sell', 'manageSales', 'administer')
    if (!may(user, 'manageSales', 'administer'))
      return data([targetRow({ user_id: user.id, department_id: 0, name: user.cname }, Number(args.age))])
    const own = departments.get(args.department_id) ?? refuse('部门不存在')
    const teams = [own, ...departments.by('parent_id', own.id)]
    const people = users.by('depid', own.id).filter(({ roles }) => roles.includes(roleCodes.sales))
    const owners: Owner[] = [
      ...teams.map(({ id, name }) => ({ user_id: 0, department_id: id, name })),
      ...people.map(({ id, cname }) => ({ user_id: id, department_id: 0, name: cname })),
    ]
    return data(owners.map((owner) => targetRow(owner, Number(args.age))))
  },
  'manager/postsalestarget'({ args, user, need }) {
    const [user_id, department_id, age] = [args.user_id, args.department_id, args.age].map(Number)
    if (!users.get(user_id) && !departments.get(department_id)) refuse('部门不存在')
    const led = user_id ? staffOf(user).has(user_id) : departmentsBelow(user.depid).includes(department_id)
    if (!led || !isManager(user)) need('administer')
    const known = saleTargets.find(
      (one) => one.user_id === user_id && one.department_id === department_id && one.age === age,
    )
    const months = Array.from({ length: 12 }, (_, index) => Number(args[`m${index + 1}`]) || 0)
    return data(saleTargets.save({ id: known?.id, user_id, department_id, age, months }))
  },
})
