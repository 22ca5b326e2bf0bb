import { createHash } from 'node:crypto'
import { cpSync, mkdirSync, mkdtempSync, readFileSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import './areas'
import { lockFolder, unlockFolder } from './folderLock'
import { openMailServer } from './devletters/mailServer'
import { openFiles } from './files'
import { flushRecords, openRecords } from './records'
import { seed } from './seed'
import { openServer } from './server'

const builtPage = fileURLToPath(new URL('../dist', import.meta.url))
const seedFolders = ['seed', 'flow'].map((name) => fileURLToPath(new URL(name, import.meta.url)))

/** Changes with the seed records: an installation then starts with the new ones. */
function seedFingerprint() {
  const hash = createHash('sha256')
  for (const folder of seedFolders) {
    const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.ts'))
    for (const file of files.sort()) hash.update(readFileSync(join(folder, file)))
  }
  return hash.digest('hex')
}

export interface ServiceOptions {
  /** 0: any free one. */
  port?: number
  /** Where records and files last; without it they end with the service. */
  folder?: string
  /** The folder of an ended service, whose records this one begins with in place of the seeds; it stays as it is. */
  begin?: string
  /** Also serves the built page, from `dist/` or another folder. */
  page?: boolean | string
}

/** Two services would overwrite each other's records: the second one keeps its own in memory. */
async function lockedFolder(folder?: string) {
  if (!folder || (await lockFolder(folder))) return folder
  console.warn('Another demo service uses the stored records; this one starts with fresh ones and keeps none.')
}

export async function startService({ port = 0, folder: wanted, begin, page = false }: ServiceOptions = {}) {
  const folder = await lockedFolder(wanted)
  const place = folder ?? mkdtempSync(join(tmpdir(), 'velmora-demo-'))
  mkdirSync(place, { recursive: true })
  if (begin) cpSync(begin, place, { recursive: true })
  openFiles(place)
  if (!openRecords(folder || begin ? join(place, 'records.json') : '', seedFingerprint(), !!folder)) seed()
  const closeMailServer = await openMailServer()
  const server = await openServer(port, page === true ? builtPage : page || '')
  return {
    origin: server.origin,
    async stop() {
      await Promise.all([server.close(), closeMailServer()])
      flushRecords()
      if (folder) unlockFolder(folder)
      else rmSync(place, { recursive: true, force: true })
    },
  }
}
