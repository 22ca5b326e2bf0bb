import dayjs from 'dayjs'
import type { PushKind } from '../../src/foundation/util/pushKinds'
import type { Call } from '../actions'
import { push } from '../push'
import { collection, type Row } from '../records'

/** Ways of searching for customers, by their names in the usage statistics. */
export type Way = 'chanpinming' | 'hangye' | 'gongsiming' | 'yuming'

/** How often a user searched in one of these ways in a month ("yyyy-MM"). */
interface Use extends Row {
  user_id: number
  month: string
  way: Way
  count: number
}

export const uses = collection<Use>('prospectingUses')

const useOf = (userId: number, month: string, way: Way) =>
  uses.by('user_id', userId).find((use) => use.month === month && use.way === way)
export const useCount = (userId: number, month: string, way: Way) => useOf(userId, month, way)?.count ?? 0

function countUse(user_id: number, way: Way) {
  const month = dayjs().format('YYYY-MM')
  const use = useOf(user_id, month, way)
  uses.save({ ...(use ?? { user_id, month, way }), count: (use?.count ?? 0) + 1 })
}

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds))

/**
 * Runs a search with the delay of a real web search, and counts it. With `kind`, the user's screens get its steps by
 * push.
 */
export async function runSearch<T>({ user }: Call, way: Way, find: () => T, kind?: PushKind): Promise<T> {
  for (const data of [1, 2, 3]) {
    if (kind) push(user.id, { kind, data })
    await pause(400)
  }
  const found = find()
  if (kind) push(user.id, { kind, data: 4 })
  countUse(user.id, way)
  return found
}
