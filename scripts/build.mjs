import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, readdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { retryWhileBusySync } from './busy-files.mjs'
import { prepare } from './prepare.mjs'
import { alone, isCommand, root, run, stopWith } from './steps.mjs'

const sources = [
  'src',
  'public',
  'build',
  'scripts/busy-files.mjs',
  'scripts/find-browser.mjs',
  'index.html',
  'package.json',
  'package-lock.json',
  'tsconfig.json',
]
const configs = ['vite.config.ts', 'vite.host.config.ts']
const marker = join(root, 'dist', '.built')

/** A hash of the names, sizes and times of all files that the build reads. */
function fingerprint() {
  const hash = createHash('sha256')
  const add = (path) => {
    const { size, mtimeMs } = statSync(join(root, path))
    hash.update(`${path} ${size} ${mtimeMs}\n`)
  }
  for (const source of [...sources, ...configs].filter((path) => existsSync(join(root, path)))) {
    if (!statSync(join(root, source)).isDirectory()) add(source)
    else {
      const files = readdirSync(join(root, source), { recursive: true, withFileTypes: true })
      for (const file of files) {
        if (file.isFile() && !file.name.endsWith('.test.ts'))
          add(join(file.parentPath ?? file.path, file.name).slice(root.length))
      }
    }
  }
  return hash.digest('hex')
}

const isBuilt = (current) => existsSync(marker) && readFileSync(marker, 'utf8') === current

const move = (from, to) => retryWhileBusySync(() => renameSync(from, to))
const remove = (folder) => retryWhileBusySync(() => rmSync(folder, { recursive: true, force: true }))

/**
 * Builds the page and the host into `dist/` if their sources have changed since the last build. All new files replace
 * the old ones at the same moment, because an open window or a running service may be reading them.
 */
export async function build() {
  if (isBuilt(fingerprint())) return
  console.log('Building …')
  await alone(buildFresh)
}

async function buildFresh() {
  const current = fingerprint()
  if (isBuilt(current)) return
  const fresh = join(root, '.cache', 'build')
  const former = fresh + '-former'
  // An interrupted build leaves files here.
  for (const folder of [fresh, former]) remove(folder)
  mkdirSync(fresh, { recursive: true })
  try {
    for (const config of configs.filter((path) => existsSync(join(root, path)))) {
      const vite = join(root, 'node_modules', 'vite', 'bin', 'vite.js')
      const options = ['--config', config, '--outDir', fresh, '--logLevel', 'warn', '--bypass-lock']
      const { ok, output } = await run(process.execPath, [vite, 'build', ...options])
      if (!ok) throw new Error(`${output.trim()}\nThe build failed (${config}).`)
    }
    writeFileSync(join(fresh, '.built'), current)
    if (existsSync(join(root, 'dist'))) move(join(root, 'dist'), former)
    move(fresh, join(root, 'dist'))
  } catch (failure) {
    remove(fresh)
    stopWith(failure.message)
  } finally {
    remove(former)
  }
}

if (isCommand(import.meta.url)) {
  await prepare()
  await build()
}
