// @vitest-environment happy-dom
import { describe, expect, test } from 'vitest'
import type { Country } from '@/foundation/kit'
import { fromBuyer, fromDatabase, fromInquiry, fromMessage, leadFromBuyer, leadFromDatabase } from './found'

const countries = [{ id: 49, code: 'DE', countryCname: '德国', countryEname: 'Germany' }] as Country[]

describe('what was found as a new customer', () => {
  const detail = { company_name: 'Nordkai', country: 'GERMANY', city: 'Hamburg', email: 'a@b.example', youtube: 'yt/x' }
  const buyer = { company: 'Ardenne', country: '德国', collectYear: 2023, source: '广交会', fox: '1', telephone: '2' }
  const inquiry = { productDesc: 'Lamp', contactName: 'Ann', contactEmail: 'ann@x.example' }
  type Found = Parameters<typeof fromBuyer>[0] & Parameters<typeof fromInquiry>[0]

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
    // Fields are known by their exact names.
    [fromMessage({ Company: 'A', name: 'T', email: 'x' }), { name: '' }, { name: 'T', email: '' }],
    [
      fromInquiry(inquiry as Found, { country: 'Germany' }, countries),
      { country_id: 49, product: 'Lamp' },
      { name: 'Ann' },
    ],
    [fromInquiry(inquiry as Found, { country: 'German' }, countries), { country_id: undefined, url: '' }, {}],
    [fromBuyer(buyer as Found, countries), { source: '2023广交会', phone: '1', countryName: '德国' }, { phone: '2' }],
  ])('%#', ({ company, contacts }, wanted, contact) => {
    expect(company).toMatchObject(wanted)
    expect(contacts).toEqual([expect.objectContaining(contact)])
  })

  test('or as a lead', () => {
    expect(leadFromDatabase({ ...detail, city: '', address: 'Kai 1', fax: ['1', '2'] })).toMatchObject({
      remark: '地址 ：Kai 1 fax：1,2',
      engine: '沃岚德智搜',
    })
    expect(leadFromBuyer(buyer as Found)).toMatchObject({ source_type: '2023广交会', engine: '广交会', phone: '2' })
  })
})
