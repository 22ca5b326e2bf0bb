import { existsSync, readlinkSync } from 'node:fs'
import { join } from 'node:path'

/** Chromium marks the profile that it has open: on Windows with a file, elsewhere with a link to its process. */
function isOpen(profile: string) {
  if (process.platform === 'win32') return existsSync(join(profile, 'lockfile'))
  try {
    const owner = readlinkSync(join(profile, 'SingletonLock')).split('-').pop()
    return process.kill(Number(owner), 0)
  } catch {
    return false
  }
}

/** A second client has a profile of its own: in one that is open, Chromium would only add an empty window. */
export function freeProfile(folder: string) {
  let profile = folder
  for (let n = 2; isOpen(profile); n++) profile = `${folder} ${n}`
  return profile
}
