import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import log from 'electron-log/node'
import { logFolder } from './folders'

/** From here on, the log goes to `main.log` as well as to the console. */
export function startLog() {
  mkdirSync(logFolder(), { recursive: true })
  log.transports.file.resolvePathFn = () => join(logFolder(), 'main.log')
  log.transports.file.level = 'info'
}

log.transports.file.level = false

export { log }
