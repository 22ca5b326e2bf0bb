import { tokenOf } from '@/devletters'
import { escaped } from '../blocks'
import type { MailAddress } from '../mail.types'

/** Words with which letters begin, untranslated. */
const greeting =
  '(?<!\\w)(?:[Dd]ear|[Hh]i|[Hh]ello|Good \\w+|Sehr geehrte[rs]?|Lieber?|Hallo|Guten \\w+|Say[ıi]n|Merhaba|Sevgili|' +
  'Bonjour|Ch[eè]re?|Hola|Estimad[oa]|Buongiorno|Gentile|Olá|Prezad[oa]|Уважаем\\p{L}+|尊敬的|亲爱的|您好|你好)'
/** What may stand between two words of a line. */
const gap = '(?:\\s|&nbsp;|</?(?:a|b|em|font|i|span|strong|u)\\b[^>]*>)'
/** What stands before and behind the name: "Dear Mr. …", "Hello, …"; or "…，您好" at the beginning of a letter. Untranslated. */
const places = [
  [`${greeting}(?:[,，]?${gap}*|(?:${gap}+[\\p{L}.]+){1,3}${gap}+)`, '(?![\\p{Script=Latin}\\d])'],
  ['^(?:<[^>]*>|\\s|&nbsp;)*', `(?=${gap}*(?:[,，:：!！]|先生|女士|您好|你好))`],
]

interface Letter {
  /** The subject and the letter. */
  texts: string[]
  people: MailAddress[]
}

/**
 * Puts the variable in place of the name by which a sent letter greets its only recipient: the letter may now go to others. He
 * himself is called by this name again.
 */
export function withNameVariable(letter: Letter): Letter {
  const [person, ...others] = letter.people
  if (!person || others.length) return letter
  const names = [person.contactName, person.name, person.companyName ?? ''].filter(
    (name) => name && !name.includes('@'),
  )
  // The longest first: one name may begin with another.
  for (const contactName of names.sort((one, other) => other.length - one.length)) {
    const written = escaped(contactName).replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&')
    // The name comes first: the search is quick then, also in long letters.
    const ways = places.map(([before, behind]) => `(?<=${before}${written})${behind}`)
    const greeted = new RegExp(`${written}(?:${ways.join('|')})`, 'u')
    const texts = letter.texts.map((text) => {
      // Quoted mails stay as they are.
      const [own] = text.split(/<blockquote/i, 1)
      return own.replace(greeted, tokenOf('客户名')) + text.slice(own.length)
    })
    if (texts.join() !== letter.texts.join()) return { texts, people: [{ ...person, contactName }] }
  }
  return letter
}
