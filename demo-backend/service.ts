import { cpSync, existsSync, mkdirSync, mkdtempSync, renameSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import dayjs from 'dayjs'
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

/** Moves former records to a folder of their own, from which a service can be started again. */
function setAside(folder: string) {
  const former = ['records.json', 'files'].filter((name) => existsSync(join(folder, name)))
  if (!former.length) return
  const place = join(folder, `until ${dayjs().format('YYYY-MM-DD HH.mm.ss')}`)
  mkdirSync(place)
  for (const name of former) renameSync(join(folder, name), join(place, name))
  console.warn(`The former records lie in ${place}`)
}

export async function startService({ port = 0, folder: wanted, begin, fresh, page = false }: ServiceOptions = {}) {
  const folder = await lockedFolder(wanted)
  if (folder && fresh) setAside(folder)
  const place = folder ?? mkdtempSync(join(tmpdir(), 'velmora-demo-'))
  if (begin) cpSync(begin, place, { recursive: true })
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
