import { offerTypes } from '../../src/foundation/util/stateCodes'
import { actions, data, refuse, type Call } from '../actions'
import { maySeeContacts, visibleCompany } from '../customers/access'
import { companies, contactsOf, type StoredCompany } from '../customers/records'
import { approversFor } from '../flow/approvals'
import { listOffers } from '../flow/lists/offers'
import { offers, type StoredOffer } from '../flow/records'
import { currencyList, defaultHead, heads, orgCosts, paymentTerms } from '../flow/terms'
import { userName } from '../people'

/** An offer that the caller may change, delete or copy. */
export function ownOffer({ user }: Pick<Call, 'user'>, id: unknown): StoredOffer {
  const offer = offers.get(id) ?? refuse('订单不存在或已被删除')
  return offer.user_id === user.id ? offer : refuse('此单据属于{}，您没有权限修改', userName(offer.user_id))
}

/**
 * A customer whom the caller may see, or who has an open order of the caller: orders can be handed over without the
 * customer.
 */
export function companyOfSeller(call: Call, id: unknown): StoredCompany {
  const hasOpenOrder = offers
    .by('company_id', Number(id))
    .some(({ type, user_id, check_date }) => type === offerTypes.order && user_id === call.user.id && !check_date)
  return (hasOpenOrder && companies.get(id)) || visibleCompany(call, id)
}

/** The ports in the offers that the caller sees, newest first, each once. */
const portsOf = (call: Call, field: 'shipping_port' | 'destination_port') => [
  ...new Set(listOffers({}, call).flatMap(({ [field]: port }) => port || [])),
]

actions({
  'offer/beforeAddInit': ({ user }) =>
    data({
      currencylist: currencyList(),
      paymentList: paymentTerms.rows,
      head: { list: heads.rows, lastHeadid: offers.by('user_id', user.id).at(-1)?.headid || defaultHead()?.id },
      approveUser: approversFor('offer', user),
      feiyonglist: orgCosts.rows,
    }),
  'offer/offerPortHistroy': (call) =>
    data(portsOf(call, call.args.type === 'start' ? 'shipping_port' : 'destination_port')),
  'company/getContact'(call) {
    const company = companyOfSeller(call, call.args.company_id)
    return data(maySeeContacts(call, company) ? contactsOf(company.id) : [])
  },
})
