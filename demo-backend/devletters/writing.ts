import type { EmailTemplate, VariateValue, WrittenLetter } from '../../src/devletters/devletters.types'
import { customerVariables, inSentence, isHtmlValue } from '../../src/devletters/variables'
import { refuse } from '../actions'
import { mailText } from '../mail/records'
import { randomItem } from '../random'
import { idList } from '../records'
import { textIn } from '../texts'
import { namesOf } from '../wording'
import { subjects, variables, variablesOf } from './records'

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

/** Markup by the names of variables. */
type Fillings = Map<string, string>
const under = (names: string[], markup: string): [string, string][] => names.map((name) => [marked(name), markup])

/** A letter takes one value for each variable, wherever that stands. One without values says so by its token. */
const wordings = (userId: number, taken = (values: VariateValue[]) => [randomItem(values)]): Fillings =>
  new Map(
    variablesOf(userId).flatMap(({ id, name, child }) => {
      if (!child?.length || customerVariables.includes(name as keyof Recipient)) return []
      const markup = taken(child).map(({ value }) => (isHtmlValue(value) ? inSentence(value) : escaped(value)))
      return under(namesOf(variables.get(id)!), markup.join(' '))
    }),
  )

const tokens = /\{([^{}]+)\}/g
const fill = (markup: string, fillings: Fillings) =>
  markup.replace(tokens, (token, name) => fillings.get(name) ?? token)

export const fillSubject = (subject: string, recipient: Partial<Recipient>) =>
  subject.includes('{') ? plain(fillGiven(marked(subject), recipient)) : subject

/** A text in which variables have other names: pairs of the former and the present one. */
export function renameTokens(text: string, names: [former: string, now: string][], kind: 'html' | 'text' = 'text') {
  const written = kind === 'html' ? marked : String
  return fill(text, new Map(names.map(([former, now]) => [written(former), `{${written(now)}}`])))
}

/** The variables of one user in a text, as its preview shows them; what a customer gives stays. */
export const fillOwn = (content: string, userId: number) => fill(content, wordings(userId))

/** The client names the customer's variables in the language of whoever puts them in. */
const given = (recipient: Partial<Recipient> = {}): Fillings =>
  new Map(Object.entries(recipient).flatMap(([name, text]) => under([name, textIn('en', name)], escaped(text))))

/** What a recipient gives, in a mail to him alone. */
export const fillGiven = (content: string, recipient: Partial<Recipient>) => fill(content, given(recipient))

/** The template's name stands in where it has no subject. */
function subjectsOf({ name, subjectids }: EmailTemplate) {
  const lines = idList(subjectids).flatMap((id) => subjects.get(id)?.subject ?? [])
  return (lines.length ? lines : [name]).map(marked)
}

const nobody = Object.fromEntries(customerVariables.map((name) => [name, ''])) as Recipient

/** Variables that recipients would read in braces: they were renamed or deleted, or have no wording yet. */
function openTokens(template: EmailTemplate): string[] {
  const every = wordings(template.user_id, (values) => values)
  const said = fill(fill([...subjectsOf(template), template.content].join(' '), every), given(nobody))
  return [...said.replace(/<style[\s\S]*?<\/style>/gi, '').matchAll(tokens)].map(([, name]) => plain(name))
}

/** Refuses to write to anybody with a template that isn't ready. */
export function needWordings(template: EmailTemplate) {
  const [open] = openTokens(template)
  if (open) refuse('模板“{}”中的变量“{}”没有内容，请先补充或将其移除', template.name, open)
}

/** Every letter and every preview: without a recipient the tokens for what he gives stay. */
export function writeLetter(template: EmailTemplate, recipient?: Recipient): WrittenLetter {
  const own = wordings(template.user_id)
  const his = given(recipient)
  // Values may hold the customer's tokens too.
  const write = (markup: string) => fill(fill(markup, own), his)
  return {
    subject: plain(write(randomItem(subjectsOf(template)))),
    content: write(template.content),
  }
}
