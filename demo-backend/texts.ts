import { fileURLToPath } from 'node:url'
import { englishTable } from '../build/texts'

/** A typed text without the spaces around it. */
export const trimmed = (value: unknown) => String(value ?? '').trim()

const folders = ['../src', '.'].map((folder) => fileURLToPath(new URL(folder, import.meta.url)))

let english: Record<string, string> | undefined

/** The text in the language of a request, without its note; each "{}" takes the next value. */
export function textIn(language: 'zh' | 'en', text: string, ...values: unknown[]): string {
  if (language === 'en') english ??= Object.assign(Object.create(null), ...folders.map(englishTable))
  const message = (language === 'en' && english?.[text]) || text.replace(/##[a-z]+$/, '')
  let next = 0
  return message.replace(/\{\}/g, (hole: string) => (next < values.length ? String(values[next++]) : hole))
}
