// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { session, type SessionUser } from '@/foundation'
import * as api from '../mail.api'
import type { FolderQuery, MailBox, MailTitle, OverviewQuery } from '../mail.types'
import { setFlag } from './flags'
import { useTitleLists } from './useTitleList'

// Replaces the service's functions, so that each test decides what they answer.
vi.mock('../mail.api')

/** The service's mails, newest first. */
let stored: MailTitle[]
const mail = (id: number) => ({ id, tag: '', labels: [] as object[] }) as MailTitle
/**
 * Both ends are included, counting down: `mails(3, 1)` has the ids 3, 2, 1.
 */
const mails = (from: number, to: number) => Array.from({ length: from - to + 1 }, (_, index) => mail(from - index))
/**
 * Pages count from 1. The titles are copied, so a change in the list doesn't reach the stored
 * mails.
 */
const page = async ({ index, size }: FolderQuery | OverviewQuery, held = stored) => ({
  kind: 'data' as const,
  ok: true as const,
  data: held.slice((index - 1) * size, index * size).map((title) => ({ ...title })),
})
const unread = () => stored.filter(({ tag }) => !tag.includes('Seen'))
const remove = (ids: number[]) => (stored = stored.filter(({ id }) => !ids.includes(id)))

const inbox = { id: 1, account_id: 1, en: 'INBOX' } as MailBox
const ids = (list: { titles: MailTitle[] }) => list.titles.map(({ id }) => id)

beforeEach(() => {
  session.user = { id: 3 } as SessionUser
  stored = mails(120, 1)
  vi.mocked(api.getFolderTitles).mockClear().mockImplementation(page)
  // `unread()` is worked out at each request, so mails read meanwhile drop out and the later pages
  // move up.
  vi.mocked(api.getOverviewTitles).mockImplementation((query) => page(query, unread()))
})

test('no mail is missed or shown twice while others leave and come between two pages', async () => {
  const list = useTitleLists().list()
  expect(await list.open({ box: inbox, hits: null })).toBe(true)
  expect(list.titles).toHaveLength(50)

  const deleted = ids(list).slice(0, 10)
  remove(deleted)
  expect(list.drop(deleted)).toBeUndefined()
  // The 40 mails left don't fill a page of 50, so page 1 is read again: it now holds 110 to 61, of
  // which 70 to 61 are new.
  await list.more()
  expect(ids(list)).toEqual(stored.slice(0, 50).map(({ id }) => id))

  stored = [...mails(127, 121), ...stored]
  // Seven arrivals push the rest back: page 2 now holds 67 to 18, of which 67 to 61 are listed
  // already. The arrivals themselves stand on page 1, which only `refresh` reads here.
  for (let times = 0; times < 4; times++) await list.more()
  expect(ids(list)).toEqual(mails(110, 1).map(({ id }) => id))
  await list.refresh()
  expect(ids(list)).toEqual(stored.map(({ id }) => id))

  const { length } = vi.mocked(api.getFolderTitles).mock.calls
  await list.more()
  expect(api.getFolderTitles, 'asked again after the end').toHaveBeenCalledTimes(length)
})

test('unread mails are all listed, though the first ones are read meanwhile', async () => {
  const titles = useTitleLists()
  const list = titles.list()
  await list.open({ overview: 'unseen' })
  for (const id of ids(list).slice(0, 15)) {
    // The list and the service hold separate copies, so both must be marked.
    setFlag(titles.title(id)!, 'Seen', true)
    setFlag(
      stored.find((title) => title.id === id)!,
      'Seen',
      true,
    )
  }
  // Only 5 of the 20 listed mails are still unread, so reading resumes at page 1, not 2, which
  // would skip 100 to 86.
  for (let times = 0; times < 12; times++) await list.more()
  expect(ids(list)).toEqual(mails(120, 1).map(({ id }) => id))
})

test('another folder is one whose titles are not there yet', async () => {
  const list = useTitleLists().list()
  const sent = { ...inbox, id: 2, en: 'Sent' }
  await list.open({ box: inbox, hits: null })
  void list.open({ box: sent, hits: null })
  // The inbox's titles are still the listed ones while the first click is waiting, so the second
  // also reports another folder.
  expect(await list.open({ box: sent, hits: null }), 'a double click').toBe(true)

  vi.mocked(api.getFolderTitles).mockRejectedValueOnce(new Error('lost'))
  expect(await list.open({ box: inbox, hits: null })).toBe(false)
  // The failure emptied the list, so even the folder that was listed before counts as another.
  expect(await list.open({ box: inbox, hits: null }), 'asked again').toBe(true)
})

test('the selection moves on with what is taken out, and only then', async () => {
  const list = useTitleLists().list()
  stored = mails(3, 1)
  await list.open({ box: inbox, hits: null })
  list.select(1)
  expect(list.drop([3])).toBeUndefined()
  // Nothing stands behind the last mail, so the nearest one before it takes its place.
  expect(list.drop([1])?.id).toBe(2)
  // Null comes from the list being empty, whether or not the mail was selected.
  expect(list.drop([2])).toBeNull()
  expect(list.drop([9])).toBeUndefined()
  // Folders are compared by id, so a copy of the box is still the same one.
  expect(await list.open({ box: { ...inbox }, hits: null }), 'the same folder').toBe(false)
})

test('a mail that leaves while the list is read stays away', async () => {
  const list = useTitleLists().list()
  stored = mails(3, 1)
  await list.open({ box: inbox, hits: null })
  for (const read of [() => list.refresh(), () => list.open({ box: inbox, hits: null })]) {
    const [gone] = ids(list)
    // The answer is put together at this call and still has the mail. `drop` must come later, as a
    // new request forgets the mails that left before it.
    const reading = read()
    remove([gone])
    list.drop([gone])
    await reading
    expect(ids(list)).toEqual(stored.map(({ id }) => id))
  }
})
