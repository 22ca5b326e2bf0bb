// @vitest-environment happy-dom
import { describe, expect, test } from 'vitest'
import type { CompanyWithContacts } from '@/customers'
import type { Country } from '@/foundation/kit'
import {
  fromBuyer,
  fromDatabase,
  fromInquiry,
  fromMessage,
  fromMining,
  leadFromBuyer,
  leadFromDatabase,
  leadsFromMining,
} from './found'
import type { MinedCompany, MinedContact } from './prospecting.types'

/**
 * Has only the fields that these tests need, hence the cast. The id 49 is what a recognised
 * country must turn into as `country_id`.
 */
const countries = [{ id: 49, code: 'DE', countryCname: '德国', countryEname: 'Germany' }] as Country[]

describe('found companies and buyers', () => {
  // The country is in capitals, unlike the name in `countries`, so finding it shows that case
  // doesn't matter. There is a city but no street address.
  const detail = { company_name: 'Nordkai', country: 'GERMANY', city: 'Hamburg', email: 'a@b.example', youtube: 'yt/x' }
  // Two different numbers show where each one goes: `fox` becomes the company's phone, `telephone`
  // that of the contact.
  const buyer = { company: 'Ardenne', country: '德国', collectYear: 2023, source: '广交会', fox: '1', telephone: '2' }
  const inquiry = { productDesc: 'Lamp', contactName: 'Ann', contactEmail: 'ann@x.example' }
  // Both samples have just a few of the fields that the functions ask for. Being a type that fits
  // both parameters, this one serves for either cast.
  type Found = Parameters<typeof fromBuyer>[0] & Parameters<typeof fromInquiry>[0]

  // Each row has a converted result, fields that its company must have and fields that its single
  // contact must have. The conversions run while the table is being built, before any of the
  // tests, so an exception in one stops the whole table. The first two rows belong together: a
  // city alone makes no address, but with 'Kai 1' it is appended as 'Kai 1 Hamburg'. In the
  // inquiries 'Germany' is found and 'German' isn't, so part of a name is not enough.
  test.each([
    [
      fromDatabase(detail, countries),
      { name: 'Nordkai', source: '沃岚德智搜', country_id: 49, address: undefined },
      { email: 'a@b.example', other: 'yt/x' },
    ],
    [fromDatabase({ ...detail, address: 'Kai 1' }, []), { address: 'Kai 1 Hamburg', country_id: undefined }, {}],
    [
      fromMessage({ company: 'A', Help: 'Hi', 'your-name': 'Tom', name: 'T', mail: 'a@b.example' }),
      { name: 'A', source: '网站留言', remark: 'Hi' },
      { name: 'Tom', email: 'a@b.example', phone: '' },
    ],
    // Form fields only count under their exact names.
    [fromMessage({ Company: 'A', name: 'T', email: 'x' }), { name: '' }, { name: 'T', email: '' }],
    [
      fromInquiry(inquiry as Found, { country: 'Germany' }, countries),
      { country_id: 49, product: 'Lamp' },
      { name: 'Ann' },
    ],
    [fromInquiry(inquiry as Found, { country: 'German' }, countries), { country_id: undefined, url: '' }, {}],
    [fromBuyer(buyer as Found, countries), { source: '2023广交会', phone: '1', countryName: '德国' }, { phone: '2' }],
  ])('become new customers (%#)', ({ company, contacts }, wanted, contact) => {
    expect(company).toMatchObject(wanted)
    // The list has one element, so exactly one contact is required, even in rows where `{}`
    // accepts whatever it contains.
    expect(contacts).toEqual([expect.objectContaining(contact)])
  })

  test('become leads', () => {
    // A lead gets the address and the fax numbers within its remark. With an empty city the
    // address must end after 'Kai 1', and the two fax numbers are joined by a comma.
    expect(leadFromDatabase({ ...detail, city: '', address: 'Kai 1', fax: ['1', '2'] })).toMatchObject({
      remark: '地址 ：Kai 1 fax：1,2',
      engine: '沃岚德智搜',
    })
    // The year is part of `source_type` only, while `engine` has the bare name of the fair. The
    // phone is the buyer's `telephone`, not `fox`.
    expect(leadFromBuyer(buyer as Found)).toMatchObject({ source_type: '2023广交会', engine: '广交会', phone: '2' })
  })
})

/**
 * The address is derived from the name, so different names are different contacts. The value of
 * `effect` is one that the conversions are expected to turn into an empty string.
 */
const person = (name: string, sourcePage: string): MinedContact => ({
  name,
  sourcePage,
  email: `${name}@lantern.example`,
  position: 'Buyer',
  level: '4.5',
  effect: '未验证',
})
/**
 * Chosen for its edge cases: a country code in small letters, '+7-89' and '789' with the same
 * digits, a network name with capitals, an empty link, and three people whose source pages belong
 * to different networks.
 */
