import { createWriteStream } from 'node:fs'
import { copyFile, mkdir, mkdtemp, rename, rm } from 'node:fs/promises'
import { dirname, join, normalize } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { openPromise, type Entry } from 'yauzl'

const fileTypeMask = 0o170000
const symbolicLink = 0o120000

const isLink = ({ externalFileAttributes }: Entry) => ((externalFileAttributes >>> 16) & fileTypeMask) === symbolicLink
const isFolder = (name: string) => name.endsWith('/')

/**
 * Unpacks an archive beside the installed files and then puts everything in its place, or nothing at all. An entry that
 * leads outside the folder, or a file that comes twice, fails the whole archive; symbolic links are left out.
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
    await rm(work, { recursive: true, force: true })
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
  // Some systems tell names apart by their letter case, others don't.
  const files = names.filter((name) => !isFolder(name)).map((name) => normalize(name).toLowerCase())
  if (new Set(files).size < files.length) throw new Error('A file comes twice in the archive')
  return names
}

/**
 * New files come first, as nothing asks for them yet; then each other one takes its predecessor's place in one step. So a
 * client that is ended meanwhile starts again. Everything goes back when anything fails.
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
  try {
    for (const name of [...added, ...replaced]) {
      await rename(join(work, 'new', name), join(folder, name))
      placed.unshift(name)
    }
  } catch (error) {
    for (const name of placed) {
      if (replaced.includes(name)) await rename(join(work, 'old', name), join(folder, name))
      else await rm(join(folder, name))
    }
    throw error
  }
}

/** Whether there was one. */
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
