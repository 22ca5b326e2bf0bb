import { loadTexts, t, translate } from '@/foundation'
import { customerVariables, isMark } from './variables'

/** The customer's variables are named in the user's language, his own ones as he has typed them. */
export const shownName = (name: string) => (customerVariables.some((one) => one === name) ? t(name) : name)
/** What stands for a variable in a text. */
export const tokenOf = (name: string) => `{${shownName(name)}}`

/** A name that is bold in part would be no variable any more: such marks go around the braces. */
export const wholeTokens = (markup: string) =>
  markup.replace(/\{([^{}<]*<[^{}]*)\}/g, (token, name: string) => {
    const marks = name.match(/<[^>]*>/g) ?? []
    if (!marks.every(isMark)) return token
    const [closing, opening] = [true, false].map((ends) =>
      marks.filter((mark) => mark.startsWith('</') === ends).join(''),
    )
    return `${opening}{${name.replace(/<[^>]*>/g, '')}}${closing}`
  })

/** What is known of a recipient, by the customer's variables. */
export type Known = Partial<Record<(typeof customerVariables)[number], string>>

/** A text for a recipient, and the tokens in it that he would read in braces. */
export async function fillFor(recipient: Known, text: string): Promise<{ text: string; open: string[] }> {
  const open = new Set<string>()
  if (!text.includes('{')) return { text, open: [] }
  // Whoever wrote it may have put them in in the other language.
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
