/*
 * Invents the websites of companies and the people on them in such a way that they stay the same
 * between requests. `siteOf` turns a name into a domain and has `siteAt` store the site;
 * `readSite` builds the full company from that stored row. The random generator is shared, so it
 * is restarted with a text that contains the domain before values are drawn. Existing customers
 * and leads take precedence over invented data.
 */
import type { MinedCompany, MinedContact } from '../../src/prospecting/prospecting.types'
import { countryName } from '../countries'
import { maySeeCompany, maySeeContacts } from '../customers/access'
import { domainOf, plainName } from '../customers/companyMatch'
import { companies, contactsOf, leads } from '../customers/records'
import { random, randomBetween, randomItem, restartRandom } from '../random'
import { collection, type Row } from '../records'
import { places } from '../seed/customerNames'
import type { User } from '../seed/organisation'
import { countries } from '../countries'

/** A website that a search has found. It is stored, so that mining it finds the same company. */
interface Site extends Row {
  domain: string
  name: string
  /** The country's code. */
  country: string
  /** The number of people named on the site. */
  people: number
}

export const sites = collection<Site>('foundSites')

const legalForms = /\b(gmbh|co|kg|ltd|limited|llc|inc|corp|ag|bv|nv|sarl|sas|srl|spa|as|ab|oy|aps|sl|sa|pty|eg|plc)\b/g

/** The website of a company: the stored one of a customer or lead, else an invented one. */
export function siteOf(name: string, country = ''): string {
  const plain = plainName(name)
  // A customer's website comes before a lead's. With `||`, a customer without a website doesn't
  // hide the lead's address.
  const stored =
    companies.find((company) => plainName(company.name) === plain)?.url ||
    leads.find((lead) => plainName(lead.company_name) === plain)?.web
  // Legal forms in single letters, such as "s r l", aren't matched by `legalForms` and go here.
  // "ø" becomes "o" because the domain keeps only a to z, digits and hyphens, and would lose the
  // letter.
  const words = plain.replace(/[øØ]/g, 'o').replace(/\bs r l\b|\bb v\b|\bs l\b|\ba s\b/g, '')
  // At most three words remain: "nordic garden tools trading gmbh" gives `nordic-garden-tools`.
  const short = words.replace(legalForms, '').trim().split(/\s+/).slice(0, 3).join('-')
  // A stored website may be several addresses separated by semicolons, of which the first counts.
  // A name of which nothing is left gives `company.example`.
  const domain = stored ? domainOf(stored.split(';')[0]) : `${short.replace(/[^a-z\d-]/g, '') || 'company'}.example`
  siteAt(domain, name, country)
  return domain
}

/** A site's stored data. For a site that no search has found, they are made up, with a name from the domain. */
export function siteAt(domain: string, name = '', country = ''): Site {
  // The first call for a domain decides. Name and country in later calls are ignored.
  const stored = sites.by('domain', domain)[0]
  if (stored) return stored
  const customer = companies.find(({ url }) => !!url && url.split(';').some((address) => domainOf(address) === domain))
  const lead = leads.find(({ web }) => !!web && domainOf(web) === domain)
  const words = domain.split('.')[0].split('-')
  restartRandom(domain)
  // The given country wins, then the customer's, then the lead's. The latter two are names and
  // have to be turned into codes.
  const code =
    country ||
    countries.find(({ countryCname }) => countryCname === (countryName(customer?.country_id) || lead?.country))?.code
  // The name comes from the customer, the lead, the argument or the domain, in this order;
  // `blue-lamp.example` would give "Blue Lamp". A draw below 0.08 makes a site without people, for
  // which `readSite` leaves out phones and social links.
  return sites.add({
    domain,
    name:
      customer?.name ||
      lead?.company_name ||
      name ||
      words.map((word) => word[0]?.toUpperCase() + word.slice(1)).join(' '),
    country: code?.toUpperCase() || randomItem(places).code,
    people: random() < 0.08 ? 0 : randomBetween(3, 14),
  })
}

