import { existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { root, run } from './steps.mjs'

const folder = join(root, 'node_modules', 'electron')
const failed = join(root, '.cache', 'electron-missing')
const day = 24 * 3600_000

function program() {
  const name = join(folder, 'path.txt')
  const path = existsSync(name) && join(folder, 'dist', readFileSync(name, 'utf8'))
  return path && existsSync(path) ? path : null
}

async function reachable(address) {
  return fetch(address, { method: 'HEAD', signal: AbortSignal.timeout(3000) }).then(
    () => true,
    () => false,
  )
}

/** Electron's program. It comes with the first start; a machine that can't fetch it is asked again a day later. */
export async function electronProgram() {
  if (program()) return program()
  if (existsSync(failed) && Date.now() - statSync(failed).mtimeMs < day) return null
  const source = process.env.ELECTRON_MIRROR || process.env.npm_config_electron_mirror || 'https://github.com'
  if (await reachable(source)) {
    console.log('Fetching Electron …')
    await run(process.execPath, [join(folder, 'install.js')], { limit: 300_000 })
  }
  if (program()) {
    rmSync(failed, { force: true })
    return program()
  }
  mkdirSync(join(root, '.cache'), { recursive: true })
  writeFileSync(failed, '')
  return null
}
