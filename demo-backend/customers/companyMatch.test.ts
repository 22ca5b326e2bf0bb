/*
 * Checks how a found company is matched with customers and leads, and how search words and phone
 * numbers find texts. The first test puts two leads beside the seeded customers and then builds
 * one matcher, which indexes the records at that moment, so the leads must be added first.
 */
import { expect, test } from 'vitest'
import { users } from '../seed/organisation'
import { useDemoService } from '../useDemoService'
import { companyMatcher, matchesSearch } from './companyMatch'
import { companies, contactsOf, leads } from './records'

useDemoService()

test('a company is recognised by name, site or address, as a customer, as a lead of the user’s staff, or as both', () => {
  const customer = companies.find(({ user_id }) => user_id === 4)!
  const lead = leads.add({
    company_name: customer.name.toUpperCase(),
    web: 'https://www.annexe.example/de',
    user_id: 3,
  })
  // User 4 is not among the staff of user 3, so this name must find nothing below.
  leads.add({ company_name: 'Somebody Elses Lead', user_id: 4 })
  const matchOf = companyMatcher({ user: users.get(3)! })
  const company = { id: customer.id, name: customer.name, is_open: 0, user_id: 4 }

  expect(matchOf({ name: `<em>${customer.name.toLowerCase()}</em>.` })).toEqual({ company, unfamiliar: lead })
  expect(matchOf({ name: 'Casa Jacaranda SA de CV' }).company).toMatchObject({ name: 'Casa Jacaranda S.A. de C.V.' })
  expect(matchOf({ site: 'annexe.example' })).toEqual({ company: null, unfamiliar: lead })
  expect(matchOf({ address: contactsOf(customer.id)[0].email })).toEqual({ company, unfamiliar: null })
  expect(matchOf({ name: 'Somebody Elses Lead' })).toEqual({ company: null, unfamiliar: null })
  expect(matchOf({ name: '', site: '', address: '' })).toEqual({ company: null, unfamiliar: null })
})

// Phone numbers match without country code or leading zeros: "05401 796" becomes 5401796, which
// 495401796 contains. A mail address stays one phrase, "ann oak example", so the same words in
// another order don't match.
test.each([
  ['mobel bohm', 'Möbel Böhm GmbH', true],
  ['Pine harbour', 'Harbour & Pine Trading Ltd', true],
  ['bogelund import co.,ltd', 'Bøgelund Import Co., Ltd.', true],
  ['CASA JACARANDA SA DE CV', 'Casa Jacaranda S.A. de C.V.', true],
  ['Möbel Böhm*', 'Möbel Böhm GmbH', true],
  ['casa s.a. de c.v.', 'Casa Jacaranda SA de CV', true],
  ['harbour oak', 'Harbour & Pine Trading Ltd', false],
  ['ann@oak.example', 'oak.ann@elm.example', false],
  ['+495401796', '+49 5401 796', true],
  ['+495401796', '030 12345;05401/796', true],
  ['05401 796', '+49 (0) 5401 796', true],
  ['495401797', '+49 5401 796', false],
])('"%s" finds "%s": %s', (wanted, text, found) => expect(matchesSearch(wanted, text)).toBe(found))
