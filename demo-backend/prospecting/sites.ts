import type { MinedCompany, MinedContact } from '../../src/prospecting/prospecting.types'
import { countryName } from '../countries'
import { contactsShown, maySee } from '../customers/access'
import { domainOf, plainName } from '../customers/companyMatch'
import { companies, contactsOf, leads } from '../customers/records'
import { random, randomBetween, randomItem, restartRandom } from '../random'
import { collection, type Row } from '../records'
import { places } from '../seed/customerNames'
import type { User } from '../seed/organisation'
import { countries } from '../countries'

/** A website that searches have found, so that its mining meets the same company. */
interface Site extends Row {
  domain: string
  name: string
  /** The country's code. */
  country: string
  /** How many people it names. */
  people: number
}

export const sites = collection<Site>('foundSites')

const legalForms = /\b(gmbh|co|kg|ltd|limited|llc|inc|corp|ag|bv|nv|sarl|sas|srl|spa|as|ab|oy|aps|sl|sa|pty|eg|plc)\b/g

/** The site of a company that a search has found. */
export function siteOf(name: string, country = ''): string {
  const plain = plainName(name)
  const known =
    companies.find((company) => plainName(company.name) === plain)?.url ||
    leads.find((lead) => plainName(lead.company_name) === plain)?.web
  const words = plain.replace(/[øØ]/g, 'o').replace(/\bs r l\b|\bb v\b|\bs l\b|\ba s\b/g, '')
  const short = words.replace(legalForms, '').trim().split(/\s+/).slice(0, 3).join('-')
  const domain = known ? domainOf(known.split(';')[0]) : `${short.replace(/[^a-z\d-]/g, '') || 'company'}.example`
  siteAt(domain, name, country)
  return domain
}

/** What is known of a site; one that no search has found tells its company by its address. */
export function siteAt(domain: string, name = '', country = ''): Site {
  const known = sites.by('domain', domain)[0]
  if (known) return known
  const customer = companies.find(({ url }) => !!url && url.split(';').some((one) => domainOf(one) === domain))
  const lead = leads.find(({ web }) => !!web && domainOf(web) === domain)
  const words = domain.split('.')[0].split('-')
  restartRandom(domain)
  const code =
    country ||
    countries.find(({ countryCname }) => countryCname === (countryName(customer?.country_id) || lead?.country))?.code
  return sites.add({
    domain,
    name:
      customer?.name ||
      lead?.company_name ||
      name ||
      words.map((one) => one[0]?.toUpperCase() + one.slice(1)).join(' '),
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
const verdicts = ['有效', '有效', '有效', '高风险', '无效', '无效', '未验证', '未验证', '未验证', '', '未知'] as const
const networks = ['linkedin', 'facebook', 'instagram', 'twitter'] as const

/** What a site tells of its company and of the people there; contacts of customers that the user may see are among them. */
export function readSite(domain: string, user: User): MinedCompany {
  const { name, country, people } = siteAt(domain)
  restartRandom('people of ' + domain)
  const { city, dial, firstNames, lastNames } = places.find(({ code }) => code === country) ?? places[0]
  const short = domain.split('.')[0]
  const page = (network: string, who: string) =>
    `https://www.${network}.com/${network === 'linkedin' ? 'in/' : ''}${who}`
  const emails = Array.from({ length: people }, (_, index): MinedContact => {
    const [first, last] = [
      firstNames[index % firstNames.length],
      lastNames[Math.floor(index / firstNames.length) % lastNames.length],
    ]
    const account = plainName(`${first} ${last}`).replace(/[^a-z]+/g, '.')
    const [position, level] = positions[index % positions.length]
    const network = networks[index % 6]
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
  const customer = companies.find(({ url }) => !!url && url.split(';').some((one) => domainOf(one) === domain))
  const all = customer ? contactsOf(customer.id) : []
  const isSeen = customer && maySee(user, customer) && contactsShown({ user }, customer)
  const known = (isSeen ? all : []).map(({ email = '', name = '', position = '' }): MinedContact => {
    return {
      email,
      name,
      position,
      phone: '',
      effect: '有效',
      level: '5',
      sourcePage: `https://www.${domain}/contact`,
    }
  })
  const stored = new Set(all.map(({ email }) => email))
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
    emails: [...known, ...emails.filter(({ email }) => !stored.has(email))],
  }
}