const site: MinedCompany = {
  domain: 'lantern.example',
  companyName: 'Lantern Ltd',
  title: 'Lanterns',
  description: 'Lanterns for gardens',
  countryCode: 'de',
  address: 'Mill Lane 4',
  phones: ['456', '+7-89', '789'],
  socialLinks: { LinkedIn: 'https://www.linkedin.com/company/lantern', twitter: '' },
  emails: [
    person('ann', 'https://www.linkedin.com/in/ann'),
    person('bob', 'https://www.twitter.com/bob'),
    person('cid', 'https://www.instagram.com/cid'),
  ],
}
test('a mined company becomes a customer with its people', () => {
  const { company, contacts } = fromMining(site, countries)
  // Of the three phones two remain: '789' has the same digits as '+7-89', and the first spelling
  // is kept.
  expect(company).toMatchObject({ name: 'Lantern Ltd', country_id: 49, url: 'lantern.example', phone: '456;+7-89' })
  // The links are stored as JSON text. Their keys are in small letters, and the empty twitter link
  // must be gone altogether, as `toEqual` would also notice an empty string.
  expect(JSON.parse(company!.socials!)).toEqual({ linkedin: 'https://www.linkedin.com/company/lantern' })
  // A source page goes into the field of its network if the contact has one; the twitter page ends
  // up in `other`. Comparing with a list also checks the number and order of the contacts.
  expect(contacts).toMatchObject([
    { email: 'ann@lantern.example', linkedin: site.emails[0].sourcePage, effect: '' },
    { other: site.emails[1].sourcePage },
    { instagram: site.emails[2].sourcePage },
  ])
})

test('a stored customer gets only data that he lacks, and nothing more the second time', () => {
  // Name, address and links differ from those of the site, to show that they are kept. Phone and
  // `bgInfo` can take additions, and `url` is missing. The contact's address differs from that of
  // the site only in its capital letter.
  const stored: CompanyWithContacts = {
    company: {
      id: 3,
      name: 'Lantern',
      phone: '123',
      bgInfo: 'Met in May',
      address: 'Park Road 1',
      socials: '{"linkedin":"own"}',
    },
    customerList: [{ id: 9, email: 'Ann@lantern.example', name: 'Ann' }],
  }
  const once = fromMining(site, countries, stored)
  // The stored fields come first and are replaced only where something is added: '123' becomes
  // '123;456;+7-89', and the site's texts follow the old background on new lines. `toEqual`
  // tolerates no further field with a value.
  expect(once.company).toEqual({
    ...stored.company,
    url: 'lantern.example',
    phone: '123;456;+7-89',
    bgInfo: 'Met in May\nLanterns\nLanterns for gardens',
  })
  // The stored contact stays first under his own name and isn't added again as 'ann'; the two new
  // ones follow in the order of the site.
  expect(once.contacts!.map(({ name }) => name)).toEqual(['Ann', 'bob', 'cid'])

  // Feeds the merged result back in as the stored customer. The joined phones and texts have to be
  // recognised as already present, or each run would make them longer, for instance
  // '123;456;+7-89;456;+7-89'.
  const twice = fromMining(site, countries, { company: once.company as never, customerList: once.contacts! })
  expect([twice.company, twice.contacts]).toEqual([once.company, once.contacts])
})

test('an address that a site names twice is one contact, people without an address are several', () => {
  // Name and source page are the same for all four, so the address alone decides: the first two
  // differ just in a capital and a trailing space.
  const people = ['Info@lantern.example', 'info@lantern.example ', '', ''].map((email) => ({
    ...site.emails[0],
    email,
  }))
  // Two spellings of one address give one contact and the two empty addresses give two, which
  // makes 3. Treating the empty string as an address like others would give 2.
  expect(fromMining({ ...site, emails: people }, countries).contacts).toHaveLength(3)
})

test('each contact becomes a lead; without contacts the company itself does', () => {
  const leads = leadsFromMining(site, 'www.lantern.example', countries)
  // The level of a contact becomes the lead's `star`, and the country is given by its Chinese name
  // instead of an id.
  expect(leads[0]).toMatchObject({ linkedin: site.emails[0].sourcePage, star: '4.5', country: '德国', effect: '' })
  // In a customer's contact the twitter page is kept in `other`; in a lead no field may consist of
  // it.
  expect(Object.values(leads[1])).not.toContain(site.emails[1].sourcePage)
  // A list with one element, so exactly one lead is expected. Its `web` is the second argument and
  // not the site's own domain.
  expect(leadsFromMining({ ...site, emails: [] }, 'x', countries)).toMatchObject([
    { web: 'x', company_name: 'Lantern Ltd' },
  ])
})
