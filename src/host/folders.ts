import { homedir } from 'node:os'
import { join } from 'node:path'
import { app } from '#electron'

const machineFolder = () =>
  process.platform === 'win32'
    ? join(homedir(), 'AppData', 'Local', app.getName())
    : join(app.getPath('appData'), 'Caches', app.getName())

export const logFolder = () => join(machineFolder(), 'logs')

/** For downloaded patches that aren't installed yet. */
export const pendingFolder = () => join(machineFolder(), 'pending')

/** Outside the program's folder, so that updates keep the login. */
export const whatsAppFolder = () => join(homedir(), '.cache', 'velmora')

export const whatsAppLoginFolder = () => join(whatsAppFolder(), 'whatsappAuth')

/** On macOS the folder `Contents` of the application, on other systems its resources folder. */
export const macRootPath = () => (process.resourcesPath ?? app.getAppPath()).replace('/Resources', '')
