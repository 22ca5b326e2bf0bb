import { keepsBooks } from '../flow/access'
import { peopleInReports, selectedPeople, type People } from '../flow/lists/conditions'
import { departmentsBelow } from '../people'
import { departments, type User } from '../seed/organisation'

export type OrgNode<Figures> = Figures & {
  name: string
  type: '部门' | '个人'
  typeid: number
  /** Some screens read `rowkey`, others `rowKey`. */
  rowkey: string
  rowKey: string
  children: OrgNode<Figures>[]
}

/**
 * The caller's department (for bookkeepers the whole organisation) with the departments and people below it whose
 * figures he may see. `figuresOf` sums up the figures of a node's people. A person's node has all his figures, a
 * department's node only those from the time when people worked there. Lists find the same records by
 * `selectedPeople(type, typeid, user)`.
 */
export function orgTree<Figures extends object>(
  user: User,
  figuresOf: (people: People) => Figures,
  counted?: People,
): OrgNode<Figures> {
  const people = peopleInReports(user)
  const node = (type: '部门' | '个人', typeid: number, name: string, children: OrgNode<Figures>[]) => {
    const key = `${type}${typeid}`
    const figures = figuresOf(selectedPeople(type, typeid, user, counted)!)
    return { ...figures, name, type, typeid, rowkey: key, rowKey: key, children }
  }
  const branch = (id: number): OrgNode<Figures>[] => {
    const below = departmentsBelow(id)
    const departmentsOf = ({ depid, formerDepartments = [] }: User) => [{ depid }, ...formerDepartments]
    if (!people.some((person) => departmentsOf(person).some(({ depid }) => below.includes(depid)))) return []
    const members = people.filter(({ depid }) => depid === id)
    const parts = departments.filter(({ parent_id }) => parent_id === id)
    // The client compares `type` with these words: untranslated.
    return [
      node('部门', id, departments.get(id)!.name, [
        ...members.map((member) => node('个人', member.id, member.cname, [])),
        ...parts.flatMap((part) => branch(part.id)),
      ]),
    ]
  }
  return branch(keepsBooks(user) ? departments.rows[0].id : user.depid)[0]
}
