import { shallowReactive } from 'vue'
import { currentUser, logUnlessLost } from '@/foundation'
import { useTakeLatest } from '@/foundation/kit'
import { getFolderTitles, getOverviewTitles } from '../mail.api'
import type { MailBox, MailTitle } from '../mail.types'
import { hasFlag } from './flags'

/** The mails of a list: a folder, the hits of a search in it, or the unread or starred mail of all the user's mailboxes. */
export type TitleSource = { overview: 'unseen' | 'star' } | { box: MailBox; hits: number[] | null }

export interface TitleList {
  titles: MailTitle[]
  source?: TitleSource
  /** Ids; the last one added stands last. */
  selected: Set<number>
  /** Where the keyboard stands. */
  cursor: number
  busy: boolean
  failed: boolean
  /** Lists a source from its newest mail on. True: it is another folder than before. */
  open(source: TitleSource): Promise<boolean>
  /** Reads the next page. */
  more(): Promise<void>
  /** Puts mail that has come since in front, and shows what became of the rest. */
  refresh(): Promise<void>
  select(...ids: number[]): void
  /** Takes mails out; gives the one that takes the place of a selected one, or null if none is left. */
  drop(ids: number[]): MailTitle | null | undefined
}

const sameFolder = (one?: TitleSource, other?: TitleSource) =>
  one && other && 'box' in one && 'box' in other && one.box.id === other.box.id

/** Lists that share their titles, so that what happens to a mail shows in all of them. */
export function useTitleLists() {
  const titles = new Map<number, MailTitle>()
  const shared = (title: MailTitle) => {
    const existing = titles.get(title.id)
    if (existing) return Object.assign(existing, title)
    titles.set(title.id, shallowReactive(title))
    return titles.get(title.id)!
  }
  return {
    title: (id: number) => titles.get(id),
    where: (test: (title: MailTitle) => boolean) => [...titles.values()].filter(test),
    list: () => createList(shared),
  }
}

function createList(shared: (title: MailTitle) => MailTitle): TitleList {
  const takeLatest = useTakeLatest()
  /** The source of the present titles, while another one may be being read. */
  let listed: TitleSource | undefined
  let ended = true
  let reading = false

  /** Mails that have left since the last request: its answer may still have them. */
  const left = new Set<number>()

  const size = () => (list.source && 'overview' in list.source ? 20 : 50)

  async function fetch(source: TitleSource, index: number) {
    left.clear()
    if ('overview' in source)
      return (await getOverviewTitles({ type: source.overview, user_id: currentUser().id, index, size: 20 })).data
    const { box, hits } = source
    const idlist = hits && (hits.join(',') || '0')
    return (await getFolderTitles({ account_id: box.account_id, box_en: box.en, index, size: 50, idlist })).data
  }

  /** Read mails stay in sight among the unread, but the service no longer counts them to this list. */
  function isCounted(title: MailTitle) {
    if (!list.source || 'box' in list.source) return true
    return list.source.overview === 'star' ? hasFlag(title, 'star') : !hasFlag(title, 'Seen')
  }

  /** Adds mails that aren't listed yet, newer ones in front and older ones behind; true if there were any. */
  function take(found: MailTitle[]) {
    const listed = new Set(list.titles.map(({ id }) => id))
    const first = found.findIndex(({ id }) => listed.has(id))
    const fresh = (some: MailTitle[]) => some.filter(({ id }) => !listed.has(id) && !left.has(id)).map(shared)
    const [before, after] = [fresh(found.slice(0, Math.max(first, 0))), fresh(found.slice(Math.max(first, 0)))]
    if (before.length || after.length) list.titles = [...before, ...list.titles, ...after]
    return before.length + after.length > 0
  }

  const list: TitleList = shallowReactive({
    titles: [] as MailTitle[],
    source: undefined,
    selected: new Set<number>(),
    cursor: 0,
    busy: false,
    failed: false,

    async open(source: TitleSource) {
      list.source = source
      list.busy = true
      list.failed = false
      reading = false
      try {
        const found = (await takeLatest(fetch(source, 1))) ?? []
        ended = found.length < size()
        list.titles = found.filter(({ id }) => !left.has(id)).map(shared)
        const another = !sameFolder(listed, source)
        listed = source
        return another
      } catch (failure) {
        logUnlessLost(failure)
        list.failed = true
        list.titles = []
        listed = undefined
        return false
      } finally {
        list.busy = false
      }
    },

    async more() {
      const { source } = list
      if (!source || ended || reading || list.busy || list.failed) return
      reading = true
      try {
        let index = Math.floor(list.titles.filter(isCounted).length / size()) + 1
        for (let fresh = false; !fresh && !ended; index++) {
          const found = (await takeLatest(fetch(source, index))) ?? []
          ended = found.length < size()
          fresh = take(found)
        }
      } catch {
        // The next scrolling tries again.
      } finally {
        reading = false
      }
    },

    async refresh() {
      const { source } = list
      if (!source || list.busy || reading || ('box' in source && source.hits)) return
      const found = await takeLatest(fetch(source, 1)).catch(() => undefined)
      found?.forEach(shared)
      if (found) take(found)
    },

    select(...ids: number[]) {
      list.selected = new Set(ids)
      list.cursor = ids.at(-1) ?? 0
    },

    drop(ids: number[]) {
      const gone = new Set(ids)
      const { titles } = list
      const last = titles.findLastIndex(({ id }) => gone.has(id))
      if (last < 0) return
      for (const id of ids) left.add(id)
      const next = titles[last + 1] ?? titles.findLast(({ id }) => !gone.has(id)) ?? null
      const wasSelected = ids.some((id) => list.selected.has(id))
      list.titles = titles.filter(({ id }) => !gone.has(id))
      if (wasSelected || !next) return next
    },
  })
  return list
}
