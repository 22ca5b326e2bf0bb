/*
 * Turns what was found about a company or buyer into one of two shapes: a customer (company data
 * plus its contacts) or leads, flat records of one contact each. The sources are mined websites,
 * the company database, website forms, marketplace inquiries and trade fairs. Nothing is requested
 * or saved here: the functions return plain data, and those that look up a country get the list
 * from their caller. Only mining can extend a stored customer; the other functions start afresh.
 */
import { t } from '@/foundation'
import type { Country } from '@/foundation/kit'
import { listOf, readJson } from '@/foundation/util'
import type { CompanyContact, CompanyWithContacts, NewCustomer, UnfamiliarContact } from '@/customers'
import type { CompanyDetail } from './database/database.api'
import type { FairBuyer } from './incoming/fairs.api'
import type { Buyer, MarketInquiry } from './incoming/inquiries.api'
import type { MinedCompany, MinedContact } from './prospecting.types'

/** Makes new customers (`from…`) or leads (`lead…`) of companies and buyers that were found. */

const countryOf = (countries: Country[], code = '') => countries.find((country) => country.code === code.toUpperCase())

/** The social network of the page on which a person was found: the page is his profile there. */
function networkOf(page = '') {
  // The address is searched as text and the first match wins. With no match, or no page, the
  // result is `undefined`: `fromMining` then files the page under `other`, while `leadsFromMining`
  // leaves it out.
  if (page.includes('linkedin.com')) return 'linkedin'
  if (page.includes('facebook.com')) return 'facebook'
  if (page.includes('instagram')) return 'instagram'
  return page.includes('whatsapp') ? 'whatsapp' : undefined
}

/**
 * The value for "not verified" becomes an empty text; other results pass unchanged.
 */
const effectOf = ({ effect }: MinedContact) => (effect === '未验证' ? '' : effect)

/** The stored texts, and those found ones that are new and not empty. */
function withNew(stored: string[], found: string[], isSame: (oldText: string, text: string) => boolean) {
  // The copy leaves `stored` untouched. As it grows within the loop, found texts are also compared
  // with each other: with plain equality, `['a']` and `['b', 'b', '']` give `['a', 'b']`.
  const texts = [...stored]
  for (const text of found) if (text && !texts.some((oldText) => isSame(oldText, text))) texts.push(text)
  return texts
}
/**
 * Makes phone numbers comparable whatever their punctuation: "+1 (212) 555" and "1-212-555" both
 * give "1212555". A calling code still counts, so "212-555" differs from them.
 */
const digits = (phone: string) => phone.replace(/\D/g, '')

/**
 * A mined company as a new customer, or added to a stored one. He gets only data that he lacks, so that nothing is
 * added twice.
 */
export function fromMining(found: MinedCompany, countries: Country[], stored?: CompanyWithContacts): NewCustomer {
  // Name, source and country are set only for a new company; a stored one keeps its own.
  const { company, customerList } = stored ?? {
    company: {
      name: found.companyName,
      source: t('沃岚德'),
      source_detail: t('沃岚德智搜'),
      country_id: countryOf(countries, found.countryCode)?.id,
    },
    customerList: [],
  }
  // Networks without an address are dropped, so that `links.length` of 0 means there is nothing to
  // write and the stored `socials` stay as they are.
  const links = Object.entries(found.socialLinks ?? {}).filter(([, address]) => address)
  // Stored links come last and so win over found ones: a found `LinkedIn: 'b'` doesn't replace a
  // stored `linkedin: 'a'`. This needs the found names in lower case.
  const socials = {
    ...Object.fromEntries(links.map(([network, address]) => [network.toLowerCase(), address])),
    ...readJson<Record<string, string>>(company.socials),
  }
  const knownAddresses = new Set(customerList.map(({ email }) => email?.trim().toLowerCase()))
  /** A site may name an address twice; people without an address all count as different. */
  const isNew = ({ email }: MinedContact) => {
    // This test also records the address, so it must run just once per contact: a second call with
    // the same address returns false. `add` returns the set, which `!!` turns into true.
    const address = email?.trim().toLowerCase()
    return !address || (!knownAddresses.has(address) && !!knownAddresses.add(address))
  }
  // The fields after `...company` override the stored ones, so their order matters. `url` is
  // replaced by the mined domain, `address` is only filled if empty, and `bgInfo` and `phone` are
  // extended. A background text is skipped if an earlier one contains it: title "Lamps and more"
  // with description "Lamps" leaves only the title.
  return {
    stored,
    company: {
      ...company,
      url: found.domain,
      bgInfo: withNew([company.bgInfo ?? ''].filter(Boolean), [found.title, found.description], (oldText, text) =>
        oldText.includes(text),
      ).join('\n'),
      ...(links.length && { socials: JSON.stringify(socials) }),
      address: company.address || found.address,
      phone: withNew(
        listOf(company.phone, ';；'),
        found.phones ?? [],
        (oldText, text) => digits(oldText) === digits(text),
      ).join(';'),
    },
    contacts: [
      ...customerList,
      ...found.emails.filter(isNew).map((contact): CompanyContact => {
        // Without a source page, `profile` is empty and adds no field. A page outside the known
        // networks, such as a company's team page, is kept as `other`.
        const { email, name, position, sourcePage } = contact
        const profile = sourcePage && { [networkOf(sourcePage) ?? 'other']: sourcePage }
        return { email, name, position, effect: effectOf(contact), ...profile }
      }),
    ],
  }
}

