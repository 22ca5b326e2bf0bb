import { listOf, readJson } from '@/foundation/util'
import type { Company, CompanyContact, CompanyWithContacts, NewCustomer, UnfamiliarContact } from '../customers.types'
import { splitIds } from '../ids'

export const china = 44

/** What the form edits: lists and objects where the stored record holds texts. */
export interface CompanyForm {
  company: Company
  labels: string[]
  socials: Record<string, string>
  /** City in China: path of the area tree. */
  area: string[]
}

export function toForm(company: Company): CompanyForm {
  return {
    company: { ...company },
    labels: splitIds(company.labelids),
    socials: readSocials(company.socials),
    area: company.country_id === china && company.city ? company.city.split('|') : [],
  }
}

const readSocials = (text?: string) => readJson<Record<string, string>>(text) ?? {}

export function toStored({ company, labels, socials, area }: CompanyForm): Company {
  return {
    ...company,
    labelids: labels.join(','),
    socials: JSON.stringify(socials),
    ...(company.country_id === china && area.length && { city: area.slice(0, 2).join('|') }),
  }
}

interface Named {
  id: number
  countryCname: string
}

/** A lead's country is free text: only where none is called so will a longer name do. */
const countryOf = (name: string, countries: Named[]) =>
  countries.find(({ countryCname }) => countryCname === name) ??
  countries.find(({ countryCname }) => countryCname.includes(name))

/** One new customer from the leads of one company name, with a contact for each lead that names anybody. */
export function fromLeads(leads: UnfamiliarContact[], countries: Named[]): NewCustomer {
  const [first] = leads
  // What the first lead lacks, another may know.
  const known = (field: Exclude<keyof UnfamiliarContact, 'id'>) => leads.find((lead) => lead[field])?.[field]
  const country = known('country')
  const websites = new Set(leads.flatMap(({ web }) => listOf(web, ';；')))
  const remarks = new Set(leads.map(({ remark }) => remark).filter(Boolean))
  return {
    leads,
    company: {
      name: first.company_name ?? '',
      url: [...websites].join(';'),
      label: known('label'),
      product: known('product'),
      source: known('engine'),
      type: known('source_type'),
      remark: [...remarks].join('\n'),
      country_id: country ? countryOf(country, countries)?.id : undefined,
      ...(leads.length === 1 && { phone: first.phone, unfamiliar_id: first.id, last_sendmail: first.last_sendmail }),
      ...(leads.length > 1 && { unfamiliarid: first.id }),
    },
    contacts: leads
      .map((lead) => ({ lead, contact: contactOfLead(lead) }))
      .filter(({ contact }) => Object.values(contact).some(Boolean))
      .map(({ lead, contact }) => ({ ...contact, unfamiliar_id: lead.id })),
  }
}

const contactOfLead = (lead: UnfamiliarContact): CompanyContact => ({
  email: lead.email,
  name: lead.contact_person,
  bounce: lead.back_email,
  phone: lead.phone,
  unsubscribe: lead.unsubscribe,
  effect: lead.effect,
  linkedin: lead.linkedin,
  facebook: lead.facebook,
  instagram: lead.instagram,
  whatsapp: lead.whatsapp,
  position: lead.position,
  last_sendmail: lead.last_sendmail,
})

/** Which of the sent contacts are missing among the stored ones. */
export function refusedOf(sent: CompanyContact[], stored: CompanyContact[]) {
  const key = ({ name, email }: CompanyContact) => `${name ?? ''}|${email ?? ''}`.toLowerCase().replaceAll(' ', '')
  // Of two alike, the service may have refused one: each stored contact stands for one that was sent.
  const left = stored.map(key)
  const isMissing = (contact: CompanyContact) => {
    const at = left.indexOf(key(contact))
    if (at >= 0) left.splice(at, 1)
    return at < 0
  }
  return sent.filter((contact) => Object.values(contact).some(Boolean)).filter(isMissing)
}

/** The leads that a new customer has taken in: all but those whose contact was removed before, or refused. */
export function mergedLeads(
  { leads = [], contacts = [] }: NewCustomer,
  sent: CompanyContact[],
  stored: CompanyContact[],
) {
  const refused = refusedOf(sent, stored)
  const accepted = new Set(sent.filter((one) => !refused.includes(one)).map((contact) => contact.unfamiliar_id))
  const hadContact = new Set(contacts.map((contact) => contact.unfamiliar_id))
  return leads.filter(({ id }) => accepted.has(id) || !hadContact.has(id))
}

/** What customers have in common who were met at one place. */
const shared = 'country_id countryName levelid levelName jinzhan type source source_detail industry labelids'.split(' ')

/**
 * The next customer, typed over a `stored` one, who keeps whatever nobody has touched. `texts` were typed since: they count
 * even where they are the same.
 */
export function typedOver(stored: CompanyWithContacts, shown: CompanyWithContacts, texts: unknown[]) {
  const typed = <Fields extends object>(fields: Fields, former?: Fields) => {
    const isNext = ([field, value]: [string, unknown]) =>
      shared.includes(field) || texts.includes(value) || (value || '') !== (former?.[field as keyof Fields] || '')
    return Object.fromEntries(Object.entries(fields).filter(isNext)) as Fields
  }
  const formerOf = (contact: CompanyContact) => stored.customerList.find(({ id }) => id === contact.id)
  return {
    company: typed(shown.company, stored.company),
    customerList: shown.customerList
      .map((contact) => typed(contact, formerOf(contact)))
      .filter((contact) => Object.values(contact).some(Boolean)),
  }
}

/** The first of several web addresses. */
export const firstAddress = (addresses?: string) => listOf(addresses, ';；').at(0)
