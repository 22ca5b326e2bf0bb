/*
 * Maps records of four origins (the company database, a website's form, a market inquiry and a
 * fair's buyer) onto the fields of a customer with one contact, or of a lead. The functions only
 * build and return new objects; saving is left to the caller. Those that need a country's id take
 * the list of countries as an argument and look the name up in it, and the way names are compared
 * differs by origin.
 */
import { t } from '@/foundation'
import type { Country } from '@/foundation/kit'
import type { NewCustomer, UnfamiliarContact } from '@/customers'
import type { CompanyDetail } from '../database/database.api'
import type { FairBuyer } from '../incoming/fairs.api'
import type { Buyer, MarketInquiry } from '../incoming/inquiries.api'

/** Makes of what was found the start of a new customer, or a lead. */

// Names of sources are stored as they stand, untranslated.
const sources = { database: '沃岚德智搜', website: '网站留言', fair: '广交会' }

/**
 * Drops every falsy value, so 0 goes as well as an empty string: `{ facebook: '', twitter: 'x' }`
 * becomes `{ twitter: 'x' }`. The key is absent afterwards, not undefined.
 */
const filled = <Fields extends object>(fields: Fields) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value)) as Partial<Fields>

/**
 * The key is present even when no country matches; its value is undefined then.
 */
const countryId = (countries: Country[], test: (country: Country) => boolean) => ({
  country_id: countries.find(test)?.id,
})

/**
 * Countries are compared by English name, ignoring case. The city is only added to an existing
 * address: "Dock 1" and "Kiel" give "Dock 1 Kiel", while a city alone is dropped. YouTube has no
 * field of its own here and goes into `other`.
 */
export function fromDatabase(found: CompanyDetail, countries: Country[]): NewCustomer {
  const { company_name: name, address, city, website: url, country = '', email, phone } = found
  const { facebook, twitter, linkedin, instagram, youtube: other } = found
  return {
    company: {
      ...{ name, url, source: sources.database },
      address: address && [address, city].filter(Boolean).join(' '),
      ...countryId(countries, ({ countryEname }) => countryEname.toLowerCase() === country.toLowerCase()),
    },
    contacts: [{ email, phone, ...filled({ facebook, twitter, linkedin, instagram, other }) }],
  }
}

/**
 * City, address and fax numbers go into the remark, each only if filled. They are joined without a
 * separator, so the fax text brings its own leading space: numbers 1 and 2 end as " fax：1,2".
 */
export function leadFromDatabase(found: CompanyDetail): UnfamiliarContact {
  const { company_name, country, website: web, phone, email, city, address, fax } = found
  const remark = [
    city && `${t('城市')} ：${city}`,
    address && `${t('地址')} ：${address}`,
    fax?.length && ` fax：${fax.join()}`,
  ]
  return {
    company_name,
    remark: remark.filter(Boolean).join(''),
    ...filled({ country, web, phone, email }),
    engine: sources.database,
  }
}

/** The fields of a website's form are known by their exact names. */
export function fromMessage(fields: Record<string, string | undefined>): NewCustomer {
  // These keys are case-sensitive, as `Help` shows. For the contact, `your-name` wins over `name`,
  // and an empty one falls through to the next.
  const { company: name = '', Help: remark = '', mail: email = '', phone = '' } = fields
  return {
    company: { name, source: sources.website, remark },
    contacts: [{ name: fields['your-name'] || fields.name || '', email, phone }],
  }
}

/**
 * The country may be given by its Chinese or its English name, but must match exactly, including
 * case. No source is set, unlike in the other functions for customers.
 */
export function fromInquiry(inquiry: MarketInquiry, buyer: Buyer, countries: Country[]): NewCustomer {
  const { companyName: name = '', website: url = '', phone = '', country } = buyer
  return {
    company: {
      ...{ name, url, phone, product: inquiry.productDesc },
      ...countryId(countries, ({ countryCname, countryEname }) => [countryCname, countryEname].includes(country!)),
    },
    contacts: [{ name: inquiry.contactName, email: inquiry.contactEmail }],
  }
}

/**
 * `fox` becomes the company's phone and `telephone` the contact's. The source joins year and name,
 * so 2023 and "春季" give "2023春季". Only the Chinese name finds a country; without a match both
 * country fields are left out.
 */
export function fromBuyer(buyer: FairBuyer, countries: Country[]): NewCustomer {
  const { company: name, collectYear, source, fox: phone, industry, product, website: url } = buyer
  const country = countries.find(({ countryCname }) => countryCname === buyer.country)
  return {
    company: {
      ...{ name, source: `${collectYear}${source}`, phone, industry, product, url },
      ...(country && { country_id: country.id, countryName: country.countryCname }),
    },
    contacts: [{ name: buyer.contactName, email: buyer.contactEmail, phone: buyer.telephone }],
  }
}

/**
 * The fair's year and name go into `source_type` here, while `engine` holds the fixed name of the
 * source.
 */
export const leadFromBuyer = (buyer: FairBuyer): UnfamiliarContact => ({
  source_type: `${buyer.collectYear}${buyer.source}`,
  email: buyer.contactEmail,
  phone: buyer.telephone,
  company_name: buyer.company,
  contact_person: buyer.contactName,
  web: buyer.website,
  back_email: '',
  remark: '',
  country: buyer.country,
  product: buyer.product,
  engine: sources.fair,
})
