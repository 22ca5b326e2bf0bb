import { fork } from 'node:child_process'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { root, stopWith } from './steps.mjs'

/** The browser keeps logins by address, so the same port is taken again wherever it is free. */
const usualPort = 5186

function free(port) {
  return new Promise((resolve) => {
    const probe = createServer()
    probe.once('error', () => resolve(false))
    probe.listen(port, '127.0.0.1', () => probe.close(() => resolve(true)))
  })
}

/** Starts the demo service with the page; it ends with this process. */
export async function startDemoService() {
  const port = process.env.PORT || ((await free(usualPort)) ? usualPort : 0)
  const child = fork(join(root, 'demo-backend', 'main.ts'), {
    cwd: root,
    env: { ...process.env, PORT: String(port), DEMO_PAGE: '1' },
    execArgv: ['--import', 'tsx'],
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
  })
  const ended = new Promise((resolve) => child.once('exit', resolve))
  const started = new Promise((resolve) => child.once('message', resolve))
  const first = await Promise.race([started, ended.then(() => null)])
  if (!first) stopWith(`The demo service could not start${process.env.PORT ? ` on port ${port}` : ''}.`)
  child.stdout.on('data', (text) => process.stdout.write(text))
  return { origin: first.origin, ended, stop: () => child.connected && child.disconnect() }
}
