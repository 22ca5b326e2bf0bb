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

/** Fetches Electron. If that fails, the returned text says why. */
async function install() {
  const source = process.env.ELECTRON_MIRROR || process.env.npm_config_electron_mirror || 'https://github.com'
  try {
    await fetch(source, { method: 'HEAD', signal: AbortSignal.timeout(3000) })
  } catch {
    return `${source} is out of reach`
  }
  console.log('Fetching Electron …')
  const { output } = await run(process.execPath, [join(folder, 'install.js')], { limit: 300_000 })
  const lines = output.trim().split('\n')
  return lines.find((line) => /error/i.test(line)) ?? lines.at(-1)
}

/**
 * The path of Electron's program. The first start fetches Electron; if that fails, the next attempt comes a day later,
 * or at once with `again`.
 */
export async function electronProgram({ again = false } = {}) {
  if (program()) return program()
  if (!again && existsSync(failed) && Date.now() - statSync(failed).mtimeMs < day) return null
  const reason = await install()
  if (program()) {
    rmSync(failed, { force: true })
    return program()
  }
  console.log(`Electron could not be fetched${again ? '' : ', and will be tried again tomorrow'}: ${reason}`)
  mkdirSync(join(root, '.cache'), { recursive: true })
  writeFileSync(failed, '')
  return null
}
