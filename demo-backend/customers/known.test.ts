/*
 * Builds one customer, a lead of user 3 with the same name and a lead of user 4, then checks which
 * of them a single lookup made for user 3 returns for a name, a site, a mail address and empty
 * input.
 */
import { expect, test } from 'vitest'
import { users } from '../seed/organisation'
import { useDemoService } from '../useDemoService'
import { knownCompany } from './known'
import { companies, contactsOf, leads } from './records'

useDemoService()

test('a company is known by name, site or address, as customer, as lead of the own staff, or as both', () => {
  const customer = companies.find(({ user_id }) => user_id === 4)!
  const lead = leads.add({
    company_name: customer.name.toUpperCase(),
    web: 'https://www.annexe.example/de',
    user_id: 3,
  })
  leads.add({ company_name: 'Somebody Elses Lead', user_id: 4 })
  // The lookup indexes the records at the moment it is made, so both leads have to be added
  // before.
  const known = knownCompany({ user: users.get(3)! })
  const company = { id: customer.id, name: customer.name, is_open: 0, user_id: 4 }

  expect(known({ name: `<em>${customer.name.toLowerCase()}</em>.` })).toEqual({ company, unfamiliar: lead })
  expect(known({ site: 'annexe.example' })).toEqual({ company: null, unfamiliar: lead })
  expect(known({ address: contactsOf(customer.id)[0].email })).toEqual({ company, unfamiliar: null })
  expect(known({ name: 'Somebody Elses Lead' })).toEqual({ company: null, unfamiliar: null })
  expect(known({ name: '', site: '', address: '' })).toEqual({ company: null, unfamiliar: null })
})
