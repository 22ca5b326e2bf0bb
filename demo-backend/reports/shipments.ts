/*
 * Reports goods loaded, goods dispatched and money received for shipments, as a tree of
 * departments and people, by month, by department and by country. Where all three lists of facts
 * are needed, they are filtered alike and handed to `figures`, so the columns of a row cover the
 * same people and time. Each fact counts by its own date: a receipt can fall into a later month
 * than its shipment.
 */
import { monthNames } from '../../src/foundation/util/monthNames'
import { countryName } from '../countries'
import { actions, data } from '../actions'
import { countOf, factsOfDispatches, factsOfReceipts, factsOfShipments, type Fact } from '../flow/facts'
import { keepsBooks } from '../flow/access'
import { peopleInSums } from '../flow/lists/conditions'
import { within } from '../lists'
import { departmentOn, departmentsBelow, userName } from '../people'
import { departments } from '../seed/organisation'
import { inYear, monthsOf, namedGroups, ofPeople, totalAmount } from './months'
import { visibleFacts } from './sales'
import { orgTree } from './tree'

/** Sums of the goods loaded, the goods dispatched and the money received for shipments. */
const figures = (loaded: Fact[], sent: Fact[], receipts: Fact[]) => ({
  waybillCount: countOf(loaded),
  waybillMoney: totalAmount(loaded),
  dispatchMoney: totalAmount(sent),
  reveiveMoney: totalAmount(receipts),
  reveiveCount: countOf(receipts),
})
/**
 * Callers take the lists apart by position, in the order of the parameters of `figures`.
 */
const sources = () => [factsOfShipments(), factsOfDispatches(), factsOfReceipts('waybillid')] as const

actions({
  'data/getWaybillData'({ args: { start, end }, user }) {
    // Only the period is filtered here; `orgTree` calls back with the people of each node, who are
    // filtered then.
    const [loaded, sent, receipts] = sources().map((facts) => facts.filter(({ date }) => within(start, end, date)))
    return data(
      orgTree(user, (people) => figures(ofPeople(loaded, people), ofPeople(sent, people), ofPeople(receipts, people))),
    )
  },
  'report/getWaybillReveiveDatabyYear'({ args: { year, source }, user }) {
    // A set with one id can stand for `People`, since its `has` ignores the date.
    const people = source === 'user' ? new Set([user.id]) : peopleInSums(user)
    const [loaded, sent, receipts] = sources().map((facts) => monthsOf(inYear(ofPeople(facts, people), year)))
    return data(
      loaded.map((_, month) => ({ name: monthNames[month], ...figures(loaded[month], sent[month], receipts[month]) })),
    )
  },
  /**
   * Each shipment counts once: for the department in which its seller worked at the time, or for the seller himself if
   * he belonged to the top department.
   */
  'report/getDepartmentWaybillDatabyYear'({ args: { year }, user }) {
    // Bookkeepers start from the first department, others from their own. The parts are the
    // departments directly below it, each with all that lies beneath.
    const top = keepsBooks(user) ? departments.rows[0].id : user.depid
    const parts = departments.by('parent_id', top).map(({ id, name }) => ({ name, below: departmentsBelow(id) }))
    // The department is the one on the day of the shipment. A seller who was in none of the parts
    // then appears under his own name.
    const partOf = ({ user_id, date }: Fact) =>
      parts.find(({ below }) => below.includes(departmentOn(user_id, date)))?.name ?? userName(user_id)
    return data(
      [...namedGroups(inYear(visibleFacts(user, factsOfShipments()), year), partOf)].map(([name, facts]) => ({
        name,
        children: monthsOf(facts).map((month, index) => ({
          name: monthNames[index],
          waybillMoney: totalAmount(month),
        })),
      })),
    )
  },
  'report/getWaybillCountryData'({ args: { start, end }, user }) {
    const loaded = visibleFacts(user, factsOfShipments()).filter(({ date }) => within(start, end, date))
    return data(
      [...namedGroups(loaded, ({ country_id }) => country_id)]
        .map(([id, facts]) => ({ id, countryName: countryName(id), money: totalAmount(facts), count: countOf(facts) }))
        .sort((one, other) => other.money - one.money),
    )
  },
})
