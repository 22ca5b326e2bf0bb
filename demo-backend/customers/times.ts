import { isOrder } from '../../src/foundation/util/stateCodes'
import { runs } from '../flow/books'
import { offers } from '../flow/records'
import { summaries } from './records'

/** When somebody last wrote to a customer, met or called him; what the system notes by itself is no contact. */
export const lastContact = (companyId: number) =>
  summaries
    .by('companyid', companyId)
    .reduce((last, { type, email_date }) => (type !== 4 && email_date > last ? email_date : last), '')

export const firstDeal = (companyId: number) =>
  offers
    .by('company_id', companyId)
    .filter((offer) => isOrder(offer) && runs(offer))
    .map(({ gmt_create }) => gmt_create)
    .sort()
    .at(0) ?? ''
