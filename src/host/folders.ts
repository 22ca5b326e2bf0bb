import { homedir } from 'node:os'
import { join } from 'node:path'
import { app } from '#electron'

const machineFolder = () =>
  process.platform === 'win32'
    ? join(homedir(), 'AppData', 'Local', app.getName())
    : join(app.getPath('appData'), 'Caches', app.getName())

export const logFolder = () => join(machineFolder(), 'logs')

/** Hot-fix archives that are downloaded but not yet applied. */
export const pendingFolder = () => join(machineFolder(), 'pending')

/** Outside the program's own folder, so that a login outlives updates and can be deleted without touching the program. */
export const whatsAppFolder = () => join(homedir(), '.cache', 'velmora')

export const whatsAppLoginFolder = () => join(whatsAppFolder(), 'whatsappAuth')

/** On macOS the bundle's `Contents`, elsewhere the program's resources folder. */
export const macRootPath = () => (process.resourcesPath ?? app.getAppPath()).replace('/Resources', '')
