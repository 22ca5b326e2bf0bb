// @vitest-environment node
import { appendFileSync, copyFileSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { collection, type Row } from './records'
import { entering, flushRecords, openRecords } from './store'

// Vitest moves this mock above the imports, so the store module gets the wrapped functions as
// well. They write real files until a test queues a failure with `mockImplementationOnce`, which
// holds for one call.
vi.mock(import('node:fs'), async (original) => {
  const fs = await original()
  return { ...fs, appendFileSync: vi.fn(fs.appendFileSync), renameSync: vi.fn(fs.renameSync) }
})

/**
 * No field besides `id` ends in "id", so the store doesn't take these rows for ones that refer to
 * other records.
 */
const things = collection<Row & { name: string }>('things')
/**
 * The store treats the name 'logins' specially: such rows are read back even when all else begins
 * with new examples.
 */
const logins = collection<Row & { userId: number }>('logins')
const names = () => things.rows.map(({ name }) => name).join()
const seed = () => ['a', 'b', 'c'].forEach((name) => things.add({ name }))

const folder = mkdtempSync(join(tmpdir(), 'velmora-store-'))
const file = join(folder, 'records.json')
const open = (path = file) => openRecords(path, seed, true)

// The collections are shared by all tests. Without a file, opening empties them and seeds a, b and
// c again.
beforeEach(() => {
  rmSync(file, { force: true })
  open()
})
afterAll(() => rmSync(folder, { recursive: true }))

test('each start makes new examples until a user has stored something; logins are kept', async () => {
  things.save({ id: 1, name: 'by itself' })
  logins.add({ userId: 7 })
  // Storing outside an action leaves the file marked as examples, so the next opening seeds again
  // and drops 'by itself'.
  flushRecords()
  open()
  expect([names(), logins.get(1)?.userId]).toEqual(['a,b,c', 7])
  // A change within `entering` clears that mark, and from then on the file's rows count.
  await entering(() => things.save({ id: 1, name: 'entered' }))
  open()
  expect(names()).toBe('entered,b,c')
})

test('saved records are kept if the service is killed while it writes the next ones', async () => {
  await entering(() => things.remove(2))
  // The rows are now 3, 1, which isn't the order of creation, so the stored line must also list
  // the ids.
  await entering(() => void (things.rows = things.rows.toReversed()))
  const { id } = await entering(() => things.add({ name: 'd' }))
  await entering(() => things.remove(id))
  const copy = join(folder, 'killed.json')
  copyFileSync(file, copy)
  // A line cut off in the middle isn't valid JSON. Opening must drop it together with its `next`
  // of 9, and cut it from the file so that later lines can follow.
  appendFileSync(copy, '\n{"collections":{"things":{"next":9,"rows":[{"id":1,"name":"北')
  open(copy)
  expect(names()).toBe('c,a')
  // The removed row's id isn't given to the new one: open screens may still refer to the removed row.
  expect((await entering(() => things.add({ name: 'e' }))).id).toBe(id + 1)
  open(copy)
  expect(names()).toBe('c,a,e')
})

test('on a full disk, all changes of an action are undone; earlier and later ones are stored', async () => {
  await entering(() => things.add({ name: 'd' }))
  // Twenty characters reach the file before the error, as on a disk that fills up. The store has
  // to cut them off again, or the next line would be appended to a broken one.
  vi.mocked(appendFileSync).mockImplementationOnce((path, text) => {
    writeFileSync(path, String(text).slice(0, 20), { flag: 'a' })
    throw Object.assign(new Error('no space'), { code: 'ENOSPC' })
  })
  // This login belongs to no action. It is in the snapshot that the failing action goes back to,
  // so it survives and is stored along with 'e'.
  logins.add({ userId: 7 })
  const saving = entering(() => [things.remove(1), things.add({ name: 'lost' })])
  await expect(saving).rejects.toThrow('no space')
  expect([names(), logins.rows.length]).toEqual(['a,b,c,d', 1])
  await entering(() => things.add({ name: 'e' }))
  open()
  expect([names(), logins.rows.length]).toEqual(['a,b,c,d,e', 1])
})

test('while another program reads the file, actions wait for it on Windows; elsewhere they fail at once', async () => {
  const refuse = () => {
    throw Object.assign(new Error('busy'), { code: 'EBUSY' })
  }
  const system = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32')
  // The first write after opening with examples replaces the whole file and so ends in a rename.
  // Two refusals are followed by the real rename.
  vi.mocked(renameSync).mockImplementationOnce(refuse).mockImplementationOnce(refuse)
  await entering(() => things.add({ name: 'd' }))
  // The second action appends instead. Its refused attempt leaves half a line, which the next
  // attempt must cut off before it writes again.
  vi.mocked(appendFileSync).mockImplementationOnce((path, text) => {
    writeFileSync(path, String(text).slice(0, 20), { flag: 'a' })
    refuse()
  })
  await entering(() => things.add({ name: 'e' }))
  // With another platform, a single refusal reaches the caller and 'f' is undone.
  system.mockReturnValue('linux')
  vi.mocked(appendFileSync).mockImplementationOnce(refuse)
  await expect(entering(() => things.add({ name: 'f' }))).rejects.toThrow('busy')
  system.mockRestore()
  open()
  expect(names()).toBe('a,b,c,d,e')
})

test('an action that fails does not undo the changes of actions that have ended meanwhile', async () => {
  let fail = () => {}
  // `entering` runs the action at once up to its first `await`, so `fail` is already set when the
  // next action starts.
  const waiting = entering(async () => {
    await new Promise<void>((resolve) => (fail = resolve))
    things.remove(1)
    throw new Error('failed')
  })
  await entering(() => things.add({ name: 'd' }))
  // The snapshot was renewed when 'd' was stored. Going back to it restores row 1 and keeps 'd';
  // the one from the start of this action would lose 'd'.
  fail()
  await expect(waiting).rejects.toThrow('failed')
  expect(names()).toBe('a,b,c,d')
})

test('records of an earlier version are kept; new kinds of records begin with examples that refer to no other record', () => {
  // Version 6.0.0 stored the examples in English for users who read English, and counts with the error of their units.
  const rows = [
    { id: 4, name: 'mine', num: -39.999996, count: 0.5 },
    { id: 5, name: 'Hammock', inChinese: { name: '吊床' } },
    { id: 6, name: 'renamed', inChinese: { name: '吊床' } },
    { id: 7, name: '/assets/Hammock.xlsx', inChinese: { name: '/assets/吊床.xlsx' } },
  ]
  // Without an `examples` mark, the file counts as a user's records. No collection is called
  // 'gone', yet its rows have to outlast the next write.
  writeFileSync(
    file,
    JSON.stringify({ fingerprint: 'f', collections: { things: { next: 8, rows }, gone: { next: 1, rows } } }),
  )
  const rules = collection<Row & { max: number; userId?: number }>('rules')
  openRecords(
    file,
    () => {
      seed()
      rules.add({ max: 3 })
      // `userId` refers to another record, so this example is dropped, while the one with only
      // `max` stays.
      rules.add({ max: 5, userId: 1 })
    },
    true,
  )
  expect([names(), rules.rows]).toEqual(['mine,吊床,renamed,/assets/吊床.xlsx', [{ id: 1, max: 3 }]])
  // -39.999996 is within 0.00005 of a whole number and becomes -40; 0.5 is not and stays.
  expect(things.get(4)).toMatchObject({ num: -40, count: 0.5 })
  flushRecords()
  open()
  expect([names(), rules.rows]).toEqual(['mine,吊床,renamed,/assets/吊床.xlsx', [{ id: 1, max: 3 }]])
  expect(readFileSync(file, 'utf8')).toContain('"gone"')
})
