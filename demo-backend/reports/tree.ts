import { keepsBooks } from '../flow/access'
import { reportedTo } from '../flow/lists/conditions'
import { departmentsBelow } from '../people'
import { departments, type User } from '../seed/organisation'

export type OrgNode<Figures> = Figures & {
  name: string
  type: '部门' | '个人'
  typeid: number
  /** Screens know it by either name. */
  rowkey: string
  rowKey: string
  children: OrgNode<Figures>[]
}

/**
 * The caller's department, for those who keep the books the whole organisation, down to the people whose figures they
 * see. `figuresOf` gives those of some people together, so that a department is the sum of what is below it; lists find
 * the same people by `belonging(type, typeid, user)`.
 */
export function orgTree<Figures extends object>(
  user: User,
  figuresOf: (people: Set<number>) => Figures,
): OrgNode<Figures> {
  const people = reportedTo(user)
  const node = (type: '部门' | '个人', typeid: number, name: string, of: User[], children: OrgNode<Figures>[]) => {
    const key = `${type}${typeid}`
    return { ...figuresOf(new Set(of.map(({ id }) => id))), name, type, typeid, rowkey: key, rowKey: key, children }
  }
  const branch = (id: number): OrgNode<Figures>[] => {
    const below = departmentsBelow(id)
    const all = people.filter(({ depid }) => below.includes(depid))
    if (!all.length) return []
    const own = all.filter(({ depid }) => depid === id)
    const parts = departments.filter(({ parent_id }) => parent_id === id)
    // The client knows the kinds by these words: untranslated.
    return [
      node('部门', id, departments.get(id)!.name, all, [
        ...own.map((one) => node('个人', one.id, one.cname, [one], [])),
        ...parts.flatMap((part) => branch(part.id)),
      ]),
    ]
  }
  return branch(keepsBooks(user) ? departments.rows[0].id : user.depid)[0]
}
