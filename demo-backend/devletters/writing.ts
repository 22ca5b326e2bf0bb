import type { EmailTemplate, WrittenLetter } from '../../src/devletters/devletters.types'
import { customerVariables, isHtmlValue } from '../../src/devletters/variables'
import { mailText } from '../mail/records'
import { pick } from '../random'
import { idList } from '../records'
import { textIn } from '../texts'
import { subjects, variablesOf } from './records'

/** What a letter says of its recipient. */
export type Recipient = Record<(typeof customerVariables)[number], string>

const signs = { '&': '&amp;', '<': '&lt;', '>': '&gt;' }
const marked = (text: string) => text.replace(/[&<>]/g, (sign) => signs[sign as keyof typeof signs])
/** Also safe within an attribute. */
export const escaped = (text: string) => marked(text).replace(/"/g, '&quot;').replace(/\r?\n/g, '<br>')
const plain = (markup: string) =>
  Object.entries({ ...signs, '"': '&quot;', ' ': '&nbsp;' }).reduceRight(
    (text, [sign, written]) => text.replaceAll(written, sign),
    mailText(markup),
  )

/** Markup by the names of variables. Tokens are written in the language of whoever put them in. */
type Fillings = Map<string, string>
const under = (name: string, markup: string): [string, string][] =>
  [name, textIn('en', name)].map((token) => [marked(token), markup])

/** A letter takes one value for each variable, wherever that stands. One without values says so by its token. */
const wordings = (userId: number): Fillings =>
  new Map(
    variablesOf(userId).flatMap(({ name, child }) => {
      if (!child?.length || customerVariables.includes(name as keyof Recipient)) return []
      const { value } = pick(child)
      return under(name, isHtmlValue(value) ? value : escaped(value))
    }),
  )

const fill = (markup: string, fillings: Fillings) =>
  markup.replace(/\{([^{}]+)\}/g, (token, name) => fillings.get(name) ?? token)

/** The variables of one user in a text, as its preview shows them; what a customer gives stays. */
export const fillOwn = (content: string, userId: number) => fill(content, wordings(userId))

const given = (recipient: Partial<Recipient> = {}): Fillings =>
  new Map(Object.entries(recipient).flatMap(([name, text]) => under(name, escaped(text))))

/** What a recipient gives, in a mail to him alone. */
export const fillGiven = (content: string, recipient: Partial<Recipient>) => fill(content, given(recipient))

/** Every letter and every preview: without a recipient the tokens for what he gives stay. */
export function writeLetter(template: EmailTemplate, recipient?: Recipient): WrittenLetter {
  const own = wordings(template.user_id)
  const his = given(recipient)
  // Values may hold the customer's tokens too.
  const write = (markup: string) => fill(fill(markup, own), his)
  const lines = idList(template.subjectids).flatMap((id) => subjects.get(id)?.subject ?? [])
  return {
    subject: plain(write(marked(lines.length ? pick(lines) : template.name))),
    content: write(template.content),
  }
}
