import { existsSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { app } from '#electron'
import { downLoadURL } from './browserDownload'
import { findChromiumPath, installChrome } from './browserRuntime'
import { useOwnHome } from './testing/folders'
import { zipOf } from './testing/zip'
import * as window from './window'

const request = { version: '146.0.7680.31', platform: 'linux64', commonName: 'linux' }
const path = '/edgedl/chrome/chrome-for-testing/146.0.7680.31/linux64/chrome-linux64.zip'
const archive = zipOf({ 'chrome-linux64/chrome': ['program', 0o100755] })

const own = useOwnHome()
let server: Server
let withLength: boolean
let sent: [channel: string, value: unknown][]
let host: string
vi.mock('./endpoints', async (load) => ({
  ...(await load<object>()),
  endpoints: async () => ({ chromeDownloads: `http://${host}:${(server.address() as AddressInfo).port}` }),
}))

beforeEach(async () => {
  sent = []
  // On Windows, the path of the download contains the client's name, which only the built client knows.
  vi.spyOn(app, 'getName').mockReturnValue('Velmora')
  vi.spyOn(window, 'sendToPage').mockImplementation((channel, value) => void sent.push([channel, value]))
  server = createServer(({ url }, response) => {
    if (url !== path) response.writeHead(404).end()
    else response.writeHead(200, withLength ? { 'content-length': archive.length } : {}).end(archive)
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  withLength = true
  host = '127.0.0.1'
})
afterEach(() => void server.close())

const found = () => findChromiumPath('linux')?.found
const statuses = () => sent.filter(([channel]) => channel === 'chrome-download-status').map(([, value]) => value)

test('the installer puts the browser where it is looked for, and a second request finds it there', async () => {
  await installChrome(request)
  expect(statuses()).toEqual(['开始下载', '下载完成，准备安装', '下载完成'])
  expect(sent).toContainEqual(['chrome-download-progress', 100])
  expect(found()).toBe(true)
  await installChrome(request)
  expect(statuses()).toHaveLength(3)
})

test('a direct download needs no known length', async () => {
  withLength = false
  await downLoadURL(request)
  expect(sent.map(([, value]) => value)).toEqual(['正在下载中...', '下载完成', '正在解压...', '解压完成'])
  expect(found()).toBe(true)
})

test('a refused download is told, and nothing is unpacked', async () => {
  await installChrome({ ...request, version: '1.0.0.0' })
  expect(statuses().at(-1)).toMatch(/^下载出错，/)
  sent = []
  await downLoadURL({ ...request, version: '1.0.0.0' })
  expect(sent).toEqual([
    ['chrome-download-status', '下载失败: 请求失败 [404]: Not Found'],
    ['chrome-download-error', '请求失败 [404]: Not Found'],
  ])
  expect(existsSync(join(own.home, '.cache/puppeteer/chrome/linux-1.0.0.0'))).toBe(false)
})

test('a version that leads elsewhere is refused: builds come into their own folder only', async () => {
  const version = 'x/../../../../edgedl/chrome/chrome-for-testing/146.0.7680.31'
  await installChrome({ ...request, version })
  await downLoadURL({ ...request, version })
  expect(existsSync(join(own.home, 'edgedl'))).toBe(false)
  expect(statuses()).toEqual(['下载出错，Not a version: ', '下载失败: Not a version: '].map((text) => text + version))
})

test('nothing that is run later comes over a line on which others can write', async () => {
  host = 'downloads.test'
  await installChrome(request)
  await downLoadURL(request)
  expect(statuses()).toEqual([expect.anything(), ...Array(2).fill(expect.stringContaining('https only'))])
})
