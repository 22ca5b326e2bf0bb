import { offerTypes } from '../../src/foundation/util/stateCodes'
import { factsOfOffers, firstDeals } from '../flow/facts'
import { groupsOf } from '../lists'
import { addReminder, dismissMessages, forgetReminders, messages, wasReminded } from '../messages'
import { poolAbove, responsibleFor } from '../people'
import { companyLevels, departments, users } from '../seed/organisation'
import { dateAgo, now, today } from '../time'
import { logTypes, moveToPool, notifyAboutCompanies } from './pool'
import { companies, companyLogs, poolSettings, type StoredCompany } from './records'
import { lastContact } from './times'

const latestDay = (...days: (string | undefined)[]) =>
  days.reduce<string>((last, day = '') => (day > last ? day.slice(0, 10) : last), '')

/** Logs that the system has moved a customer, and by which rule. */
const logMove = ({ id }: StoredCompany, type2: number) =>
  companyLogs.add({ companyid: id, type2, content: '', user_id: 0, gmt_create: now() })

/** The day from which a customer's time without contact or order counts. */
type Since = (company: StoredCompany) => string
/** The user who has to take care of a customer: the owner, or his manager if he has left. */
type Keeper = (company: StoredCompany) => number

/** Moves customers into the pool who weren't contacted, or haven't ordered, for longer than their level allows. */
function moveNeglected(since: Since, keeper: Keeper) {
  const orders = new Map<number, string>()
  for (const { company_id, date } of factsOfOffers(offerTypes.order))
    orders.set(company_id, latestDay(orders.get(company_id), date))
  const deals = firstDeals()

  /** The rule by which a customer falls into the pool in `ahead` days. */
  function brokenRule(company: StoredCompany, ahead = 0) {
    // Days since the last order (ao) or contact (ac), for customers with deals (o) and without (u). Free samples are
    // orders, too, and each order is a contact.
    const { oao, oac, uao, uac } = companyLevels.get(company.levelid) ?? {}
    const ordered = latestDay(since(company), orders.get(company.id))
    const contacted = latestDay(ordered, lastContact(company.id))
    const { dealtNoDeal, dealtNoContact, undealtNoDeal, undealtNoContact } = logTypes
    const rules = deals.has(company.id)
      ? ([[oao, ordered, dealtNoDeal], [oac, contacted, dealtNoContact]] as const) // prettier-ignore
      : ([[uao, ordered, undealtNoDeal], [uac, contacted, undealtNoContact]] as const) // prettier-ignore
    return rules.find(([days, last]) => Number(days) > 0 && last <= dateAgo(Number(days) - ahead))?.[2]
  }
  const warning = '您的{}个客户即将因长期未联系或未成单掉入公海：{}'
  const fallen = companies.filter((company) => {
    const rule = company.isOpen ? undefined : brokenRule(company)
    // Only if his owner was warned three days ago: after a mistyped rule, there must be time to correct it.
    if (!rule || !wasReminded(dateAgo(3), keeper(company), warning, company.id, since(company))) return false
    logMove(company, rule)
    moveToPool(company)
    return true
  })
  for (const [reader, customers] of groupsOf(fallen, keeper))
    notifyAboutCompanies(reader, customers, '您的{}个客户因长期未联系或未成单已掉入公海：{}', [], 'customerFalls')

  remindKeepers(since, keeper, warning, (company) => !!brokenRule(company, 3))
  const sinceContact: Since = (company) => latestDay(since(company), lastContact(company.id))
  remindKeepers(sinceContact, keeper, '您有{}个客户该联系了：{}', (company) => {
    const most = Number(companyLevels.get(company.levelid)?.contact2Remind)
    return most > 0 && sinceContact(company) <= dateAgo(most)
  })
}

/**
 * Reminds users of customers that are due, of each once until he is no longer due. A new reminder replaces an unread
 * one, and also names the customers of that one who are still due.
 */
function remindKeepers(since: Since, keeper: Keeper, text: string, isDue: (company: StoredCompany) => boolean) {
  const reminder = (company: StoredCompany): [number, ...unknown[]] => [
    keeper(company),
    text,
    company.id,
    since(company),
  ]
  const byDue = groupsOf(companies.rows, (company) => !company.isOpen && isDue(company))
  const due = byDue.get(true) ?? []
  forgetReminders((byDue.get(false) ?? []).map(reminder))
  const newlyDue = new Set(due.filter((company) => addReminder(...reminder(company))))
  const dueByReader = groupsOf(due, keeper)
  const unread = groupsOf(
    messages.filter((message) => !message.isSeen && message.text === text && !!message.named),
    ({ userId }) => userId,
  )
  for (const reader of new Set([...dueByReader.keys(), ...unread.keys()])) {
    const unreadMessages = unread.get(reader) ?? []
    const namedBefore = unreadMessages.flatMap(({ named }) => named!)
    const toName = (dueByReader.get(reader) ?? []).filter(
      (company) => newlyDue.has(company) || namedBefore.includes(company.id),
    )
    if (toName.map(({ id }) => id).join() === namedBefore.join()) continue
    for (const { id, sourceid } of unreadMessages)
      dismissMessages('customerFalls', sourceid, (message) => message.id === id)
    notifyAboutCompanies(reader, toName, text, [], 'customerFalls')
  }
}

/** Moves customers whom nobody has claimed into the pool of the department above. */
function moveUnclaimed(since: Since) {
  const { is_autofullsup, autofullsupday } = poolSettings.rows[0]
  if (!is_autofullsup) return
  for (const company of companies.filter(({ isOpen }) => !!isOpen)) {
    const above = departments.get(company.poolDep)?.parent_id
    if (!above || since(company) > dateAgo(Number(autofullsupday) || 30)) continue
    logMove(company, logTypes.fallenUp)
    companies.save({ id: company.id, poolDep: poolAbove(above) })
  }
}

let appliedRules = ''
/**
 * Moves neglected customers into the pool, and there to the department above: once a day, and when rules have changed.
 */
export function applyPoolRules() {
  const rules = JSON.stringify([today(), companyLevels.rows, poolSettings.rows])
  if (rules === appliedRules) return
  appliedRules = rules
  const moved = new Map<number, string>()
  for (const { companyid, type2, gmt_create } of companyLogs.rows)
    if (type2 !== logTypes.shared) moved.set(companyid, latestDay(moved.get(companyid), gmt_create))
  const since: Since = ({ id, gmt_create }) => latestDay(gmt_create, moved.get(id))
  const keepers = new Map(users.rows.map(({ id }) => [id, responsibleFor(id)]))
  // In this order, no customer is moved twice at once.
  moveUnclaimed(since)
  moveNeglected(since, ({ user_id }) => keepers.get(user_id) ?? user_id)
}
