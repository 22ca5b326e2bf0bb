import { join } from 'node:path'
import log from 'electron-log/node'
import { app } from '#electron'
import { logFolder } from './folders'

/** From here on, the log goes to `main.log` as well as to the console; where it can't be written, to the console alone. */
export function startLog() {
  log.transports.file.setAppName(app.getName())
  log.transports.file.resolvePathFn = () => join(logFolder(), 'main.log')
  log.transports.file.level = 'info'
}

log.transports.file.level = false

export { log }
