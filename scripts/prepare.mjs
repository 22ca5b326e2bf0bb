import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { alone, isCommand, root, run, stopWith } from './steps.mjs'

const versions = (file) => {
  const { packages } = JSON.parse(readFileSync(file, 'utf8'))
  return Object.entries(packages).filter(([path, { optional }]) => path && !optional)
}

/** Whether npm's list of installed packages has every package of the lock file in the right version. */
function installed(folder) {
  const list = join(folder, 'node_modules', '.package-lock.json')
  if (!existsSync(list)) return false
  const present = new Map(versions(list))
  return versions(join(folder, 'package-lock.json')).every(
    ([path, { version }]) => present.get(path)?.version === version,
  )
}

async function install(folder) {
  if (installed(folder)) return
  const options = ['--no-audit', '--no-fund', '--loglevel=error']
  const { ok, output } = await run('npm', ['ci', ...options], {
    cwd: folder,
    env: { ELECTRON_SKIP_BINARY_DOWNLOAD: '1' },
  })
  if (!ok) stopWith(`${output.trim()}\nThe packages could not be installed; npm says above what it lacks.`)
}

/** Installs the packages if some are missing or have another version than in the lock file. */
export async function prepare(folder = root) {
  const [major, minor] = process.versions.node.split('.').map(Number)
  if (major < 20 || (major === 20 && minor < 19) || major === 21 || (major === 22 && minor < 12))
    stopWith(`Velmora needs Node.js 20.19, or 22.12 and newer, not ${process.versions.node}: https://nodejs.org`)
  // On Windows, these versions delete nothing, silently, in a folder with a Chinese name: commands would wait for ever.
  const deletesNothing = major === 23 || (major === 24 && minor < 14) || major === 25
  if (process.platform === 'win32' && deletesNothing && /\P{ASCII}/u.test(root))
    stopWith(
      `Node.js ${process.versions.node} can't delete files in ${root}, because of the letters in its name. ` +
        'Install version 22, or 24.14 and newer, but not 25: https://nodejs.org',
    )
  if (installed(folder)) return
  console.log('Installing packages, about a minute …')
  await alone(() => install(folder))
}

if (isCommand(import.meta.url)) await prepare()
