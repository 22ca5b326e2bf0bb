import { existsSync, readlinkSync } from 'node:fs'
import { join } from 'node:path'

/** Whether a browser uses this profile. Chromium then has a lock file there, or a link that names its process. */
function isOpen(profile: string) {
  if (process.platform === 'win32') return existsSync(join(profile, 'lockfile'))
  try {
    const owner = readlinkSync(join(profile, 'SingletonLock')).split('-').pop()
    return process.kill(Number(owner), 0)
  } catch {
    return false
  }
}

/**
 * Finds a profile that no browser uses. With one in use, Chromium would only open an empty window in the other browser.
 */
export function freeProfile(folder: string) {
  let profile = folder
  for (let n = 2; isOpen(profile); n++) profile = `${folder} ${n}`
  return profile
}
