import { offerTypes } from '../../src/foundation/util/stateCodes'
import { actions, data, type Call } from '../actions'
import { factsOfOffers, factsOfReceipts, factsOfShipments, type Fact } from '../flow/facts'
import { cents } from '../flow/amounts'
import { saleTargets } from '../flow/records'
import { keepsBooks } from '../flow/access'
import { departmentOn, departmentsBelow, isManager } from '../people'
import { departments } from '../seed/organisation'

/** The target of a department for a month, or without one for the year. */
export function departmentTarget(department_id: number, year: number, month?: number): number {
  const own = saleTargets.by('department_id', department_id).find(({ age }) => age === year)
  if (!own) return 0
  return month ? own.months[month - 1] : own.months.reduce((sum, target) => sum + target, 0)
}

/** Those of a month, or without one (whatever it is called) of the whole year. */
export function inPeriod(facts: Fact[], { year, month }: Call['args']): Fact[] {
  const period = Number(month) ? `${year}-${String(month).padStart(2, '0')}-` : `${year}-`
  return facts.filter(({ date }) => date.startsWith(period))
}

/** What a leader compares: the departments directly below his own, without any his own. */
function ledBy(user: Call['user']) {
  if (!keepsBooks(user) && !isManager(user)) return []
  const top = keepsBooks(user) ? departments.rows[0].id : user.depid
  const below = departments.by('parent_id', top)
  return below.length ? below : departments.by('id', top)
}

/** Those of them that sell, with what their people have brought in a month, or without one in a year. */
export function completion({ args, user }: Pick<Call, 'args' | 'user'>, facts: Fact[]) {
  const [year, month] = [Number(args.year), Number(args.month) || undefined]
  const recent = inPeriod(facts, args)
  return ledBy(user)
    .map(({ id, name }) => {
      const led = departmentsBelow(id)
      const own = recent.filter(({ user_id, date }) => led.includes(departmentOn(user_id, date)))
      const money = cents(own.reduce((sum, { base }) => sum + base, 0))
      return {
        id,
        name,
        money,
        target: cents(departmentTarget(id, year, month)),
        count: new Set(own.map((one) => one.id)).size,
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
