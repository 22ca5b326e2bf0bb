import { t } from '@/foundation'
import { Util, isAddress } from '@/foundation/util'
import type {
  ContactRow,
  LinkedMail,
  MailAddress,
  MailDetail,
  NamedAddress,
  OpenedMail,
  SupplierContactRow,
} from './mail.types'

/** The organisation's known addresses, in small letters. */
export interface KnownContacts {
  customers: Map<string, ContactRow[]>
  suppliers: Map<string, SupplierContactRow[]>
}

const byAddress = <Row extends { email: string }>(rows: Row[] = []) =>
  new Map(Object.entries(Util.Array.groupby(rows, 'email', true)))

export const knownContacts = (customers?: ContactRow[], suppliers?: SupplierContactRow[]): KnownContacts => ({
  customers: byAddress(customers),
  suppliers: byAddress(suppliers),
})

/** A name with its address in angle brackets; a name with separators in it stands in quotes. */
export function bracketed(name: string | undefined, email: string) {
  if (!name) return email
  return `${/[,;，；<>]/.test(name) ? `"${name.replaceAll('"', '')}"` : name}<${email}>`
}

/** Cuts a text of several addresses; a comma within quotes or brackets belongs to a name. */
export const splitAddresses = (text: string): string[] =>
  (text.match(/("[^"]*"|<[^>]*>|[^,;，；])+/g) ?? []).map((piece) => piece.trim()).filter(Boolean)

function parsed(text: string): Pick<MailAddress, 'label' | 'email' | 'name' | 'isValid'> {
  // Addresses copied from web pages may contain invisible signs.
  const address = (end: string) => end.replace(/[\u200b-\u200d\u2060\ufeff]/g, '')
  const label = text.replace(/[^<]*$/, address).replace(/^[\s,;，；]+|[\s,;，；]+$/g, '')
  // Only the last brackets hold the address: a sender may write another one into his name.
  const [end, email] = /<([^\s<>]+)>$/.exec(label) ?? ['', label]
  const name = end && label.slice(0, -end.length).trim()
  return { label, email, name: name.replace(/^"(.*)"$/, '$1'), isValid: isAddress(email) }
}

/** Reads a link, without its `mailto:`. A plus stands for itself there. */
export function linkedMail(link: string): LinkedMail {
  const fields = new URLSearchParams('to=' + link.replaceAll('+', '%2B').replace('?', '&'))
  const field = (name: string) => [...fields].find(([key]) => key.toLowerCase() === name)?.[1] ?? ''
  return { to: field('to'), subject: field('subject'), text: field('body') }
}

const given = ({ name = '', email }: NamedAddress) => ({ label: bracketed(name, email), email, name, isValid: true })

/** Reads an address and looks up the contact who has it. */
export function mailAddress(source: string | NamedAddress = '', contacts?: KnownContacts): MailAddress {
  const address: MailAddress = {
    ...(typeof source === 'string' ? parsed(source) : given(source)),
    isContact: 0,
    company_id: 0,
    contactid: 0,
    contactName: '',
    is_open: 0,
    userName: '',
  }
  const key = address.email.toLowerCase()
  const contact = contacts?.customers.get(key)?.[0]
  const supplier = contacts?.suppliers.get(key)?.[0]
  const found = contact ?? supplier
  if (!found) return address
  const { id: contactid, name: contactName, companyName } = found
  Object.assign(address, { contactid, contactName, companyName, label: bracketed(contactName, address.email) })
  if (!contact) return Object.assign(address, { isContact: 2, company_id: supplier!.supplierCompanyid })
  const pooled = contact.is_open === 1
  return Object.assign(address, {
    isContact: 1,
    company_id: contact.company_id,
    is_open: pooled ? 1 : 0,
    userName: pooled ? t('公海') : contact.userName,
  })
}

export const sameAddress = (one = '', other = '') => one.trim().toLowerCase() === other.trim().toLowerCase()

/** Whether all addresses in a reply-to text are valid. */
export const canAnswerTo = (text: string) => splitAddresses(text).every((address) => mailAddress(address).isValid)

/** The addresses that an answer goes to. They count as valid even if they look odd, as mail has come from them. */
function answerlist({ replyto, from }: MailDetail, contacts?: KnownContacts) {
  const read = (text: string) => {
    const address = mailAddress(text, contacts)
    return { ...address, isValid: /^[^\s@<>]+@[^\s@<>]+$/.test(address.email) }
  }
  const several = splitAddresses(replyto ?? '').map(read)
  // A comma may also stand in a name without quotes: then it is one address.
  return several.length && several.every(({ isValid }) => isValid) ? several : [read(replyto || from)]
}

/** The people in a mail; an answer goes to its reply-to address where it has one. */
export function openedMail(detail: MailDetail, contacts?: KnownContacts): OpenedMail {
  const people = (list: MailDetail['tolist'] | null) => (list ?? []).map((person) => mailAddress(person, contacts))
  return {
    detail,
    answerlist: answerlist(detail, contacts),
    tolist: people(detail.tolist),
    cclist: people(detail.cclist),
  }
}
