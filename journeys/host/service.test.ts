import { createHash } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { zipOf } from '../../src/host/testing/zip'
import { startClient, type Client } from './client'

/** A service on another port, which sends no CORS headers. */
let server: Server
let client: Client
const requests: string[] = []

const newMain = `import { writeFileSync } from 'node:fs'
  writeFileSync(import.meta.dirname + '/started', 'again')`
const archive = zipOf({ 'main.js': newMain, 'assets/new.js': '1' })
const digest = createHash('md5').update(archive).digest('hex')

const answers: Record<string, (request: IncomingMessage, response: ServerResponse) => void> = {
  '/api/report': (request, response) => {
    response.setHeader('content-disposition', 'attachment; filename="report.xlsx"')
    response.end(`token ${request.headers.token}`)
  },
  '/api/hotfix/getHotFixInfo': (request, response) => {
    const offer = {
      enable: request.headers.token === 'secret',
      versionInfo: '6.0.0',
      patchInfo: '3',
      patchLocation: `${service()}/patch.zip`,
      patchHashCode: digest.toUpperCase(),
    }
    response.end(JSON.stringify({ state_code: 1, Data: offer }))
  },
  '/patch.zip': (_request, response) => response.end(archive),
}

const service = () => `http://127.0.0.1:${(server.address() as AddressInfo).port}`

beforeAll(async () => {
  server = createServer((request, response) => {
    const path = request.url!.split('?')[0]!
    requests.push(`${request.method} ${path}`)
    const answer = request.method === 'OPTIONS' ? undefined : answers[path]
    if (answer) answer(request, response)
    else response.writeHead(405).end()
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  client = await startClient({ service: service() })
})

afterAll(async () => {
  await client.stop()
  server.close()
})

test('the client’s own page reaches a service on another origin; content from strangers does not', async () => {
  const ask = async (address: string) => {
    try {
      const reply = await fetch(address, { headers: { token: 'abc', authorization: 'x' } })
      return [reply.status, reply.headers.get('content-disposition'), await reply.text()]
    } catch (error) {
      return (error as Error).name
    }
  }
  const [page, mail] = client.page.frames()
  const report = `${service()}/api/report`
  expect(await page!.evaluate(ask, report)).toEqual([200, 'attachment; filename="report.xlsx"', 'token abc'])
  expect(await mail!.evaluate(ask, report)).toBe('TypeError')
  expect(await page!.evaluate(ask, 'http://127.0.0.1:9/')).toBe('TypeError')
  expect(requests).toContain('OPTIONS /api/report')
})

const apply = (token: string) =>
  client.page.evaluate((loginToken) => {
    const forged = {
      enable: true,
      versionInfo: '6.0.0',
      patchInfo: '3',
      patchHashCode: '',
      patchLocation: 'http://example.invalid/',
    }
    window.ipcRendererApi!.send('cancel-close-check')
    window.ipcRendererApi!.send('apply-hotfix', forged, loginToken)
  }, token)

test('without the service’s offer nothing is downloaded or replaced', async () => {
  await apply('someone else')
  await expect
    .poll(() =>
      client.page.evaluate('heard.filter(([channel]) => channel === "updateNotify").map(([, { message }]) => message)'),
    )
    .toEqual(['开始更新', '下载失败'])
  expect(requests.filter((request) => request.includes('patch'))).toEqual([])
})

test('a patch that the service offers replaces program files and starts the client again, if nothing typed is lost', async () => {
  const { application, page } = client
  await page.evaluate(() => window.ipcRendererApi!.on('closing', () => window.ipcRendererApi!.send('unsaved', true)))
  await apply('secret')
  await page.getByText('有内容尚未保存').waitFor()
  await page.getByRole('button', { name: '取消' }).click()
  await expect.poll(client.log).toContain('the patch counts from the next start')

  await apply('secret')
  await page.getByRole('button', { name: '确认' }).click()
  expect(await client.ended).toBe(0)
  await expect.poll(() => existsSync(join(application, 'started'))).toBe(true)
  expect(readFileSync(join(application, 'main.js'), 'utf8')).toBe(newMain)
  expect(readFileSync(join(application, 'assets/new.js'), 'utf8')).toBe('1')
})
