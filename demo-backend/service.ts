import { existsSync, mkdirSync, mkdtempSync, renameSync, rmSync, rmdirSync } from 'node:fs'
import { cp } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import dayjs from 'dayjs'
import { retryWhileBusySync } from '../scripts/busy-files.mjs'
import './areas'
import { lockFolder, unlockFolder } from './folderLock'
import { openMailServer } from './devletters/mailServer'
import { openFiles, removeStrayFiles } from './files'
import { keepFormerCharges } from './flow/costShares'
import { seed } from './seed'
import { openServer } from './server'
import { flushRecords, openRecords } from './store'

const builtPage = fileURLToPath(new URL('../dist', import.meta.url))

export interface ServiceOptions {
  /** 0: any free port. */
  port?: number
  /** The folder for records and files; without it, they are deleted when the service ends. */
  folder?: string
  /** A folder with records of an earlier service, which are copied in place of new examples. */
  begin?: string
  /** Begins with new examples and moves the former records to a folder of their own. */
  fresh?: boolean
  /** Also serves the built page, from `dist/` or another folder. */
  page?: boolean | string
}

/** The folder, unless another service uses it: then this service keeps its records in memory. */
async function lockedFolder(folder?: string) {
  if (!folder || (await lockFolder(folder))) return folder
  console.warn('Another demo service uses the stored records; this one starts with fresh ones and keeps none.')
}

/** Moves former records and files to a folder of their own, from which a service can be started again: both or none. */
function setAside(folder: string) {
  // The files go first: without their records, the next start would delete them.
  const former = ['files', 'records.json'].filter((name) => existsSync(join(folder, name)))
  if (!former.length) return
  const place = join(folder, `until ${dayjs().format('YYYY-MM-DD HH.mm.ss')}`)
  const move = (name: string, from: string, to: string) =>
    retryWhileBusySync(() => renameSync(join(from, name), join(to, name)))
  mkdirSync(place)
  try {
    for (const name of former) move(name, folder, place)
  } catch (failure) {
    if (existsSync(join(place, 'files'))) move('files', place, folder)
    rmdirSync(place)
    throw failure
  }
  console.warn(`The former records lie in ${place}`)
}

export async function startService({ port = 0, folder: wanted, begin, fresh, page = false }: ServiceOptions = {}) {
  const folder = await lockedFolder(wanted)
  if (folder && fresh) setAside(folder)
  const place = folder ?? mkdtempSync(join(tmpdir(), 'velmora-demo-'))
  if (begin) await cp(begin, place, { recursive: true })
  const open = () => {
    openFiles(place)
    openRecords(join(place, 'records.json'), seed, !!folder)
  }
  try {
    open()
  } catch (failure) {
    if (!folder || !(failure instanceof SyntaxError)) throw failure
    setAside(folder)
    open()
  }
  removeStrayFiles()
  keepFormerCharges()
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
