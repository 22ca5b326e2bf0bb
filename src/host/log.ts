import { join } from 'node:path'
import log from 'electron-log/node'
import { app } from '#electron'
import { logFolder } from './folders'

/** Writes the log to `main.log`, too, and not only to the console. */
export function startLog() {
  log.transports.file.setAppName(app.getName())
  log.transports.file.resolvePathFn = () => join(logFolder(), 'main.log')
  log.transports.file.level = 'info'
}

log.transports.file.level = false

export { log }
