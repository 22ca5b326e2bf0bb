import { t } from '@/foundation'
import { Util, isAddress } from '@/foundation/util'
import { bracketed, mailAddress, sameAddress, splitAddresses } from '../address'
import type { AddressBookEntry, ComposeLists, MailAddress } from '../mail.types'

/** An address field: the people in it, and what is still being typed. */
export interface Recipients {
  chips: MailAddress[]
  text: string
}

export const recipients = (people: MailAddress[] = []): Recipients => {
  const field = { chips: [], text: '' }
  people.forEach((person) => addChip(field, person))
  return field
}

/** The newest chip for an address replaces the one before. */
export function addChip(field: Recipients, address: MailAddress) {
  field.chips = [...field.chips.filter(({ email }) => !sameAddress(email, address.email)), address]
}

/** The marks of suggestions, which come along when one is copied. */
const marks = ['我的客户', '公海客户', '同事客户', '供应商', '同事']

/** Turns the typed addresses into chips. */
export function takeText(field: Recipients) {
  const pieces = splitAddresses(field.text)
  field.text = ''
  for (const piece of pieces) {
    const label = marks.reduce((text, mark) => text.replace(`（${mark}）`, ''), piece).trim()
    if (label && !field.chips.some((chip) => chip.label === label)) addChip(field, mailAddress(label))
  }
}

/** The name in a cell: the text without the address and the signs around it, or '' if that can't be a name. */
function nameIn(cell: string, email: string) {
  const rest = cell.replace(email, '').replace(/^[\s,，<>"]+|[\s,，<>"]+$/g, '')
  return /\p{L}/u.test(rest) && !/[:：]$|^www\.|:\/\//i.test(rest) ? rest.replaceAll('"', '') : ''
}

/** The people in a pasted line. If it has a single address, the name stands in the nearest column. */
function peopleIn(line: string, [list, ...finer]: RegExp[]): string[] {
  const [email, another] = line.match(/[^\s<>,;，；"]+@[^\s<>,;，；"]+/g) ?? []
  if (another) return list ? line.split(list).flatMap((part) => peopleIn(part, finer)) : splitAddresses(line)
  if (!email) return [line.replace(/[\t"]/g, ' ')]
  const cells = line.split(/[\t;；]/)
  const at = cells.findIndex((cell) => cell.includes(email))
  const nearest = [cells[at], ...cells.slice(0, at).reverse(), ...cells.slice(at + 1)]
  return [bracketed(nearest.map((cell) => nameIn(cell, email)).find(Boolean), email)]
}

/** A pasted list, as if it had been typed. */
export const typedList = (text: string) =>
  text
    .split(/[\r\n]+/)
    .flatMap((line) => peopleIn(line, [/\t/, /[;；]/, /(?<=>)\s*[,，]/]))
    .join(';') + ';'

/** Whether the text ends with a separator; within quotes it would belong to a name. */
export const isEnded = (text: string) => /[,;，；]$/.test(text) && text.split('"').length % 2 === 1

export const isWholeAddress = (text: string) => isAddress(mailAddress(text).email)

export interface Suggestion extends AddressBookEntry {
  type: '联系客户' | '供应商' | '同事'
  /** The kind of contact as shown text, such as "我的客户". */
  tag: string
}

/** Everybody whom the user may want to write to. */
export function addressBook({ item1, item2, item3 }: ComposeLists, userId?: number): Suggestion[] {
  const owner = ({ is_open, user_id }: AddressBookEntry) =>
    is_open === 1 ? t('公海客户') : user_id === userId ? t('我的客户') : t('同事客户')
  return [
    ...item1.map((entry) => ({ ...entry, type: '联系客户' as const, tag: owner(entry) })),
    ...item3.map((entry) => ({ ...entry, type: '同事' as const, tag: t('同事') })),
    ...item2.map((entry) => ({ ...entry, type: '供应商' as const, tag: t('供应商') })),
  ]
}

/** Suggestions of each kind; typing on leaves fewer. */
const most = 20

export function suggestions(book: Suggestion[], text: string): Suggestion[] {
  const part = text.trim()
  if (!part) return []
  const left = { 联系客户: most, 同事: most, 供应商: most }
  return book.filter(
    ({ type, name, email }) =>
      left[type] > 0 && (Util.stringIncludes(email, part) || Util.stringIncludes(name, part)) && left[type]--,
  )
}

export function chipOf({ type, id, name, email, companyName, company_id, is_open, userName }: Suggestion): MailAddress {
  const chip = { ...mailAddress({ name, email }), label: name ? `${name} <${email}>` : email }
  if (type !== '联系客户') return chip
  return Object.assign(chip, {
    isContact: 1,
    companyName,
    company_id,
    contactid: id,
    contactName: name,
    is_open: is_open ?? 0,
    userName,
  })
}
