import { execFileSync, spawn } from 'node:child_process'
import { accessSync, constants, mkdirSync, readFileSync, realpathSync, rmSync, statSync, utimesSync } from 'node:fs'
import { setPriority } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))
const windows = process.platform === 'win32'

/** Whether the script with this address was started as a command, and not imported by another one. */
export const isCommand = (address) => realpathSync(process.argv[1]) === fileURLToPath(address)

const running = new Set()

/** Ends a program and all processes that it has started. */
function endTree({ pid }) {
  try {
    if (windows) execFileSync('taskkill', ['/pid', String(pid), '/T', '/F'], { stdio: 'ignore' })
    else process.kill(-pid, 'SIGKILL')
  } catch {
    // The program has already ended.
  }
}

// When this command is interrupted, the programs that it has started end, too.
process.on('exit', () => running.forEach(endTree))
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'])
  process.on(signal, () => (running.size || process.listenerCount(signal) === 1) && process.exit(130))

// npm passes signals only to the shell in which this command runs. If the shell has ended, this command ends, too.
const shell = process.ppid
if (process.env.npm_lifecycle_event)
  setInterval(() => process.ppid === shell || process.kill(process.pid, 'SIGTERM'), 1000).unref()

/**
 * Runs a program to its end. Returns whether it succeeded, and its output. After `limit` milliseconds, the program is
 * ended. With `patient`, it runs at low priority.
 */
export function run(command, args, { cwd = root, env, limit, patient } = {}) {
  return new Promise((resolve) => {
    // On Windows, npm is a script, which only a shell can run.
    const [program, ...words] = windows && command === 'npm' ? ['cmd', '/c', 'npm'] : [command]
    const child = spawn(program, [...words, ...args], {
      cwd,
      env: { ...process.env, ...env },
      stdio: ['ignore', 'pipe', 'pipe'],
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
      // Leave out the lines of a stack trace that lie inside the tool.
      resolve({ ok: code === 0, output: output.replace(/^\s+at .*(node_modules|node:).*\n/gm, '') })
    })
  })
}

/** The scripts behind the commands of `npx`. Node runs them directly, without a shell. */
const programs = {
  'vue-tsc': 'vue-tsc/bin/vue-tsc.js',
  tsc: 'typescript/bin/tsc',
  eslint: 'eslint/bin/eslint.js',
  prettier: 'prettier/bin/prettier.cjs',
  tsx: 'tsx/dist/cli.mjs',
  vitest: 'vitest/vitest.mjs',
  playwright: '@playwright/test/cli.js',
}

/** Runs a command of an installed package, as `npx` does. */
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
 * Runs `work` while no other command does the same in this folder: a second command waits. The running command renews
 * the lock every second, so a lock older than ten seconds belongs to a command that was killed.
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

/** The installation's settings. `Response` skips the byte order mark that some editors write at the start of a file. */
export const settings = () => new Response(readFileSync(join(root, 'public', 'static', 'basicinfo.json'))).json()

export function stopWith(sentence) {
  console.error(sentence)
  process.exit(1)
}
