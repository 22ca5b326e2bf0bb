import { listOf, readJson } from '@/foundation/util'
import type { Company, CompanyContact, CompanyWithContacts, NewCustomer, UnfamiliarContact } from '../customers.types'
import { splitIds } from '../ids'

export const china = 44

/** A customer as the form edits him: some texts of the stored record are lists or objects here. */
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

/** A lead's country is free text: finds the country with this name, else one whose name contains it. */
const countryOf = (name: string, countries: Named[]) =>
  countries.find(({ countryCname }) => countryCname === name) ??
  countries.find(({ countryCname }) => countryCname.includes(name))

/** Makes a new customer of the leads with one company name. Each lead with data of a person becomes a contact. */
export function fromLeads(leads: UnfamiliarContact[], countries: Named[]): NewCustomer {
  const [first] = leads
  // The value of the first lead that has one.
  const firstValue = (field: Exclude<keyof UnfamiliarContact, 'id'>) => leads.find((lead) => lead[field])?.[field]
  const country = firstValue('country')
  const websites = new Set(leads.flatMap(({ web }) => listOf(web, ';；')))
  const remarks = new Set(leads.map(({ remark }) => remark).filter(Boolean))
  return {
    leads,
    company: {
      name: first.company_name ?? '',
      url: [...websites].join(';'),
      label: firstValue('label'),
      product: firstValue('product'),
      source: firstValue('engine'),
      type: firstValue('source_type'),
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

/** The sent contacts that are missing among the stored ones: the service has refused them. */
export function refusedOf(sent: CompanyContact[], stored: CompanyContact[]) {
  const key = ({ name, email }: CompanyContact) => `${name ?? ''}|${email ?? ''}`.toLowerCase().replaceAll(' ', '')
  // The service may have refused one of two equal contacts: each stored contact is matched with a single sent one.
  const unmatched = stored.map(key)
  const isMissing = (contact: CompanyContact) => {
    const index = unmatched.indexOf(key(contact))
    if (index >= 0) unmatched.splice(index, 1)
    return index < 0
  }
  return sent.filter((contact) => Object.values(contact).some(Boolean)).filter(isMissing)
}

/** Leads that are part of the new customer: not those whose contact the user has removed or the service refused. */
export function mergedLeads(
  { leads = [], contacts = [] }: NewCustomer,
  sent: CompanyContact[],
  stored: CompanyContact[],
) {
  const refused = refusedOf(sent, stored)
  const accepted = new Set(sent.filter((contact) => !refused.includes(contact)).map((contact) => contact.unfamiliar_id))
  const hadContact = new Set(contacts.map((contact) => contact.unfamiliar_id))
  return leads.filter(({ id }) => accepted.has(id) || !hadContact.has(id))
}

/** Fields that are usually the same for customers who were met in one place, such as a fair. */
const sharedFields =
  'country_id countryName levelid levelName jinzhan type source source_detail industry labelids'.split(' ')

/**
 * The next customer, whom the user has typed over a `stored` one in the form (`shown`). Fields that he hasn't changed
 * are the former customer's and are left out, except the shared ones. `texts` are what he has typed: they count even if
 * the former customer had the same.
 */
export function nextCustomerTyped(stored: CompanyWithContacts, shown: CompanyWithContacts, texts: unknown[]) {
  const typed = <Fields extends object>(fields: Fields, former?: Fields) => {
    const isNext = ([field, value]: [string, unknown]) =>
      sharedFields.includes(field) || texts.includes(value) || (value || '') !== (former?.[field as keyof Fields] || '')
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
