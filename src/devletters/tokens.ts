import { loadTexts, t, translate } from '@/foundation'
import { customerVariables, isMark } from './variables'

/** A variable's name as the user sees it: the customer's variables are translated, the user's own aren't. */
export const shownName = (name: string) => (customerVariables.some((variable) => variable === name) ? t(name) : name)
/** How a variable stands in a text: `{客户名}`. */
export const tokenOf = (name: string) => `{${shownName(name)}}`

/** Moves formatting from within a variable's braces around them, as a name that is bold in part isn't found. */
export const wholeTokens = (markup: string) =>
  markup.replace(/\{([^{}<]*<[^{}]*)\}/g, (token, name: string) => {
    const marks = name.match(/<[^>]*>/g) ?? []
    if (!marks.every(isMark)) return token
    const [closing, opening] = [true, false].map((ends) =>
      marks.filter((mark) => mark.startsWith('</') === ends).join(''),
    )
    return `${opening}{${name.replace(/<[^>]*>/g, '')}}${closing}`
  })

/** The customer's variables, as far as their values are known for a recipient. */
export type Known = Partial<Record<(typeof customerVariables)[number], string>>

/** Fills in the customer's variables; `open` has those that the recipient would read in braces. */
export async function fillFor(recipient: Known, text: string): Promise<{ text: string; open: string[] }> {
  const open = new Set<string>()
  if (!text.includes('{')) return { text, open: [] }
  // The text may have variables in the other language.
  await loadTexts('en').catch(() => undefined)
  const names = new Map(
    customerVariables.flatMap((name) => [name, translate(name, 'en')].map((token) => [token, name])),
  )
  const filled = text.replace(/\{([^{}]+)\}/g, (token, written: string) => {
    const name = names.get(written)
    if (name && recipient[name] === undefined) open.add(token)
    return (name && recipient[name]) ?? token
  })
  return { text: filled, open: [...open] }
}
