import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { root, run, stopWith } from './steps.mjs'

const packages = join(root, 'node_modules')
const marker = join(packages, '.cache', 'velmora-lock')

/** Packages are complete when npm's own list of what it installed, or our mark, fits the lock file. */
function installed(lock) {
  if (!existsSync(join(packages, 'vite')) || !existsSync(join(packages, 'tsx'))) return false
  if (existsSync(marker)) return readFileSync(marker, 'utf8') === lock
  return existsSync(join(packages, '.package-lock.json'))
}

/** Brings in the packages where they are missing or the lock file names others. */
export async function prepare() {
  if (Number(process.versions.node.split('.')[0]) < 20) stopWith('Velmora needs Node.js 20 or newer: https://nodejs.org')
  const lock = createHash('sha256').update(readFileSync(join(root, 'package-lock.json'))).digest('hex')
  if (!installed(lock)) {
    console.log('Installing packages …')
    const { ok, output } = await run('npm', ['ci', '--no-audit', '--no-fund'], { env: { PUPPETEER_SKIP_DOWNLOAD: '1' } })
    if (!ok) stopWith(`${output.trim()}\nThe packages could not be installed: npm needs a package registry that it can reach.`)
  }
  mkdirSync(join(packages, '.cache'), { recursive: true })
  writeFileSync(marker, lock)
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) await prepare()
