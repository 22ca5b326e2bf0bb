import { createWriteStream } from 'node:fs'
import { copyFile, mkdir, mkdtemp, rename, rm } from 'node:fs/promises'
import { dirname, join, normalize } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { openPromise, type Entry } from 'yauzl'
import { retryWhileBusy } from '../../scripts/busy-files.mjs'

const fileTypeMask = 0o170000
const symbolicLink = 0o120000

const isLink = ({ externalFileAttributes }: Entry) => ((externalFileAttributes >>> 16) & fileTypeMask) === symbolicLink
const isFolder = (name: string) => name.endsWith('/')

/**
 * Replaces installed files with those of an archive: either all of them or, after any failure, none. The archive is
 * refused if an entry leads outside the folder, or if a file is in it twice. Symbolic links are skipped.
 */
export async function applyArchive(
  archive: string,
  folder: string,
  onEntry: (position: number, count: number) => void,
) {
  const work = await mkdtemp(join(folder, '.patch-'))
  try {
    await replaceFiles(await unpack(archive, join(work, 'new'), onEntry), work, folder)
  } finally {
    await retryWhileBusy(() => rm(work, { recursive: true, force: true }))
  }
}

async function unpack(archive: string, folder: string, onEntry: (position: number, count: number) => void) {
  const zip = await openPromise(archive)
  const names: string[] = []
  let position = 0
  for await (const entry of zip.eachEntry()) {
    if (!isLink(entry)) {
      const target = join(folder, entry.fileName)
      await mkdir(isFolder(entry.fileName) ? target : dirname(target), { recursive: true })
      if (!isFolder(entry.fileName)) await pipeline(await zip.openReadStreamPromise(entry), createWriteStream(target))
      names.push(entry.fileName)
    }
    onEntry(++position, zip.entryCount)
  }
  // On some systems, "A.js" and "a.js" are the same file.
  const files = names.filter((name) => !isFolder(name)).map((name) => normalize(name).toLowerCase())
  if (new Set(files).size < files.length) throw new Error('A file comes twice in the archive')
  return names
}

/**
 * First adds the new files, then replaces the existing ones, each in one step. The client can therefore start even if
 * it was killed in between. After a failure, all former files are restored.
 */
async function replaceFiles(names: string[], work: string, folder: string) {
  const added: string[] = []
  const replaced: string[] = []
  for (const name of names) {
    await mkdir(isFolder(name) ? join(folder, name) : dirname(join(folder, name)), { recursive: true })
    if (isFolder(name)) continue
    const isKept = await keepFormer(join(folder, name), join(work, 'old', name))
    ;(isKept ? replaced : added).push(name)
  }
  const placed: string[] = []
  const move = (from: string, name: string) => retryWhileBusy(() => rename(join(work, from, name), join(folder, name)))
  try {
    for (const name of [...added, ...replaced]) {
      await move('new', name)
      placed.unshift(name)
    }
  } catch (error) {
    for (const name of placed) {
      if (replaced.includes(name)) await move('old', name)
      else await retryWhileBusy(() => rm(join(folder, name)))
    }
    throw error
  }
}

/** Copies a file before it is replaced. Returns false if there is none. */
async function keepFormer(file: string, copy: string) {
  await mkdir(dirname(copy), { recursive: true })
  return copyFile(file, copy).then(
    () => true,
    (error: NodeJS.ErrnoException) => {
      if (error.code === 'ENOENT') return false
      throw error
    },
  )
}