/** A lead for each contact of a mined company, or one for the company itself. */
export function leadsFromMining(found: MinedCompany, address: string, countries: Country[]): UnfamiliarContact[] {
  // The part that all leads of this company share; each contact's own fields are spread over it.
  const company: UnfamiliarContact = {
    web: address,
    engine: t('沃岚德智搜'),
    company_name: found.companyName,
    country: countryOf(countries, found.countryCode)?.countryCname ?? '',
    remark: found.description,
  }
  // Without contacts the company itself is the lead, so the result has at least one entry.
  if (!found.emails.length) return [company]
  return found.emails.map((contact) => {
    const { email, name: contact_person, phone, position, level: star, sourcePage } = contact
    const network = networkOf(sourcePage)
    const profile = network && { [network]: sourcePage }
    return { ...company, email, contact_person, phone, position, star, effect: effectOf(contact), ...profile }
  })
}

// Names of sources are stored as they stand, untranslated.
const sources = { database: '沃岚德智搜', website: '网站留言', fair: '广交会' }

/**
 * Drops empty values, so that spreading the result sets no blank fields: `{ facebook: '', twitter:
 * 'x' }` becomes `{ twitter: 'x' }`. Zero is dropped as well.
 */
const filled = <Fields extends object>(fields: Fields) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value)) as Partial<Fields>

/**
 * The country is matched by its English name, regardless of case. The city is appended to the
 * address, "12 Elm St" and "Leeds" giving "12 Elm St Leeds", but isn't used without one.
 */
export function fromDatabase(found: CompanyDetail, countries: Country[]): NewCustomer {
  const { company_name: name, address, city, website: url, country = '', email, phone } = found
  const { facebook, twitter, linkedin, instagram, youtube: other } = found
  return {
    company: {
      name,
      url,
      source: sources.database,
      address: address && [address, city].filter(Boolean).join(' '),
      country_id: countries.find(({ countryEname }) => countryEname?.toLowerCase() === country.toLowerCase())?.id,
    },
    contacts: [{ email, phone, ...filled({ facebook, twitter, linkedin, instagram, other }) }],
  }
}

/**
 * City, address and fax numbers go into the remark as labelled texts, and those that are missing
 * leave no label behind. Several fax numbers are joined by commas.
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

/** The fields of a website's form only count under these exact names. */
export function fromMessage(fields: Record<string, string | undefined>): NewCustomer {
  const { company: name = '', Help: remark = '', mail: email = '', phone = '' } = fields
  return {
    company: { name, source: sources.website, remark },
    contacts: [{ name: fields['your-name'] || fields.name || '', email, phone }],
  }
}

/**
 * The company comes from `buyer`, the person from the inquiry itself. The buyer's country may be
 * given by its Chinese or its English name, but must match exactly.
 */
export function fromInquiry(inquiry: MarketInquiry, buyer: Buyer, countries: Country[]): NewCustomer {
  const { companyName: name = '', website: url = '', phone = '', country } = buyer
  return {
    company: {
      name,
      url,
      phone,
      product: inquiry.productDesc,
      country_id: countries.find(({ countryCname, countryEname }) => [countryCname, countryEname].includes(country!))
        ?.id,
    },
    contacts: [{ name: inquiry.contactName, email: inquiry.contactEmail }],
  }
}

/**
 * Year and fair are joined without a space: 2023 and "Spring" give "2023Spring". A country that
 * isn't in the list adds neither of its two fields.
 */
export function fromBuyer(buyer: FairBuyer, countries: Country[]): NewCustomer {
  const { company: name, collectYear, source, fox: phone, industry, product, website: url } = buyer
  const country = countries.find(({ countryCname }) => countryCname === buyer.country)
  return {
    company: {
      name,
      source: [collectYear, source].join(''),
      phone,
      industry,
      product,
      url,
      ...(country && { country_id: country.id, countryName: country.countryCname }),
    },
    contacts: [{ name: buyer.contactName, email: buyer.contactEmail, phone: buyer.telephone }],
  }
}

/**
 * Keeps the country's name as it was received, so no list of countries is needed. The particular
 * fair goes into `source_type`, as `engine` is the same for all fair leads.
 */
export const leadFromBuyer = (buyer: FairBuyer): UnfamiliarContact => ({
  source_type: [buyer.collectYear, buyer.source].join(''),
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
