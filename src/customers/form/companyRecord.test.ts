/*
 * Checks how leads become one new customer, and which of them count as merged once the service has
 * stored him. The second test follows one set of leads from `fromLeads` through the user's edits
 * to `mergedLeads`.
 */
import { expect, test } from 'vitest'
import type { CompanyContact, UnfamiliarContact } from '../customers.types'
import { fromLeads, mergedLeads } from './companyRecord'

// "俄罗斯" is also part of "白俄罗斯", which comes first in the list, so the exact name has to win. An
// empty text is part of every name, yet must find no country.
test.each([
  ['俄罗斯', 2],
  ['英属印度洋', 3],
  ['火星', undefined],
  ['', undefined],
])('a lead from "%s" becomes a customer of country %s', (country, id) => {
  const countries = ['白俄罗斯', '俄罗斯', '英属印度洋领地'].map((countryCname, index) => ({
    id: index + 1,
    countryCname,
  }))
  expect(fromLeads([{ country }], countries).company?.country_id).toBe(id)
})

test('only leads that have become part of the customer are deleted', () => {
  const company_name = 'Nordlicht'
  const leads: UnfamiliarContact[] = [
    { id: 1, company_name, country: '德国', email: 'a@n.example' },
    { id: 2, company_name, web: 'n.example', remark: 'Met in Cologne' },
    { id: 3, company_name, email: 'typo@n' },
    { id: 4, company_name, email: 'refused@n.example' },
    { id: 5, company_name, email: 'a@n.example', contact_person: 'Twice' },
    { id: 6, company_name, email: 'removed@n.example', web: 'n.example；shop.n.example' },
    { id: 7, company_name, email: 'a@n.example', whatsapp: '4915112345678' },
  ]
  const start = fromLeads(leads, [{ id: 49, countryCname: '德国' }])
  expect(start.company).toMatchObject({ name: company_name, country_id: 49, unfamiliarid: 1 })
  expect(start.company).toMatchObject({ url: 'n.example;shop.n.example', remark: 'Met in Cologne' })
  // Seven leads give six contacts: lead 2 has only a website and a remark, no data of a person.
  expect(start.contacts).toHaveLength(6)

  const sent = start.contacts!.filter(({ email }) => email !== 'removed@n.example')
  sent.find(({ email }) => email === 'typo@n')!.email = 'right@n.example'
  const stored: CompanyContact[] = [{ email: 'A@n.example', name: '' }, { email: 'right@n.example' }]
  // Lead 5 differs by name, and lead 7 has the same key as lead 1, whose stored contact is already
  // used up. Lead 2 stays because it never had a contact.
  expect(mergedLeads(start, sent, stored).map(({ id }) => id)).toEqual([1, 2, 3])
})
