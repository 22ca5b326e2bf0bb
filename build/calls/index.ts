import { fileURLToPath } from 'node:url'
import type { CallsText } from '../../demo-backend/callsText'
import { englishTable } from '../texts'
import { findCalls } from './calls'
import { block, callBlocks, codeBlocks } from './text'

const head = `# All calls of the client: what each one sends, and what the client reads in the answer. "service.md" beside this file tells
# how to begin, and how requests and answers look. Here stand, one after the other: the calls before the login, numbers
# with a meaning (offerStates), the menu, fixed words in Chinese, all calls by name, and the records that they have in
# common, by name.
#
#   POST company/getCompanyList
#     asks  CompanyQuery                 Sent with a question, in the body or, by GET, in the address. "sends" in place of "asks":
#                                        this call may change something.
#     answers  {list:CompanyRow[] …}     Without this line, the client reads nothing: "done" is enough.
#     - size: Of all pages.              What a field means, if its name doesn't tell. "Both …": so does the next field.
#
#   {id:number name label?}              A record. A field is a text if nothing else is said; "?": it may be missing or null.
#   CompanyRow[]                         A list of these records; an empty one may be null.
#   "asc"|"desc"                         One of these.
#   {...Company email}                   All fields of Company, and this one.
#   {*:number}                           Names that aren't known before, each with a number.
#   Company{id name}, Company{-label}    Only these fields of Company; all but this one.
#   without  label                       The client sends this field with the record, but doesn't read it in answers.`

/** A group of the menu with its entries, as `setting/getMenu` answers them. */
interface MenuGroup {
  code: number
  name: string
  entries: { item: { name: string; route: string; query: string } }[]
}

/** The text for those who write a service of their own: `docs/service-calls.txt`. */
export function describeCalls(
  isAction: (path: string) => boolean,
  isOpen: (path: string) => boolean,
  menu: MenuGroup[],
  kept: CallsText,
) {
  const { calls, records, codes } = findCalls(isAction)
  const open = calls.map(({ name }) => name).filter((name) => isOpen(name.replace(/^\w+ /, '')))
  const beforeLogin = [
    'beforeLogin  These calls may come without a token.',
    ...open.sort().map((name) => '  ' + name),
  ].join('\n')
  const english = englishTable(fileURLToPath(new URL('../../src', import.meta.url)))
  const withEnglish = (text: string) => text + (english[text] ? ` (${english[text]})` : '')
  const screens = block(
    'menu',
    'The screens for "setting/getMenu": under the `code` and name of each group the `route`, `query` and name of its ' +
      'entries. The client translates these Chinese names.',
    menu.flatMap(({ code, name, entries }) => [
      `  ${code} ${withEnglish(name)}`,
      ...entries.map(({ item }) => `   ${item.route} ${item.query && item.query + ' '}${withEnglish(item.name)}`),
    ]),
  )
  const blocks = callBlocks(calls, records, kept)
  const fixedWords = new Set(blocks.join('\n').match(/(?<=")[^"\n]*\p{Script=Han}[^"\n]*(?=")/gu))
  const words = block(
    'words',
    'Fixed words, which stand in requests and answers in Chinese, whatever the language of the user.',
    [...fixedWords]
      .filter((word) => english[word])
      .sort()
      .map((word) => '  ' + withEnglish(word)),
  )
  return [head, beforeLogin, ...codeBlocks(codes), screens, words, ...blocks].join('\n\n') + '\n'
}
