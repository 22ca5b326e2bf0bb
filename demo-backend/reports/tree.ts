import { keepsBooks } from '../flow/access'
import { belonging, reportedTo, type People } from '../flow/lists/conditions'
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
 * see. `figuresOf` gives those of some people together: a person's are all of his, a department's what people brought it
 * while they worked there. Lists find the same by `belonging(type, typeid, user)`.
 */
export function orgTree<Figures extends object>(
  user: User,
  figuresOf: (people: People) => Figures,
  counted?: People,
): OrgNode<Figures> {
  const people = reportedTo(user)
  const node = (type: '部门' | '个人', typeid: number, name: string, children: OrgNode<Figures>[]) => {
    const [key, meant] = [`${type}${typeid}`, belonging(type, typeid, user, counted)!]
    return { ...figuresOf(meant), name, type, typeid, rowkey: key, rowKey: key, children }
  }
  const branch = (id: number): OrgNode<Figures>[] => {
    const below = departmentsBelow(id)
    const worked = ({ depid, formerDepartments = [] }: User) => [{ depid }, ...formerDepartments]
    if (!people.some((one) => worked(one).some(({ depid }) => below.includes(depid)))) return []
    const own = people.filter(({ depid }) => depid === id)
    const parts = departments.filter(({ parent_id }) => parent_id === id)
    // The client knows the kinds by these words: untranslated.
    return [
      node('部门', id, departments.get(id)!.name, [
        ...own.map((one) => node('个人', one.id, one.cname, [])),
        ...parts.flatMap((part) => branch(part.id)),
      ]),
    ]
  }
  return branch(keepsBooks(user) ? departments.rows[0].id : user.depid)[0]
}
