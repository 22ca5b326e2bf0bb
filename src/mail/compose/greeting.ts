import { tokenOf } from '@/devletters'
import { escaped } from '../blocks'
import type { MailAddress } from '../mail.types'

/** What may stand between two words of a line. */
const gap = '(?:\\s|&nbsp;|</?(?:a|b|em|font|i|span|strong|u)\\b[^>]*>)'
/** The beginning of a greeting, up to the name: "Hello, ", "Dear Mr. ". Untranslated. */
const greeting =
  '(?<!\\w)(?:[Dd]ear|[Hh]i|[Hh]ello|Good (?:morning|afternoon|evening|day)|Sehr geehrte[rs]?|Lieber?|Hallo|Guten \\w+|' +
  'Say[ıi]n|Merhaba|Sevgili|Bonjour|Ch[eè]re?|Hola|Estimad[oa]|Buongiorno|Gentile|Olá|Prezad[oa]|Уважаем\\p{L}+|' +
  `尊敬的|亲爱的|您好|你好)(?:[,，]?${gap}*|(?:${gap}+[\\p{L}.]+){1,2}${gap}+)`

function withVariable(text: string, name: string) {
  const written = escaped(name).replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
  // Not if a word follows, except "team": "Hello, Can you …" doesn't greet Can.
  const end = '(?!(?:\\s|&nbsp;)*(?:&amp;|(?!team\\b)[\\p{Script=Latin}\\d]))'
  // Where a letter greets. Untranslated.
  const places = [
    `(${greeting})${written}${end}`,
    `${written}(?=(?:先生|女士)?[,，]?您好)`,
    // Subjects of mass letters: "Emma Oak, our new prices".
    `^${written}(?=[,，])`,
  ]
  // Quoted mails stay as they are.
  const [own] = text.split(/<blockquote/i, 1)
  return own.replace(new RegExp(places.join('|'), 'gu'), '$1' + tokenOf('客户名')) + text.slice(own.length)
}

/**
 * A letter to one person that is written again may go to others: the variable takes the place of the name in its greeting. The
 * same person is greeted by this name again.
 */
export function withNameVariable(letter: { texts: string[]; people: MailAddress[] }) {
  const { texts, people } = letter
  const [person, ...others] = people
  const names = person && !others.length ? [person.contactName, person.name, person.companyName] : []
  for (const contactName of names) {
    if (!contactName || contactName.includes('@')) continue
    const changed = texts.map((text) => withVariable(text, contactName))
    if (changed.join() !== texts.join()) return { texts: changed, people: [{ ...person, contactName }] }
  }
  return letter
}
