import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { app, session } from '#electron'
import type { ProxyMode } from './channels'
import { log } from './log'

let mode: ProxyMode = 'system'

const file = () => join(app.getPath('userData'), 'proxy.json')
const isMode = (value: unknown): value is ProxyMode => value === 'direct' || value === 'system'

/** Whether the client connects directly or through the system's proxy. The choice is stored for the next start. */
export const proxyManager = {
  async init() {
    try {
      const stored = JSON.parse(await readFile(file(), 'utf8')) as { mode: unknown }
      if (isMode(stored.mode)) mode = stored.mode
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') log.warn('proxy setting not readable', error)
    }
    await session.defaultSession.setProxy({ mode })
  },
  async setMode(wanted: ProxyMode) {
    if (!isMode(wanted)) throw new Error(`Unknown proxy mode: ${wanted}`)
    await session.defaultSession.setProxy({ mode: wanted })
    // Open connections would keep the former setting.
    await session.defaultSession.closeAllConnections()
    mode = wanted
    await writeFile(file(), JSON.stringify({ mode }))
  },
  getMode: () => mode,
}
