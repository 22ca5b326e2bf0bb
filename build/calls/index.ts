import type { CallsText } from '../../demo-backend/callsText'
import { findCalls } from './calls'
import { callBlocks, codeBlocks } from './text'

const head = `# All calls of the client: what each one sends, and what the client reads in the answer. "service.md" beside this file tells
# how to begin, and how requests and answers look. Here stand, one after the other: the calls before the login, numbers
# with a meaning (offerStates), the menu, all calls by name, and the records that they have in common, by name.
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

/** An entry of the menu, as `setting/getMenu` answers it. */
interface MenuEntry {
  name: string
  route: string
  query: string
}

/** The text for those who write a service of their own: `docs/service-calls.txt`. */
export function describeCalls(
  isAction: (path: string) => boolean,
  isOpen: (path: string) => boolean,
  menu: MenuEntry[],
  kept: CallsText,
) {
  const { calls, records, codes } = findCalls(isAction)
  const open = calls.map(({ name }) => name).filter((name) => isOpen(name.replace(/^\w+ /, '')))
  const beforeLogin = [
    'beforeLogin  These calls may come without a token.',
    ...open.sort().map((name) => '  ' + name),
  ].join('\n')
  const routes = [
    'menu  The routes of all screens for "setting/getMenu", with their "query": an unknown one opens an empty tab.',
    ...menu.map(({ route, query, name }) => `  ${route} ${query && query + ' '}${name}`),
  ].join('\n')
  return [head, beforeLogin, ...codeBlocks(codes), routes, ...callBlocks(calls, records, kept)].join('\n\n') + '\n'
}
