export type Language = 'zh' | 'en'

const storageKey = 'language'
const tables: Partial<Record<Language, Record<string, string>>> = {}

/**
 * The language in the page's address ("/en/" or "/zh/" before the query), which is remembered; else the last choice.
 */
function chosenLanguage(): Language {
  if (typeof document === 'undefined') return 'zh'
  const address = location.pathname + location.hash.split('?')[0]
  const inAddress = /\/(en|zh)\//.exec(address)?.[1]
  if (inAddress) localStorage.setItem(storageKey, inAddress)
  return (inAddress ?? localStorage.getItem(storageKey)) === 'en' ? 'en' : 'zh'
}

/** Never changes while the page is open, as a change of language reloads it. */
export const language: Language = chosenLanguage()
export const isZh = language === 'zh'

export async function loadTexts(wanted: Language = language) {
  if (wanted === 'en') tables.en ??= Object.assign(Object.create(null), (await import('virtual:english')).default)
}

export function changeLanguage(wanted: Language) {
  if (wanted === language) return
  localStorage.setItem(storageKey, wanted)
  location.reload()
}

const note = /##[a-z]+$/

/**
 * Translates a Chinese text and puts the values into its "{}", in their order. If a Chinese word has several English
 * ones, a note at its end chooses between them: "订单##plural", "数量##count" (how many there are), "全部##state" (of a
 * record), "天##doc" (on a printed document), "付款方式##method" (not the terms), "长##size", "收款##one" (a single record).
 * Without a translation for the note, the word's usual one is shown, and never the note itself.
 */
export function t(text = '', ...values: unknown[]): string {
  return translate(text, language, ...values)
}

/** Like `t`, in a given language, for printed documents. Call `loadTexts` first. */
export function translate(text: string, wanted: Language, ...values: unknown[]): string {
  const plain = typeof text === 'string' ? text.replace(note, '') : text
  const message = tables[wanted]?.[text] ?? tables[wanted]?.[plain] ?? plain
  if (!values.length || typeof message !== 'string') return message
  let next = 0
  return message.replace(/\{\}/g, (hole) => (next < values.length ? String(values[next++] ?? '') : hole))
}
