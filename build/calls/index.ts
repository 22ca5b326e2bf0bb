import type { CallsText } from '../../demo-backend/callsText'
import { findCalls } from './calls'
import { callBlocks, codeBlocks } from './text'

const head = `# What the client asks of a service, and what it reads in the answers. "service.md" beside this file tells how to begin.
#
# After this head stand the calls before the login, the numbers that have meanings (offerStates …), the menu's entries, all
# calls by name, and the records that they have in common, by name: search for "CompanyRow  " to find it. The signs:
#
#   POST company/getCompanyList          /api/company/getCompanyList, below the service's origin.
#     sends  CompanyQuery                A POST has this in its body, as JSON, all others in their address.
#     answers  {list:CompanyRow[] …}     The "Data" of {"state_code": 1, "Data": …}. Where this line is missing, the client
#                                        reads nothing, and {"state_code": 2}, "done", is enough.
#     - size: Of all pages.              What a field means, if its name doesn't tell. "Both …": so does the next one.
#
#   {id:number name label?}              A record. A field is a text if nothing else is said; "?": it may be missing, or null.
#   CompanyRow[]                         A list of these records, which may be null if it is empty.
#   "asc"|"desc"                         One of these.
#   {...Company email}                   All fields of Company, and this one.
#   Company{id name}, Company{-label}    Only these fields of Company; all but this one.
#   without  label                       Records have this field when the client sends them; answers needn't.
#
# "state_code" 0 refuses and 3 warns: the user reads "state_text". Every call brings the headers "token" (of the login) and
# "accept-language". HTTP status 401 ends the login.
#
# A name without a slash (get_eml) is one of the mail service's calls: /email/get_eml, with a form as its body. It answers
# {"status": 1, "data": …}, or 2 for "done"; 0 refuses, and the user reads "errmsg".`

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
