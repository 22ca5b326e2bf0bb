export type Language = 'zh' | 'en'

const storageKey = 'language'
const tables: Partial<Record<Language, Record<string, string>>> = {}

/** An address with "/en/" or "/zh/" before its query decides and is remembered; otherwise the last choice counts. */
function chosenLanguage(): Language {
  if (typeof localStorage === 'undefined') return 'zh'
  const address = location.pathname + location.hash.split('?')[0]
  const named = /\/(en|zh)\//.exec(address)?.[1]
  if (named) localStorage.setItem(storageKey, named)
  return (named ?? localStorage.getItem(storageKey)) === 'en' ? 'en' : 'zh'
}

/** Fixed for the life of a page: a change of language loads the page anew. */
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
 * The display text of a Chinese source text; each "{}" takes the next value. Where one Chinese word has several English
 * ones, a note asks for one of them, and gets the plain one if there is none: "订单##plural", "数量##count" (how many
 * there are), "全部##state" (of a record), "天##doc" (on a printed document), "付款方式##method" (not the terms),
 * "长##size", "收款##one" (a single record). The note itself is never shown.
 */
export function t(text = '', ...values: unknown[]): string {
  return translate(text, language, ...values)
}

/** As `t`, in a language of the caller's choice (printed documents); `loadTexts` first. */
export function translate(text: string, wanted: Language, ...values: unknown[]): string {
  const plain = typeof text === 'string' ? text.replace(note, '') : text
  const message = tables[wanted]?.[text] ?? tables[wanted]?.[plain] ?? plain
  if (!values.length || typeof message !== 'string') return message
  let next = 0
  return message.replace(/\{\}/g, (hole) => (next < values.length ? String(values[next++] ?? '') : hole))
}
