import { fork } from 'node:child_process'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { alone, root, stopWith } from './steps.mjs'

/** The default port. Browsers store logins for each address, so the port should stay the same. */
export const usualPort = 5186

export function free(port) {
  return new Promise((resolve) => {
    const probe = createServer()
    probe.once('error', () => resolve(false))
    probe.listen(port, '127.0.0.1', () => probe.close(() => resolve(true)))
  })
}

/** The port in the environment variable PORT, or NaN. */
export async function wantedPort() {
  const port = Number(process.env.PORT)
  if (port && !(await free(port))) stopWith(`Port ${port} is taken by another program.`)
  return port
}

/**
 * Starts the demo service, which ends with this process. Returns null if it can't start; the terminal shows the reason.
 */
export async function tryDemoService(port = 0, words = []) {
  const child = fork(join(root, 'demo-backend', 'main.ts'), words, {
    cwd: root,
    env: { ...process.env, PORT: String(port), DEMO_PAGE: '1' },
    execArgv: ['--import', 'tsx'],
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
  })
  const ended = new Promise((resolve) => child.once('exit', (code, signal) => resolve(signal ?? `exit code ${code}`)))
  const started = new Promise((resolve) => child.once('message', resolve))
  const first = await Promise.race([started, ended.then(() => null)])
  if (!first) return null
  child.stdout.on('data', (text) => process.stdout.write(text))
  return { origin: first.origin, ended, stop: () => child.connected && child.disconnect() }
}

/**
 * Starts the demo service with the page, at the port in PORT or the default one. If it ends by itself, the terminal says so and
 * the command counts as failed.
 */
export async function startDemoService() {
  const wanted = await wantedPort()
  const demo = await alone(async () =>
    tryDemoService(wanted || ((await free(usualPort)) ? usualPort : 0), process.argv.slice(2)),
  )
  if (!demo) stopWith('The demo service could not start.')
  let stopped = false
  void demo.ended.then((reason) => {
    if (stopped) return
    console.error(`Velmora ends, because its demo service has stopped unexpectedly (${reason}). Please start it again.`)
    process.exitCode = 1
  })
  const stop = () => {
    stopped = true
    demo.stop()
  }
  return { ...demo, stop }
}
