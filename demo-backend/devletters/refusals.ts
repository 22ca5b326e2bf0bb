import { contacts, leads, type Lead, type StoredContact } from '../customers/records'
import { collection, type Row } from '../records'

/**
 * Addresses that have unsubscribed. Kept apart from contacts and leads, which may be deleted, typed anew or handed
 * over.
 */
const refusals = collection<Row & { address: string }>('letterRefusals')

const plain = (address: string) => address.trim().toLowerCase()

const withAddress = <T extends { email?: string }>(rows: T[], address: string) =>
  rows.filter(({ email }) => email && plain(email) === plain(address))

type Marks = Pick<StoredContact & Lead, 'unsubscribe' | 'last_sendmail'>

/** Marks all contacts and leads with an address. */
function mark(address: string, fields: Marks) {
  for (const { id } of withAddress(contacts.rows, address)) contacts.save({ id, ...fields })
  for (const { id } of withAddress(leads.rows, address)) leads.save({ id, ...fields })
}

/**
 * Notes a mail to an address, or from it (`came`). 回复 is 否 from the first mail to a contact on, until one comes from
 * any address under that name.
 */
export function markMail(address: string, came: boolean, time: string) {
  const matches = withAddress(contacts.rows, address)
  if (!came && time > (matches[0]?.last_sendmail ?? '')) mark(address, { last_sendmail: time })
  for (const { id: written, company_id, name, reply } of matches) {
    const samePerson = contacts
      .by('company_id', company_id)
      .filter((contact) => contact.id === written || (name && contact.name === name))
    for (const { id } of samePerson) contacts.save({ id, reply: came ? '是' : reply || '否' })
  }
}

export function markBounced(address: string) {
  for (const { id } of withAddress(contacts.rows, address)) contacts.save({ id, bounce: '是' })
  for (const { id } of withAddress(leads.rows, address)) leads.save({ id, back_email: '是' })
}

/**
 * Whether 退订 or 退信 meets a filter. An empty field meets 未知 and also 否: a search without the unsubscribed shall find
 * everybody else.
 */
export const marksMatch = (mark: string | undefined, wanted?: string) =>
  !wanted || mark === wanted || (!mark && wanted !== '是')

const refusalsOf = (address: string) => refusals.by('address', plain(address))
export const hasUnsubscribed = (address: string) => refusalsOf(address).length > 0

export function unsubscribe(address: string) {
  if (!hasUnsubscribed(address)) refusals.add({ address: plain(address) })
  mark(address, { unsubscribe: '是' })
}

interface Marked {
  email?: string
  unsubscribe?: string
  bounce?: string
  back_email?: string
  effect?: string
}

/** Drops what was known of the previous address: that letters bounced, and whether it is valid. */
function withoutBounce<T extends Marked>(record: T, previous?: T): T {
  if (!previous?.email || plain(previous.email) === plain(record.email ?? '')) return record
  const old = (['bounce', 'back_email'] as const).filter((key) => previous[key] === '是' && record[key] === '是')
  const effect = previous.effect === record.effect && record.effect ? { effect: '' } : {}
  return { ...record, ...effect, ...Object.fromEntries(old.map((key) => [key, '否'])) }
}

/**
 * A contact or lead as it is stored: 退订 is 是 if its address has unsubscribed. Only changing 是 to 否 subscribes the
 * address again.
 */
export function heedRefusal<T extends Marked>(given: T, previous?: T): T {
  const record = withoutBounce(given, previous)
  const { email, unsubscribe: said } = record
  if (!email) return record
  if (said === '否' && previous?.unsubscribe === '是' && plain(previous.email ?? '') === plain(email)) {
    refusals.remove(refusalsOf(email).map(({ id }) => id))
    mark(email, { unsubscribe: '否' })
  } else if (said === '是') unsubscribe(email)
  return hasUnsubscribed(email) ? { ...record, unsubscribe: '是' } : record
}
