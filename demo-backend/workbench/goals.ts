import { offerTypes } from '../../src/foundation/util/stateCodes'
import { actions, data, type Call } from '../actions'
import { factsOfOffers, factsOfReceipts, factsOfShipments, type Fact } from '../flow/facts'
import { cents } from '../flow/amounts'
import { saleTargets } from '../flow/records'
import { keepsBooks } from '../flow/access'
import { departmentOn, departmentsBelow, isManager } from '../people'
import { departments } from '../seed/organisation'

/** A department's target for a month or, without `month`, for the year. */
export function departmentTarget(department_id: number, year: number, month?: number): number {
  const targets = saleTargets.by('department_id', department_id).find(({ age }) => age === year)
  if (!targets) return 0
  return month ? targets.months[month - 1] : targets.months.reduce((sum, target) => sum + target, 0)
}

/** The facts of a month or, if `month` is no number, of the whole year. */
export function inPeriod(facts: Fact[], { year, month }: Call['args']): Fact[] {
  const period = Number(month) ? `${year}-${String(month).padStart(2, '0')}-` : `${year}-`
  return facts.filter(({ date }) => date.startsWith(period))
}

/** The departments that a manager compares: those directly below his own, or his own if there are none. */
function comparedDepartments(user: Call['user']) {
  if (!keepsBooks(user) && !isManager(user)) return []
  const top = keepsBooks(user) ? departments.rows[0].id : user.depid
  const below = departments.by('parent_id', top)
  return below.length ? below : departments.by('id', top)
}

/** The sales and targets of the compared departments in a month or year. Departments without either are left out. */
export function completion({ args, user }: Pick<Call, 'args' | 'user'>, facts: Fact[]) {
  const [year, month] = [Number(args.year), Number(args.month) || undefined]
  const salesOfPeriod = inPeriod(facts, args)
  return comparedDepartments(user)
    .map(({ id, name }) => {
      const departmentIds = departmentsBelow(id)
      const sales = salesOfPeriod.filter(({ user_id, date }) => departmentIds.includes(departmentOn(user_id, date)))
      const money = cents(sales.reduce((sum, { base }) => sum + base, 0))
      return {
        id,
        name,
        money,
        target: cents(departmentTarget(id, year, month)),
        count: new Set(sales.map((sale) => sale.id)).size,
      }
    })
    .filter(({ money, target }) => money || target)
}

actions({
  'data/getReveiveComplationRate': (call) => data(completion(call, factsOfReceipts('offer_id'))),
  'data/getSaleComplationRate': (call) => data(completion(call, factsOfOffers(offerTypes.order))),
  'report/getChuyuneWanchenglv': (call) =>
    data(
      completion(call, factsOfShipments()).map(({ id, name, money, target, count }) => ({
        id,
        name,
        saleTarget: target,
        waybillMoney: money,
        waybillCount: count,
      })),
    ),
})
