import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { session, type BrowserWindow, type WebContents } from '#electron'
import { applyArchive } from './patchArchive'
import { PatchDownloader } from './patchDownloader'
import { zipOf } from './testing/zip'

let folder: string
const beforeMove = vi.fn()
const afterMove = vi.fn()
vi.mock('node:fs/promises', async (load) => {
  const real = await load<typeof import('node:fs/promises')>()
  const rename = async (from: string, to: string) => {
    beforeMove(to)
    afterMove(await real.rename(from, to))
  }
  return { ...real, rename }
})
vi.mock('./folders', async (load) => ({ ...(await load<object>()), pendingFolder: () => join(folder, 'pending') }))

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'velmora-patch-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

const read = (name: string) => readFileSync(join(folder, name), 'utf8')

async function patch(files: Parameters<typeof zipOf>[0]) {
  const archive = folder + '.zip'
  writeFileSync(archive, zipOf(files))
  const entries: string[] = []
  await applyArchive(archive, folder, (position, count) => entries.push(`${position}/${count}`)).finally(() =>
    rmSync(archive),
  )
  return entries
}

test('a patch replaces and adds files, but writes no symbolic links', async () => {
  writeFileSync(join(folder, 'main.js'), 'old')
  writeFileSync(join(folder, 'kept.js'), 'kept')
  expect(await patch({ 'main.js': 'new', 'a/b.js': 'added', link: ['/etc', 0o120777] })).toEqual(['1/3', '2/3', '3/3'])
  expect([read('main.js'), read('a/b.js'), read('kept.js')]).toEqual(['new', 'added', 'kept'])
  expect(readdirSync(folder).sort()).toEqual(['a', 'kept.js', 'main.js'])
})

test('a client that is ended in the midst of a patch starts again: no file asks for one that is missing', async () => {
  writeFileSync(join(folder, 'main.js'), 'old')
  const seen = new Set<string>()
  afterMove.mockImplementation(() => seen.add(`${read('main.js')} ${existsSync(join(folder, 'page-2.js'))}`))
  await patch({ 'main.js': 'new', 'page-2.js': 'added' })
  afterMove.mockReset()
  expect([...seen]).toEqual(['old true', 'new true'])
})

test.each([
  ['leads outside the folder', { 'main.js': 'new', '../outside.js': 'x' }],
  ['comes twice', { 'main.js': 'new', 'Main.js': 'newer' }],
  ['cannot be put in its place', { 'main.js': 'new', 'kept.js/below.js': 'x' }],
])('an entry that %s leaves all files as they were', async (_case, files) => {
  writeFileSync(join(folder, 'main.js'), 'old')
  writeFileSync(join(folder, 'kept.js'), 'kept')
  await expect(patch(files)).rejects.toThrow()
  expect([read('main.js'), read('kept.js')]).toEqual(['old', 'kept'])
  expect(existsSync(join(folder, '..', 'outside.js'))).toBe(false)
  expect(readdirSync(folder).sort()).toEqual(['kept.js', 'main.js'])
})

test('while another program reads a file, Windows refuses to replace it: the patch waits, and is undone if this lasts', async () => {
  const system = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32')
  for (const name of ['a.js', 'b.js']) writeFileSync(join(folder, name), 'old')
  /** How often each file is still refused. */
  const refusals: Record<string, number> = { 'a.js': 2, 'b.js': 0 }
  beforeMove.mockImplementation((file: string) => {
    if (refusals[basename(file)]!-- > 0) throw Object.assign(new Error('busy'), { code: 'EBUSY' })
  })
  await patch({ 'a.js': 'new', 'b.js': 'new' })
  expect([read('a.js'), read('b.js')]).toEqual(['new', 'new'])
  refusals['b.js'] = Infinity
  const failed = patch({ 'a.js': 'newer', 'b.js': 'newer' })
  // Undoing the patch is refused for a moment, too.
  await vi.waitFor(() => expect(read('a.js')).toBe('newer'))
  refusals['a.js'] = 2
  await expect(failed).rejects.toThrow('busy')
  expect([read('a.js'), read('b.js')]).toEqual(['new', 'new'])
  beforeMove.mockReset()
  system.mockRestore()
})

const digestOf = (text: string) => createHash('md5').update(text).digest('hex')

test('an archive is downloaded once, checked, and used again while its digest fits', async () => {
  let served = 0
  const server: Server = createServer((_request, response) => {
    served++
    response.end('archive')
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/补丁 3.zip?signature=a/b`
  const { defaultSession } = session
  const webContents = {
    session: defaultSession,
    downloadURL: (url: string) => defaultSession.download(url, {} as WebContents),
  }
  const downloader = new PatchDownloader({ webContents } as unknown as BrowserWindow)
  const pending = join(folder, 'pending', `temp-${encodeURIComponent('补丁 3.zip')}`)
  try {
    mkdirSync(join(folder, 'pending'))
    writeFileSync(pending, 'an older one')
    expect(await downloader.down(address, digestOf('archive'))).toBe(pending)
    expect(await downloader.down(address, digestOf('archive').toUpperCase())).toBe(pending)
    expect(served).toBe(1)

    await expect(downloader.down('http://patches.test/3.zip', digestOf('archive'))).rejects.toThrow('https only')
    await expect(downloader.down(address, digestOf('another'))).rejects.toThrow('新下载MD5不匹配')
    expect(readFileSync(pending, 'utf8')).toBe('archive')
    server.close()
    server.closeAllConnections()
    await expect(downloader.down(address, digestOf('another'))).rejects.toThrow('Download failed: interrupted')
    expect(defaultSession.listenerCount('will-download')).toBe(0)
  } finally {
    server.close()
  }
})
