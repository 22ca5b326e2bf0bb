import { monthNames } from '../../src/foundation/util/monthNames'
import { countryName } from '../countries'
import { actions, data } from '../actions'
import { countOf, dispatched, received, shipped, type Fact } from '../flow/facts'
import { reportedTo } from '../flow/lists/conditions'
import { within } from '../lists'
import { baseOf, namedGroups, inYear, monthsOf, ofPeople } from './months'
import { orgTree } from './tree'

/** Goods loaded, goods sent off, and money that shipments have claimed. */
const figures = (loaded: Fact[], sent: Fact[], paid: Fact[]) => ({
  waybillCount: countOf(loaded),
  waybillMoney: baseOf(loaded),
  dispatchMoney: baseOf(sent),
  reveiveMoney: baseOf(paid),
  reveiveCount: countOf(paid),
})
const sources = () => [shipped(), dispatched(), received('waybillid')] as const

actions({
  'data/getWaybillData'({ args: { start, end }, user }) {
    const [loaded, sent, paid] = sources().map((facts) => facts.filter(({ date }) => within(start, end, date)))
    return data(
      orgTree(user, (people) => figures(ofPeople(loaded, people), ofPeople(sent, people), ofPeople(paid, people))),
    )
  },
  'report/getWaybillReveiveDatabyYear'({ args: { year, source }, user }) {
    const people = new Set(source === 'user' ? [user.id] : reportedTo(user).map(({ id }) => id))
    const [loaded, sent, paid] = sources().map((facts) => monthsOf(inYear(ofPeople(facts, people), year)))
    return data(
      loaded.map((_, month) => ({ name: monthNames[month], ...figures(loaded[month], sent[month], paid[month]) })),
    )
  },
  'report/getDepartmentWaybillDatabyYear'({ args: { year }, user }) {
    const loaded = inYear(shipped(), year)
    const root = orgTree(user, (people) => ({ months: monthsOf(ofPeople(loaded, people)).map(baseOf) }))
    return data(
      (root.children.length ? root.children : [root])
        .filter(({ months }) => months.some((money) => money))
        .map(({ name, months }) => ({
          name,
          children: months.map((waybillMoney, month) => ({ name: monthNames[month], waybillMoney })),
        })),
    )
  },
  'report/getWaybillCountryData'({ args: { start, end }, user }) {
    const people = new Set(reportedTo(user).map(({ id }) => id))
    const loaded = ofPeople(shipped(), people).filter(({ date }) => within(start, end, date))
    return data(
      [...namedGroups(loaded, ({ country_id }) => country_id)]
        .map(([id, own]) => ({ id, countryName: countryName(id), money: baseOf(own), count: countOf(own) }))
        .sort((one, other) => other.money - one.money),
    )
  },
})
