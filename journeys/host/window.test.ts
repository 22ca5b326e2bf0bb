import { once } from 'node:events'
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { SMTPServer } from 'smtp-server'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { startClient, startHost, type Client } from './client'

const size = () => [innerWidth, innerHeight, Math.round(devicePixelRatio * 10) / 10]

async function close(client: Client) {
  const devtools = await client.context.newCDPSession(client.page)
  await devtools.send('Page.close').catch(() => {})
}

describe('on a narrow screen', () => {
  let client: Client
  beforeAll(async () => {
    client = await startClient({ screen: '1280x720' })
  })
  afterAll(() => client.stop())

  test('the windows fill the work area with a smaller page, and only the first asks before it closes', async () => {
    const { page, context } = client
    await expect.poll(() => page.evaluate(size)).toEqual([1600, 900, 0.8])

    const opening = context.waitForEvent('page')
    await page.evaluate(() => window.ipcRendererApi!.send('open-newBrowser', { url: `${location.href}#/mnav` }))
    const second = await opening
    await second.waitForFunction(() => document.body?.dataset.desktop === 'true')
    await expect.poll(() => second.evaluate(size).catch(() => [])).toEqual([1600, 900, 0.8])
    expect(second.url()).toMatch(/index\.html#\/mnav$/)
    expect(await second.evaluate(() => window.electronApi!.sync.os.getPlatform())).toBe(process.platform)

    const keepUnsaved = () => {
      document.body.dataset.unsaved = 'true'
      addEventListener('beforeunload', (event) => event.preventDefault())
    }
    await second.evaluate(keepUnsaved)
    await second.evaluate(() => setTimeout(() => location.reload()))
    await second.getByText('有内容尚未保存').waitFor()
    // Playwright still waits for the refused reload, so a normal click would wait, too.
    await second.getByRole('button', { name: '确认' }).dispatchEvent('click')
    await second.waitForFunction(() => document.body?.dataset.desktop === 'true' && !document.body.dataset.unsaved)
    await second.evaluate(keepUnsaved)
    for (const answer of ['取消', '确认']) {
      await second.evaluate(() => window.electronApi!.sync.browserWindow.close())
      await second.getByRole('button', { name: answer }).click()
    }
    await expect.poll(() => context.pages().length).toBe(1)

    await page.evaluate(() => window.ipcRendererApi!.send('open-newBrowser', { url: 'http://example.invalid/' }))
    await expect.poll(client.log).toContain('Not a page of the client')
    expect(context.pages()).toHaveLength(1)
  })
})

describe('in the window', () => {
  let client: Client
  beforeAll(async () => {
    client = await startClient()
  })
  afterAll(() => client.stop())

  test('the page gets its own files and settings, and nothing outside its folder', async () => {
    const read = (path: string) =>
      client.page.evaluate(async (address) => {
        const reply = await fetch(address)
        return [reply.status, reply.headers.get('content-type'), (await reply.text()).slice(0, 40)]
      }, path)
    expect(await read('static/basicinfo.json')).toEqual([
      200,
      'application/json',
      '{"baseurl":"http://127.0.0.1:9","title":',
    ])
    expect(await read('logo.svg')).toEqual([200, 'image/svg+xml', expect.stringContaining('<svg')])
    const logo = client.page.getByAltText('Logo')
    expect(await logo.evaluate((picture: HTMLImageElement) => picture.naturalWidth)).toBeGreaterThan(0)
    for (const path of ['/..%2fsecret.txt', '/..%5csecret.txt', '/%2e%2e/secret.txt', '/100%', '/missing.js']) {
      expect(await read(path)).toEqual([404, null, ''])
    }
    expect(client.log()).toContain('Failed to read')
  })

  test('operations answer the page; frames with foreign content have none', async () => {
    const { page, home } = client
    const login = join(home, '.cache', 'velmora', 'whatsappAuth')
    const remove = (folder: string) => page.evaluate((path) => window.electronApi!.sync.rmdir(path), folder)

    expect(await page.evaluate(() => window.electronApi!.sync['app.getVersion']())).toBe('6.0.0')
    expect(await page.evaluate(() => window.electronApi!.custom.getWhatsAppFolderPath())).toBe(join(login, '..'))
    expect(await remove(login)).toEqual({ error: expect.stringContaining(login) })
    mkdirSync(join(login, 'session-1'), { recursive: true })
    writeFileSync(join(login, 'session-1', 'key'), '')
    expect(await remove(join(login, '..'))).toEqual({ error: expect.any(String) })
    expect(await remove(login)).toBeUndefined()
    expect(existsSync(login)).toBe(false)
    expect(existsSync(join(login, '..'))).toBe(true)

    // The client opens only documents that it has saved itself.
    const foreign = pathToFileURL(join(home, 'notes.txt')).href
    const failure = page.evaluate((address) => window.electronApi!.async.shell.openExternal(address), foreign)
    await expect(failure).rejects.toThrow('Not an address to open')
    expect(await page.frames()[1]!.evaluate(() => 'velmoraHost' in globalThis)).toBe(false)
  })

  test('the page speaks on known channels only, and frames of strangers are permitted nothing', async () => {
    const { page, context } = client
    const send = (channel: string) => page.evaluate((name) => window.velmoraHost!.send(name, 'x'), channel)
    await expect(send('error')).rejects.toThrow('No such channel')
    expect(await page.evaluate(() => window.velmoraHost!.sendSync('sync.nothing'))).toEqual({
      error: expect.any(String),
    })
    await context.route('http://stranger.test/', (route) => route.fulfill({ contentType: 'text/html', body: 'Hello' }))
    await page.evaluate(() => {
      document.body.append(Object.assign(document.createElement('iframe'), { src: 'http://stranger.test/' }))
    })
    const permitted = () => Notification.permission
    expect(await page.evaluate(permitted)).toBe('granted')
    await expect.poll(() => page.frames().at(-1)!.url()).toContain('stranger')
    expect(await page.frames().at(-1)!.evaluate(permitted)).toBe('denied')
  })

  // Only on Linux, a script can replace the program that opens addresses.
  test.skipIf(process.platform !== 'linux')('links to other places open in the system’s browser', async () => {
    const { page, context } = client
    await page.getByText('Outside').click()
    await page.getByText('New window').click()
    await page.evaluate(() => void open('http://example.invalid/script', '_blank', 'noopener'))
    const opened = ['outside', 'window', 'script'].map((name) => `http://example.invalid/${name}`)
    await expect.poll(client.opened).toEqual(opened)
    await expect.poll(() => context.pages().length).toBe(1)
    expect(await page.getByRole('heading').textContent()).toBe('Client')
  })

  test('the right mouse button offers edit actions in a field and saves pictures', async () => {
    const { page } = client
    const field = page.getByLabel('Name')
    await field.click({ button: 'right' })
    const items = page.getByRole('menuitem')
    await expect.poll(() => items.allTextContents()).toEqual(['复制', '粘贴为纯文本', '粘贴', '剪切', '全选', '删除'])
    await items.getByText('全选').click()
    await field.click({ button: 'right' })
    await items.getByText('删除').click()
    await expect.poll(() => field.inputValue()).toBe('')

    // A headless browser can't ask where to save the picture.
    const devtools = await client.context.newCDPSession(page)
    const { frameTree } = await devtools.send('Page.getFrameTree')
    let contextId: number
    devtools.on('Runtime.executionContextCreated', ({ context: { id, name, auxData } }) => {
      if (name === 'preload' && (auxData as { frameId: string }).frameId === frameTree.frame.id) contextId = id
    })
    await devtools.send('Runtime.enable')
    const inPreload = async (expression: string) => {
      return (await devtools.send('Runtime.evaluate', { contextId, expression, returnByValue: true })).result.value
    }
    await inPreload(`showSaveFilePicker = async ({ suggestedName }) => ({
      createWritable: async () => new WritableStream({ write: (bytes) => { saved = [suggestedName, bytes.length > 0] } }) })`)
    await page.getByAltText('Logo').click({ button: 'right' })
    await items.getByText('保存图片').click()
    await expect.poll(() => inPreload('globalThis.saved')).toEqual(['logo.svg', true])
  })

  test('a second start ends at once: the client is open already', async () => {
    const [code] = await once(startHost(client.root), 'exit')
    expect(code).toBe(0)
    expect(await client.page.getByRole('heading').textContent()).toBe('Client')
  })

  test('the page hears of a file that could not be written', async () => {
    const { page, home } = client
    const devtools = await client.context.browser()!.newBrowserCDPSession()
    const downloadPath = join(home, 'bin', 'xdg-open', 'below')
    await devtools.send('Browser.setDownloadBehavior', { behavior: 'allow', downloadPath, eventsEnabled: true })
    await page.evaluate(() => {
      const href = URL.createObjectURL(new Blob(['goods']))
      Object.assign(document.createElement('a'), { href, download: 'offer.pdf' }).click()
    })
    await expect.poll(() => page.evaluate('heard')).toEqual([['download-failed', 'offer.pdf']])
  })

  test('closing asks first, and takes a silent page for one with unsaved work; no keeps the window, yes ends the client after its letters', async () => {
    const { page } = client
    // The question also comes while the page is still loading.
    await page.route('**/logo.svg', () => {})
    await page.reload({ waitUntil: 'domcontentloaded' })
    await close(client)
    await page.getByText('有内容尚未保存').waitFor()
    await page.getByRole('button', { name: '取消' }).click()
    await expect.poll(() => page.evaluate('heard')).toEqual([['rendererLog', { response: 0, checkboxChecked: false }]])

    await page.evaluate(() => {
      window.ipcRendererApi!.on('closing', () => window.ipcRendererApi!.send('unsaved', false))
      window.electronApi!.sync.browserWindow.close()
    })
    await page.getByText('确定要关闭吗？').waitFor()
    expect(await page.getByText('有内容尚未保存').count()).toBe(0)

    let arrived = false
    const server = new SMTPServer({
      allowInsecureAuth: true,
      onAuth: ({ username }, _session, done) => done(null, { user: username }),
      disabledCommands: ['STARTTLS'],
      onData: (stream, _session, done) =>
        void stream.resume().on('end', () => setTimeout(() => done(null, `${(arrived = true)}`), 2000)),
    })
    await new Promise<void>((resolve) => void server.listen(0, '127.0.0.1', resolve))
    const auth = { user: 'amy', pass: 'right' }
    const { port } = server.server.address() as AddressInfo
    await page.evaluate(
      (mailbox) => {
        const transport = window.electronApi!.custom.smtpClient.createTransport(mailbox)
        void transport.sendMail({ from: 'amy@demo.example', to: 'buyer@demo.example', subject: 'Hello', html: 'Offer' })
      },
      { host: '127.0.0.1', port, secure: false, auth },
    )
    await page.getByRole('button', { name: '确认' }).click()
    expect(await client.ended).toBe(0)
    expect(arrived).toBe(true)
    server.close()
    expect(client.log()).toContain('before closing')
    expect(client.log()).toContain('退出前清理Chrome进程')
  })
})

test('after an update the window closes without a question; the next run keeps the proxy mode, and needs neither a log nor the browser’s preferences', async () => {
  const first = await startClient()
  expect(await first.page.evaluate(() => window.electronApi!.async.proxy.getMode())).toBe('system')
  for (const mode of ['direct', 'system', 'direct'] as const) {
    await first.page.evaluate((wanted) => window.electronApi!.async.proxy.setMode(wanted), mode)
  }
  await first.page.evaluate(() => window.ipcRendererApi!.send('cancel-close-check'))
  await close(first)
  expect(await first.ended).toBe(0)
  expect(first.log()).not.toContain('before closing')
  await first.stop({ keep: true })

  rmSync(first.logs, { recursive: true })
  writeFileSync(first.logs, 'no folder')
  writeFileSync(join(first.home, '.config', 'Velmora', 'Chromium', 'Default', 'Preferences'), '')
  const second = await startClient({ folder: first.root })
  expect(await second.page.evaluate(() => window.electronApi!.async.proxy.getMode())).toBe('direct')
  await second.stop()
})
