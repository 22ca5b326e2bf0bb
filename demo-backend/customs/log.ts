/*
 * Logs customs requests and reports on them. loggedAnswer builds the answer, stores a search row
 * and the answer's JSON under one id, and returns the same answer to the client. The statistic,
 * the record list and searchCount read these rows later; the first two show only searches by the
 * caller's staff. Search rows stay, while the number of stored answers is limited.
 */
import type { SearchKind } from '../../src/customs/customs.types'
import { actions, data, rawBody, type Call } from '../actions'
import { within } from '../lists'
import { staffOf, userName } from '../people'
import { collection, pageOf, type Row } from '../records'
import { now } from '../time'

/** One request to the customs data. */
interface Search extends Row {
  user_id: number
  searchDate: string
  apiName: SearchKind
  /** 200: it succeeded. */
  searchResultCode: number
  /** The number of records in the answer. */
  count: number
}

/** The answer to the search with the same id, as JSON. */
interface StoredAnswer extends Row {
  searchResultContent: string
}

export const searches = collection<Search>('customsSearches')
const answers = collection<StoredAnswer>('customsAnswers')
const keptAnswers = 200

/**
 * The search must be added first, because its new id is what links the answer to it.
 */
function logSearch(search: Omit<Search, 'id'>, answer: unknown) {
  const { id } = searches.add(search)
  answers.add({ id, searchResultContent: JSON.stringify(answer) })
  // Each search adds one answer, so removing one is enough to keep the limit: the 201st pushes out
  // the first.
  if (answers.rows.length > keptAnswers) answers.remove(answers.rows[0].id)
}

/** Answers a customs search, without the usual envelope, and logs it with its answer. */
export function loggedAnswer({ user }: Call, apiName: SearchKind, content: unknown, count = 1) {
  const answer = { data: content, msg: '' }
  logSearch({ user_id: user.id, searchDate: now(), apiName, searchResultCode: 200, count }, answer)
  return rawBody(answer)
}

/** How often a user searched in a month ("yyyy-MM"). */
export const searchCount = (userId: number, month: string) =>
  searches
    .by('user_id', userId)
    .filter(({ searchDate, searchResultCode }) => searchResultCode === 200 && searchDate.startsWith(month)).length

function visibleSearches({ user, args }: Call) {
  const staff = staffOf(user)
  return searches.filter(({ user_id, searchDate }) => staff.has(user_id) && within(args.start, args.end, searchDate))
}

actions({
  'LocalCustoms/getSearchStatic'(call) {
    const visible = visibleSearches(call)
    // The users are taken from the visible searches, so someone who hasn't searched gets no line.
    return data(
      [...new Set(visible.map(({ user_id }) => user_id))].map((userid) => {
        // Has at least one row, since the user's id came from the same list; the last search date
        // below relies on that.
        const userSearches = visible.filter(({ user_id }) => user_id === userid)
        const successful = userSearches.filter(({ searchResultCode }) => searchResultCode === 200)
        // Adds up the records that were returned, whereas count is the number of successful
        // searches.
        const sum = successful.reduce((total, { count }) => total + count, 0)
        return {
          userid,
          user_name: userName(userid),
          count: successful.length,
          sum,
          searchDate: userSearches.at(-1)!.searchDate,
        }
      }),
    )
  },

  'LocalCustoms/getSearchRecord'(call) {
    const { requestUser, pageNo: index, pageSize: size } = call.args
    const userId = Number(requestUser)
    // -1 stands for all visible users. Another id only narrows the visible searches, so asking for
    // someone outside the staff finds nothing.
    const found = visibleSearches(call).filter(({ user_id }) => userId === -1 || user_id === userId)
    // Turned round before paging, so that the first page has the latest searches.
    const { list, total } = pageOf(found.reverse(), { index, size })
    const result = list.map(({ id, user_id, searchDate, searchResultCode, apiName }) => {
      // The answer of an older search may have been dropped already; its row is then listed with
      // an empty content.
      const searchResultContent = answers.get(id)?.searchResultContent ?? ''
      return { id, user_name: userName(user_id), searchDate, searchResultCode, apiName, searchResultContent }
    })
    return data({ result, total })
  },
})
