import { execFileSync, spawn } from 'node:child_process'
import { accessSync, constants, mkdirSync, readFileSync, rmSync, statSync, utimesSync } from 'node:fs'
import { setPriority } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))
const windows = process.platform === 'win32'

const running = new Set()

/** Ends a program with everything that it has started. */
function endTree({ pid }) {
  try {
    if (windows) execFileSync('taskkill', ['/pid', String(pid), '/T', '/F'], { stdio: 'ignore' })
    else process.kill(-pid, 'SIGKILL')
  } catch {
    // It has just ended by itself.
  }
}

// A command that is broken off leaves nothing behind.
process.on('exit', () => running.forEach(endTree))
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'])
  process.on(signal, () => (running.size || process.listenerCount(signal) === 1) && process.exit(130))

// npm passes signals on to its shell alone; when that has gone, they were meant for this command.
const shell = process.ppid
if (process.env.npm_lifecycle_event)
  setInterval(() => process.ppid === shell || process.kill(process.pid, 'SIGTERM'), 1000).unref()

/**
 * Runs a program to its end: whether it went well, and its whole output. A limit (ms) ends it with all it started; a
 * patient one leaves the machine to the others.
 */
export function run(command, args, { cwd = root, env, limit, patient } = {}) {
  return new Promise((resolve) => {
    const child = spawn(command, args, {
      cwd,
      env: { ...process.env, ...env },
      stdio: ['ignore', 'pipe', 'pipe'],
      // npm is a script on Windows.
      shell: windows && command !== process.execPath,
      detached: !windows,
    })
    running.add(child)
    if (patient && child.pid) setPriority(child.pid, 10)
    let output = ''
    const late = () => (endTree(child), (output += `\nStopped after ${limit / 60_000} minutes.`))
    const timer = limit && setTimeout(late, limit)
    child.stdout.on('data', (text) => (output += text))
    child.stderr.on('data', (text) => (output += text))
    child.on('error', (failure) => resolve({ ok: false, output: failure.message }))
    child.on('close', (code) => {
      clearTimeout(timer)
      running.delete(child)
      // Where a tool failed inside itself helps nobody; what it says does.
      resolve({ ok: code === 0, output: output.replace(/^\s+at .*(node_modules|node:).*\n/gm, '') })
    })
  })
}

/** Where `npx` finds them; started without a shell on every system. */
const programs = {
  'vue-tsc': 'vue-tsc/bin/vue-tsc.js',
  tsc: 'typescript/bin/tsc',
  eslint: 'eslint/bin/eslint.js',
  prettier: 'prettier/bin/prettier.cjs',
  tsx: 'tsx/dist/cli.mjs',
  vitest: 'vitest/vitest.mjs',
  playwright: '@playwright/test/cli.js',
}

/** Runs a command of the packages, as `npx` does. */
export function runPackage(command, args = [], options) {
  const [program, ...words] = command.split(' ')
  return run(process.execPath, [join(root, 'node_modules', programs[program]), ...words, ...args], options)
}

function take(lock) {
  try {
    mkdirSync(lock)
    return true
  } catch (failure) {
    if (failure.code !== 'EEXIST') throw failure
    return false
  }
}

/**
 * Work on this folder that two commands must not do at once: the second waits. Who holds the lock keeps it fresh; one
 * that has gone stale was left by a command that was killed.
 */
export async function alone(work) {
  const lock = join(root, '.cache', 'busy')
  try {
    mkdirSync(join(root, '.cache'), { recursive: true })
    accessSync(join(root, '.cache'), constants.W_OK)
  } catch {
    stopWith(`Velmora has to write into its own folder, and may not: ${root}`)
  }
  while (!take(lock)) {
    const held = statSync(lock, { throwIfNoEntry: false })
    if (held && Date.now() - held.mtimeMs > 10_000) rmSync(lock, { recursive: true, force: true })
    else await wait(200)
  }
  const release = () => rmSync(lock, { recursive: true, force: true })
  const fresh = setInterval(() => utimesSync(lock, new Date(), new Date()), 1000)
  process.once('exit', release)
  try {
    return await work()
  } finally {
    clearInterval(fresh)
    process.off('exit', release)
    release()
  }
}

/** The installation's settings. Editors may put a mark before the text, which only a reply's reader passes over. */
export const settings = () => new Response(readFileSync(join(root, 'public', 'static', 'basicinfo.json'))).json()

export function stopWith(sentence) {
  console.error(sentence)
  process.exit(1)
}
