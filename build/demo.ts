import { fork } from 'node:child_process'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { TestProject } from 'vitest/node'

declare module 'vitest' {
  interface ProvidedContext {
    /** An address that answers with the origin of the demo service that all tests share. */
    demoDesk: string
  }
}

/** A demo service with fresh records, in a process of its own. */
export async function startDemo(settings: Record<string, string> = {}) {
  const service = fork('demo-backend/main.ts', {
    execArgv: ['--import', 'tsx'],
    env: { ...process.env, DEMO_DATA: 'memory', DEMO_ANSWERS: 'agreed', PORT: '', ...settings },
  })
  const origin = await new Promise<string>((resolve, reject) => {
    service.once('message', (message) => resolve((message as { origin: string }).origin))
    service.once('exit', (code) => reject(new Error(`the demo service ended with ${code}`)))
  })
  return { origin, stop: () => void service.kill() }
}

/** Gives all tests of a run one demo service, which starts when the first test asks for its origin. */
export default async function serveTests(project: TestProject) {
  let demo: ReturnType<typeof startDemo> | undefined
  const desk = createServer(async (_request, reply) => {
    const { origin } = await (demo ??= startDemo())
    reply.writeHead(200, { 'access-control-allow-origin': '*' }).end(origin)
  })
  await new Promise<void>((resolve) => desk.listen(0, '127.0.0.1', resolve))
  project.provide('demoDesk', `http://127.0.0.1:${(desk.address() as AddressInfo).port}`)
  return async () => {
    desk.close()
    ;(await demo)?.stop()
  }
}
