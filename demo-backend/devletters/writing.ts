import type { EmailTemplate, VariateValue, WrittenLetter } from '../../src/devletters/devletters.types'
import { customerVariables, inSentence, isHtmlValue } from '../../src/devletters/variables'
import { refuse } from '../actions'
import { mailText, type WrittenTexts } from '../mail/records'
import { randomItem } from '../random'
import { idList } from '../records'
import { textIn } from '../texts'
import { subjects, tokensOf, variablesOf } from './records'

/** The values of the customer's variables for one recipient. */
export type Recipient = Record<(typeof customerVariables)[number], string>

const signs = { '&': '&amp;', '<': '&lt;', '>': '&gt;' }
const marked = (text: string) => text.replace(/[&<>]/g, (sign) => signs[sign as keyof typeof signs])
/** A text as markup, also safe within an attribute. */
export const escaped = (text: string) => marked(text).replace(/"/g, '&quot;').replace(/\r?\n/g, '<br>')
const plain = (markup: string) =>
  Object.entries({ ...signs, '"': '&quot;', ' ': '&nbsp;' }).reduceRight(
    (text, [sign, written]) => text.replaceAll(written, sign),
    mailText(markup),
  )

/** Name of a variable → the markup that replaces it. */
type Fillings = Map<string, string>
const under = (names: string[], markup: string): [string, string][] => names.map((name) => [marked(name), markup])

/**
 * Chooses a wording for each of the user's variables, which a letter then has everywhere. Variables without wordings
 * stay in braces.
 */
const wordings = (userId: number, taken = (values: VariateValue[]) => [randomItem(values)]): Fillings =>
  new Map(
    variablesOf(userId).flatMap(({ id, name, child }) => {
      if (!child?.length || customerVariables.includes(name as keyof Recipient)) return []
      const markup = taken(child).map(({ value }) => (isHtmlValue(value) ? inSentence(value) : escaped(value)))
      return under(tokensOf(id), markup.join(' '))
    }),
  )

const tokens = /\{([^{}]+)\}/g
const fill = (markup: string, fillings: Fillings) =>
  markup.replace(tokens, (token, name) => fillings.get(name) ?? token)

/** Renames variables in a text; `names` has pairs of the old and the new name. */
export function renameTokens(text: string, names: [former: string, now: string][], kind: 'html' | 'text' = 'text') {
  const written = kind === 'html' ? marked : String
  return fill(text, new Map(names.map(([old, now]) => [written(old), `{${written(now)}}`])))
}

/** Fills in a user's own variables, as a preview shows them; the customer's stay in braces. */
export const fillOwnVariables = (content: string, userId: number) => fill(content, wordings(userId))

/** The customer's variables under their Chinese and English names, as letters may have either. */
const given = (recipient: Partial<Recipient>): Fillings =>
  new Map(Object.entries(recipient).flatMap(([name, text]) => under([name, textIn('en', name)], escaped(text))))

/** Fills in the customer's variables. `written` has the texts with their variables, where some were filled in. */
export function fillLetter({ subject, content }: WrittenLetter, recipient: Partial<Recipient>) {
  const details = given(recipient)
  const filled = {
    subject: subject.includes('{') ? plain(fill(marked(subject), details)) : subject,
    content: fill(content, details),
  }
  const written: WrittenTexts = {
    ...(filled.subject !== subject && { written_subject: subject }),
    ...(filled.content !== content && { written_html: content }),
  }
  return { ...filled, written }
}

/** The template's subjects, or its name if it has none. */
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

/** Refuses a template with variables that have no wording. */
export function needWordings(template: EmailTemplate) {
  const [open] = openTokens(template)
  if (open) refuse('模板“{}”中的变量“{}”没有内容，请先补充或将其移除', template.name, open)
}

/** Makes a letter of a template. The customer's variables stay in braces, also those in wordings. */
export function writeLetter(template: EmailTemplate): WrittenLetter {
  const ownWordings = wordings(template.user_id)
  return {
    subject: plain(fill(randomItem(subjectsOf(template)), ownWordings)),
    content: fill(template.content, ownWordings),
  }
}
