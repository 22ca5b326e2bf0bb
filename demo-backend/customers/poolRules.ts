import { offerTypes } from '../../src/foundation/util/stateCodes'
import { factsOfOffers } from '../flow/facts'
import { groupsOf } from '../lists'
import { dismissMessages, forgetReminders, messages, remindsAnew, wasReminded } from '../messages'
import { inCareOf, poolAbove } from '../people'
import { companyLevels, departments, users } from '../seed/organisation'
import { dateAgo, now, today } from '../time'
import { logTypes, moveToPool, notifyAboutCompanies } from './pool'
import { companies, companyLogs, poolSettings, type StoredCompany } from './records'
import { lastContact } from './times'

const later = (...days: (string | undefined)[]) =>
  days.reduce<string>((last, day = '') => (day > last ? day.slice(0, 10) : last), '')

/** By itself, as its rule in the log says. */
const note = ({ id }: StoredCompany, type2: number) =>
  companyLogs.add({ companyid: id, type2, content: '', user_id: 0, gmt_create: now() })

type Since = (company: StoredCompany) => string
/** Who is to do something about a customer. */
type Keeper = (company: StoredCompany) => number

/** Whom nobody has contacted, or who hasn't ordered, for as many days as his level allows. */
function dropOwned(since: Since, keeper: Keeper) {
  const orders = new Map<number, string>()
  for (const { company_id, date } of factsOfOffers(offerTypes.order))
    orders.set(company_id, later(orders.get(company_id), date))

  /** That will hold in so many days, unless somebody does something. */
  function brokenRule(company: StoredCompany, ahead = 0) {
    const { oao, oac, uao, uac } = companyLevels.get(company.levelid) ?? {}
    const order = orders.get(company.id)
    const [ordered, contacted] = [order, lastContact(company.id)].map((day) => later(since(company), day))
    const { dealtNoDeal, dealtNoContact, undealtNoDeal, undealtNoContact } = logTypes
    const rules = order
      ? ([[oao, ordered, dealtNoDeal], [oac, contacted, dealtNoContact]] as const) // prettier-ignore
      : ([[uao, ordered, undealtNoDeal], [uac, contacted, undealtNoContact]] as const) // prettier-ignore
    return rules.find(([days, last]) => Number(days) > 0 && last <= dateAgo(Number(days) - ahead))?.[2]
  }
  const warning = '您的{}个客户即将因长期未联系或未成单掉入公海：{}'
  const fallen = companies.filter((company) => {
    const rule = company.isOpen ? undefined : brokenRule(company)
    // Nobody gets back what a mistyped rule takes: whoever falls was announced.
    if (!rule || !wasReminded(dateAgo(3), keeper(company), warning, company.id, since(company))) return false
    note(company, rule)
    moveToPool(company)
    return true
  })
  for (const [reader, own] of groupsOf(fallen, keeper))
    notifyAboutCompanies(reader, own, '您的{}个客户因长期未联系或未成单已掉入公海：{}', [], 'customerFalls')

  remindKeepers(since, keeper, warning, (company) => !!brokenRule(company, 3))
  const alone: Since = (company) => later(since(company), lastContact(company.id))
  remindKeepers(alone, keeper, '您有{}个客户该联系了：{}', (company) => {
    const most = Number(companyLevels.get(company.levelid)?.contact2Remind)
    return most > 0 && alone(company) <= dateAgo(most)
  })
}

/** Once, until it no longer holds. What its reader hasn't seen yet comes anew with the next, as far as it still holds. */
function remindKeepers(since: Since, keeper: Keeper, text: string, isDue: (company: StoredCompany) => boolean) {
  const reminder = (one: StoredCompany): [number, ...unknown[]] => [keeper(one), text, one.id, since(one)]
  const holds = groupsOf(companies.rows, (one) => !one.isOpen && isDue(one))
  const due = holds.get(true) ?? []
  forgetReminders((holds.get(false) ?? []).map(reminder))
  const fresh = new Set(due.filter((one) => remindsAnew(...reminder(one))))
  const own = groupsOf(due, keeper)
  const unread = groupsOf(
    messages.filter((one) => !one.isSeen && one.text === text && !!one.named),
    ({ userId }) => userId,
  )
  for (const reader of new Set([...own.keys(), ...unread.keys()])) {
    const former = unread.get(reader) ?? []
    const told = former.flatMap(({ named }) => named!)
    const left = (own.get(reader) ?? []).filter((company) => fresh.has(company) || told.includes(company.id))
    if (left.map(({ id }) => id).join() === told.join()) continue
    for (const { id, sourceid } of former) dismissMessages('customerFalls', sourceid, (one) => one.id === id)
    notifyAboutCompanies(reader, left, text, [], 'customerFalls')
  }
}

/** Whom nobody has claimed from his department's pool. */
function dropPooled(since: Since) {
  const { is_autofullsup, autofullsupday } = poolSettings.rows[0]
  if (!is_autofullsup) return
  for (const company of companies.filter(({ isOpen }) => !!isOpen)) {
    const above = departments.get(company.poolDep)?.parent_id
    if (!above || since(company) > dateAgo(Number(autofullsupday) || 30)) continue
    note(company, logTypes.fallenUp)
    companies.save({ id: company.id, poolDep: poolAbove(above) })
  }
}

let heeded = ''
/** Customers fall into the pool by themselves, and there to the department above: once a day, and by changed rules. */
export function applyPoolRules() {
  const rules = JSON.stringify([today(), companyLevels.rows, poolSettings.rows])
  if (rules === heeded) return
  heeded = rules
  const moved = new Map<number, string>()
  for (const { companyid, type2, gmt_create } of companyLogs.rows)
    if (type2 !== logTypes.shared) moved.set(companyid, later(moved.get(companyid), gmt_create))
  const since: Since = ({ id, gmt_create }) => later(gmt_create, moved.get(id))
  const keepers = new Map(users.rows.map(({ id }) => [id, inCareOf(id)]))
  // Nobody falls through both at once.
  dropPooled(since)
  dropOwned(since, ({ user_id }) => keepers.get(user_id) ?? user_id)
}
