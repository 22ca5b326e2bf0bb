import type { StoredLead } from '@/customers'
import type { ContactPageRow } from '@/mail'
import type { RecipientType } from '../devletters.types'

/** Somebody who is to get a letter: a customer's contact or a lead. */
export interface Recipient {
  id: number
  type: RecipientType
  email: string
  company: string
  name: string
  effect: string
  last_sendmail: string
  levelName: string
  jinzhan: string
  country: string
}

export const fromContact = (row: ContactPageRow): Recipient => ({
  ...row,
  type: '已有客户',
  company: row.company_name,
  country: row.country_cname,
})

export const fromLead = (lead: StoredLead): Recipient => ({
  id: lead.id,
  type: '陌生客户',
  email: lead.email ?? '',
  company: lead.company_name ?? '',
  name: lead.contact_person ?? '',
  effect: lead.effect ?? '',
  last_sendmail: lead.last_sendmail ?? '',
  levelName: '',
  jinzhan: '',
  country: lead.country ?? '',
})

/** The added recipients whose address isn't among the `former` ones. */
export function newRecipients(former: readonly Recipient[], added: readonly Recipient[]) {
  const addresses = new Set(former.map(({ email }) => email))
  return added.filter(({ email }) => email && !addresses.has(email))
}

/** The text by which a letter finds its recipient; `recipientOf` reads it. */
const extendinfo = ({ id, type }: Recipient) => `customerid=${id}&type=${type}`

/** The letters of a task, between `minutes` apart at random; without these the service sends them at once. */
export const lettersTo = (recipients: readonly Recipient[], minutes?: [number, number]) =>
  recipients.map((recipient, index) => {
    const [from, to] = index && minutes ? minutes : [0, 0]
    const intervaltime = 60 * from + Math.round(Math.random() * 60 * (to - from))
    return { extendinfo: extendinfo(recipient), to: recipient.email, intervaltime }
  })