const positions = [
  ['Purchasing Manager', '5'],
  ['Managing Director', '4.5'],
  ['Import Manager', '4.5'],
  ['Head of Sales', '3.5'],
  ['Category Manager', '4'],
  ['Store Manager', '2.5'],
  ['Accountant', '1.5'],
] as const
/**
 * Eleven verdicts against seven positions: the same pair would return only after 77 people.
 */
const verdicts = ['有效', '有效', '有效', '高风险', '无效', '无效', '未验证', '未验证', '未验证', '', '未知'] as const
const networks = ['linkedin', 'facebook', 'instagram', 'twitter'] as const

/**
 * The company and people that are found on a site, among them the contacts of its customer if the user may see them.
 */
export function readSite(domain: string, user: User): MinedCompany {
  const { name, country, people } = siteAt(domain)
  // The restart gives the same phones and address at each reading. They depend on the order of
  // draws, so a new draw in between changes those after it.
  restartRandom('people of ' + domain)
  const { city, dial, firstNames, lastNames } = places.find(({ code }) => code === country) ?? places[0]
  const short = domain.split('.')[0]
  const page = (network: string, who: string) =>
    `https://www.${network}.com/${network === 'linkedin' ? 'in/' : ''}${who}`
  const emails = Array.from({ length: people }, (_, index): MinedContact => {
    // The last name moves on only when all first names were used, so full names don't repeat
    // early.
    const [first, last] = [
      firstNames[index % firstNames.length],
      lastNames[Math.floor(index / firstNames.length) % lastNames.length],
    ]
    const account = plainName(`${first} ${last}`).replace(/[^a-z]+/g, '.')
    const [position, level] = positions[index % positions.length]
    // Four networks for six indexes: people 4 and 5 of every six get none and are shown as found
    // on the team page.
    const network = networks[index % 6]
    // Only people 0, 3, 6 and so on have a phone, and only they draw numbers.
    return {
      email: `${account}@${domain}`,
      name: `${first} ${last}`,
      position,
      phone: index % 3 ? '' : `${dial} ${randomBetween(200, 899)} ${randomBetween(1000, 9999)}`,
      effect: verdicts[index % verdicts.length],
      level,
      sourcePage: network ? page(network, account) : `https://www.${domain}/team`,
    }
  })
  const customer = companies.find(({ url }) => !!url && url.split(';').some((address) => domainOf(address) === domain))
  const customerContacts = customer ? contactsOf(customer.id) : []
  // The user needs access to both the company and its contacts; otherwise the site shows invented
  // people only.
  const isVisible = customer && maySeeCompany(user, customer) && maySeeContacts({ user }, customer)
  const knownPeople = (isVisible ? customerContacts : []).map(
    ({ email = '', name = '', position = '' }): MinedContact => {
      return {
        email,
        name,
        position,
        phone: '',
        effect: '有效',
        level: '5',
        sourcePage: `https://www.${domain}/contact`,
      }
    },
  )
  // Uses all contacts of the customer, not just visible ones. An invented person with a contact's
  // address is thus left out even if the user may not see that contact.
  const customerAddresses = new Set(customerContacts.map(({ email }) => email))
  return {
    domain,
    companyName: name,
    title: `${name} – everything for home, garden and workshop`,
    description: `${name} in ${city} imports and distributes tools, lighting and outdoor furniture to retailers in more than ten countries.`,
    countryCode: country.toLowerCase(),
    address: `${randomBetween(2, 180)} Harbour Street, ${city}`,
    phones: people
      ? [
          `${dial} ${randomBetween(200, 899)} ${randomBetween(1000, 9999)}`,
          `${dial}-${randomBetween(200, 899)}.${randomBetween(1000, 9999)}`,
        ]
      : [],
    socialLinks: people ? { linkedin: page('linkedin', short), facebook: page('facebook', short) } : {},
    emails: [...knownPeople, ...emails.filter(({ email }) => !customerAddresses.has(email))],
  }
}
