import { spawn } from 'node:child_process'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))
export const windows = process.platform === 'win32'

/** Runs a program to its end: its exit code and, unless it writes to the terminal itself, its whole output. */
export function run(command, args, { env, show = false, timeout } = {}) {
  return new Promise((resolve) => {
    const child = spawn(command, args, {
      cwd: root,
      env: { ...process.env, ...env },
      stdio: show ? 'inherit' : ['ignore', 'pipe', 'pipe'],
      shell: windows && !command.endsWith('.exe'),
      timeout,
    })
    let output = ''
    child.stdout?.on('data', (text) => (output += text))
    child.stderr?.on('data', (text) => (output += text))
    child.on('error', (failure) => resolve({ ok: false, output: failure.message }))
    child.on('close', (code) => resolve({ ok: code === 0, output }))
  })
}

export function stopWith(sentence) {
  console.error(sentence)
  process.exit(1)
}
