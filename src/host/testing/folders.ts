import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, vi } from 'vitest'

/** The environment of a program with another home folder. Windows reads USERPROFILE, other systems HOME. */
export const homeVariables = (home: string) => ({
  HOME: home,
  USERPROFILE: home,
  XDG_CONFIG_HOME: join(home, '.config'),
})

/**
 * Removes a folder. On Windows, a program that was just ended still holds its files for a moment, so removing them is
 * tried again for some seconds. `rmSync` no longer waits between its tries since Node 23.
 */
export const removeFolder = (folder: string) => rm(folder, { recursive: true, force: true, maxRetries: 10 })

/** Gives each test of a file an empty home folder. */
export function useOwnHome() {
  const own = { home: '' }
  beforeEach(() => {
    own.home = mkdtempSync(join(tmpdir(), 'velmora-home-'))
    for (const [name, value] of Object.entries(homeVariables(own.home))) vi.stubEnv(name, value)
  })
  afterEach(async () => {
    vi.unstubAllEnvs()
    await removeFolder(own.home)
  })
  return own
}
