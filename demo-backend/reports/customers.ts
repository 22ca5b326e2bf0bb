import { actions, data, type Call } from '../actions'
import { chosenCompanies } from '../customers/list'
import { leadsOf } from '../customers/leads'
import { within } from '../lists'
import { orgTree } from './tree'

actions({
  /** New customers and leads, followed-up customers and first orders: as the lists that they open find them. */
  'data/getMuitCustomerCountByUser'({ args: { start, end }, user }: Call) {
    const ownersOf = (customertype: 'xinzeng' | 'lianxi' | 'xinchengdan') =>
      chosenCompanies({ customertype, startdate: start, enddate: end }, user).map(({ user_id }) => user_id)
    const found = {
      xinzeng: ownersOf('xinzeng'),
      xinzengmosheng: leadsOf(user).flatMap((lead) => (within(start, end, lead.gmt_create) ? [lead.user_id] : [])),
      lianxi: ownersOf('lianxi'),
      xinchengdan: ownersOf('xinchengdan'),
    }
    return data(
      orgTree(user, (people) => {
        const count = (owners: number[]) => owners.filter((owner) => people.has(owner)).length
        return {
          xinzeng: count(found.xinzeng),
          xinzengmosheng: count(found.xinzengmosheng),
          lianxi: count(found.lianxi),
          xinchengdan: count(found.xinchengdan),
        }
      }),
    )
  },
})
