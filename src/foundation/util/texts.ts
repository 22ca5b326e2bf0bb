import type { Numeric } from './decimals'
import { numDiv } from './decimals'

const email = /^\w+([-.]\w+)*@[A-Za-z\d]+([.-][A-Za-z\d]+)*\.[A-Za-z\d]+$/
const phonenumber = /^1\d{10}$/

export const PatternRule = {
  email,
  phonenumber,
  is_email: (value: string) => email.test(value),
  is_phonenumber: (value: string | number) => phonenumber.test(String(value)),
}

export const isEmail = (text: string) => /^[\w.%+-]+@[A-Za-z\d.-]+\.[A-Za-z]{2,}$/.test(text)

/** Takes addresses that match one of the two patterns: each refuses some that exist. Both refuse "o'brien@…" and "r&d@…". */
export function isAddress(text: string) {
  const plain = text.replace(/['&](?=[^@]*@)/g, '_')
  return PatternRule.is_email(plain) || isEmail(plain)
}

/** "Ann Oak <ann@oak.example>" → "ann@oak.example". A text with several addresses stays whole, and is no valid address. */
export const bareAddress = (text: string) =>
  (/^(?!.*@[^<>]*[,;，；/\n])[^<>]*<([^<>\s]+)>[\s,;，；]*$/s.exec(text)?.[1] ?? text).trim()

export const isWebsite = (text: string) => /^(https?:\/\/)?[a-z\d.-]+\.[a-z.]{2,6}[/\w .-]*$/.test(text)

export const isUndefinedOrNull = (value: unknown) => value === undefined || value === null

export const isInputEmpty = (value: unknown) => isUndefinedOrNull(value) || (typeof value === 'string' && !value.trim())

export const isValidNumber = (value: unknown) => !isInputEmpty(value) && !isNaN(Number(value))

export const isPositiveNumber = (value: unknown) => Number(value) > 0

export const stringCompare = (a: unknown, b: unknown) =>
  Boolean(a && b) && (a as object).toLocaleString() === (b as object).toLocaleString()

/** For texts that are put together: a missing part isn't written as "null". */
export function null2str<T>(value: T | null | undefined): T | '' {
  return value ?? ''
}

/** In small letters. Turkish and German capitals make no difference: "MİLANO" is "Milano", and "GROSS" is "Groß". */
export const lowered = (text: string) =>
  text
    .toLowerCase()
    .replace(/i\u0307|ı/g, 'i')
    .replace(/ß/g, 'ss')

/** Letters that Unicode doesn't split into a plain letter and an accent, with the letter that people type instead. */
const letters: Record<string, string> = { ø: 'o', ł: 'l', đ: 'd', æ: 'ae', œ: 'oe' }
/**
 * Removes the accents of a text in small letters. The marks of Japanese, Thai and Indian scripts stay, as they make another
 * letter: ハ isn't パ.
 */
export const withoutAccents = (text: string) =>
  text
    .normalize('NFKD')
    .replace(/(?![\u3099\u309a])\p{Script=Inherited}/gu, '')
    .replace(/[øłđæœ]/g, (letter) => letters[letter])

/** A text in small letters as searches compare it: "M8×40" is found by "m8x40" and "m8*40", as no keyboard has "×". */
export const searchable = (text: string) => withoutAccents(text).replace(/[×*]/g, 'x')

/** Whether a text contains what was typed. People who can't type an accent leave it out: "nunez" finds "Núñez". */
export function stringIncludes(text: string | null | undefined, part: string): boolean {
  const plain = (written: string) => searchable(lowered(written))
  return Boolean(text) && plain(text!).includes(plain(part))
}

/** The entries of a typed list. Labels are separated by ",，", web addresses by ";；". */
export const listOf = (text: string | null | undefined, separators: ',，' | ';；') =>
  (text ?? '').split(new RegExp(`[${separators}]`)).map((entry) => entry.trim()).filter(Boolean) // prettier-ignore

/** `crypto.randomUUID` is missing on pages without HTTPS. */
export function guid(): string {
  return Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('')
}

/** A random integer from `min` to `max`, both included, if they are integers. */
export function getRandom(min: number, max: number): number {
  return min + Math.round((max - min) * Math.random())
}

export function Byte2Size(bytes: Numeric): string {
  if (!bytes) return ''
  let [size, unit] = [Number(bytes), 0]
  for (; size >= 1024 && unit < 4; unit++) size = numDiv(size, 1024, 2)
  return `${size} ${['B', 'KB', 'MB', 'GB', 'TB'][unit]}`
}

/** Gigabytes have two decimals, smaller units none. */
export function formatFileSize(bytes: number | string): string {
  let [size, unit] = [Number(bytes), 0]
  if (!(size >= 0)) return '0 B'
  for (; size >= 1024 && unit < 3; unit++) size /= 1024
  return `${unit === 3 ? size.toFixed(2) : Math.round(size)} ${['B', 'KB', 'MB', 'GB'][unit]}`
}
