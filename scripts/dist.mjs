/*
 * Makes the installer when started as a command: the settings are checked, packages and Electron
 * fetched, the client built, and `pack` hands it to electron-builder. On Linux, `archive` then
 * compresses the result. An import runs none of this and offers `pack`, which needs a client that
 * is already built.
 */
import { readdirSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { build } from './build.mjs'
import { electronProgram } from './electron.mjs'
import { prepare } from './prepare.mjs'
import { isCommand, root, run, settings, stopWith } from './steps.mjs'

const packer = join(root, 'scripts', 'packer')
const installer = join(root, 'installer')

/** Packs the built client with Electron's files. */
export async function pack(electron, output, ...options) {
  // The packer has a lock file and packages of its own, apart from those of the root folder.
  await prepare(packer)
  const program = join(packer, 'node_modules', 'electron-builder', 'cli.js')
  const { ok, output: said } = await run(process.execPath, [
    program,
    ...['--config', join(packer, 'config.mjs'), '--publish', 'never'],
    ...[`-c.electronDist=${electron}`, `-c.directories.output=${output}`],
    ...options,
  ])
  if (!ok) stopWith(`${said.trim()}\nThe client could not be packed.`)
}

async function archive() {
  const [folder] = readdirSync(installer).filter((name) => name.endsWith('-unpacked'))
  renameSync(join(installer, folder), join(installer, 'Velmora'))
  const { ok, output } = await run('tar', ['-czf', join(installer, 'Velmora.tar.gz'), '-C', installer, 'Velmora'])
  if (!ok) stopWith(output)
}

async function makeInstaller() {
  const { baseurl, releaseFeed } = await settings()
  const isSecure = (address) => /^https:\/\/[^/]/.test(address)
  if (!isSecure(baseurl))
    stopWith('Write the address of your service into "baseurl" of public/static/basicinfo.json first, with https://')
  if (releaseFeed && !isSecure(releaseFeed))
    stopWith(`Clients fetch new versions over https only: change "releaseFeed" of public/static/basicinfo.json`)
  await prepare()
  // With `again`, a fetch that failed less than a day ago doesn't prevent a new attempt.
  if (!(await electronProgram({ again: true })))
    stopWith('The installer needs it. ELECTRON_MIRROR can name another place to fetch it from.')
  await build()
  console.log('Packing, a minute or two …')
  // Leftovers would mislead `archive`, which takes the first folder ending in "-unpacked" and
  // renames it to a name that must be free.
  rmSync(installer, { recursive: true, force: true })
  const feed = releaseFeed ? ['-c.publish.provider=generic', `-c.publish.url=${releaseFeed}`] : []
  await pack(join(root, 'node_modules', 'electron', 'dist'), installer, ...feed)
  // The Linux target is `dir`, which yields a plain folder and no single file to hand out.
  if (process.platform === 'linux') await archive()
  console.log(`The installer lies in ${installer}`)
}

if (isCommand(import.meta.url)) await makeInstaller()
