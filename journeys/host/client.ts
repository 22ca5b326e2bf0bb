import { chromium, expect as wait, type Page } from '@playwright/test'
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { cp } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { delimiter, join, resolve } from 'node:path'
import { vi } from 'vitest'
import type {} from '@/foundation/app/bridge'
import { build } from '../../scripts/build.mjs'
import { pack } from '../../scripts/dist.mjs'
import { tryDemoService } from '../../scripts/service.mjs'
import { homeVariables, removeFolder } from '../../src/host/testing/folders'
import { hearMessages } from '../said'
import { buildFolder } from './build'

export const expect = wait.configure({ timeout: 60_000 })

/**
 * The client's rules for scripts and pictures. In Electron, the page has the scheme `app:`, so the rule "http:" doesn't
 * cover its own pictures. Here the page has an http address, so the rule is made narrower.
 */
const [rules] = /<meta\s+http-equiv="Content-Security-Policy"[^>]*>/.exec(
  readFileSync('index.html', 'utf8').replace("img-src 'self' http:", "img-src 'self' http://127.0.0.1:*"),
)!

const smallPage = `<!doctype html>
${rules}
<title>Client</title>
<h1>Client</h1>
<input aria-label="Name" value="Ningbo">
<img alt="Logo" src="logo.svg" width="40" height="40">
<a href="http://example.invalid/outside">Outside</a>
<a href="http://example.invalid/window" target="_blank">New window</a>
<iframe srcdoc="<p>A mail</p>"></iframe>
<script type="module" src="page.js"></script>`

const pageScript = `
  import { isDesktop } from './bridge.js'
  document.body.dataset.desktop = isDesktop
  window.heard = []
  for (const channel of ['rendererLog', 'appWillQuit', 'updateNotify', 'hot-fix-error', 'download-failed']) {
    window.ipcRendererApi.on(channel, value => window.heard.push([channel, value]))
  }`

/** Ends the host two seconds after the test run has ended or was killed. */
const endWithParent = `data:text/javascript,
  const end = () => setTimeout(() => process.kill(process.pid), 2000).unref();
  process.stdin.on('end', end).resume().unref()`

export interface ClientOptions {
  screen?: string
  service?: string
  folder?: string
  /** Shows the built client with this user logged in, as "sales". Without it, a small test page is shown. */
  account?: string
  /** Uses the packed client, as `npm run dist` makes it. */
  packed?: boolean
}

/** Starts the built host in a headless window, with an application folder and a home folder of its own. */
export async function startClient({
  screen = '1920x1080',
  service = 'http://127.0.0.1:9',
  folder,
  account,
  packed,
}: ClientOptions = {}) {
  const root = folder ?? mkdtempSync(join(tmpdir(), 'velmora-journey-'))
  const [application, home] = [join(root, 'application'), join(root, 'home')]
  const profile = join(home, '.config', 'Velmora', 'Chromium')
  const machineFolder = process.platform === 'win32' ? 'AppData/Local' : '.config/Caches'
  const logs = join(home, machineFolder, 'Velmora', 'logs')
  if (!folder) {
    prepareHome(home)
    if (packed) await packClient(root, application)
    else if (account) await copyClient(application)
    else await prepareSmallPage(application)
  }
  rmSync(join(profile, 'DevToolsActivePort'), { force: true })
  const host = startHost(root, service, screen)
  const ended = once(host, 'exit').then(([code]) => code as number | null)

  const port = await vi.waitUntil(() => readPort(profile), { timeout: 60_000 })
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`)
  const [context] = browser.contexts()
  const [page] = context!.pages()
  context!.setDefaultTimeout(60_000)
  // Without a listener, Playwright would itself answer the question before a window closes.
  const leaveToHost = (opened: Page) => opened.on('dialog', () => {})
  context!.pages().forEach(leaveToHost)
  context!.on('page', leaveToHost)
  if (account) {
    await hearMessages(context!)
    await logIn(page!, service, account)
  } else await page!.waitForFunction(() => document.body?.dataset.desktop === 'true')

  return {
    root,
    application,
    home,
    page: page!,
    context: context!,
    ended,
    logs,
    log: () => readFileSync(join(logs, 'main.log'), 'utf8'),
    opened: () =>
      existsSync(join(home, 'opened')) ? readFileSync(join(home, 'opened'), 'utf8').trim().split('\n') : [],
    async stop({ keep = false } = {}) {
      await browser.close().catch(() => {})
      if (host.exitCode === null) host.kill('SIGTERM')
      await ended
      if (!keep) await removeFolder(root)
    },
  }
}

/** Starts only the host. Its folders have to exist. */
export function startHost(root: string, service = '', screen = '1920x1080') {
  const output = process.env.VELMORA_DEBUG ? 'inherit' : 'ignore'
  const [application, home] = [join(root, 'application'), join(root, 'home')]
  return spawn(process.execPath, ['--conditions=chromium', '--import', endWithParent, join(application, 'main.js')], {
    cwd: home,
    env: {
      ...process.env,
      ...homeVariables(home),
      PATH: join(home, 'bin') + delimiter + process.env.PATH,
      VELMORA_BASEURL: service,
      VELMORA_HEADLESS: '1',
      VELMORA_BROWSER_ARGS: `--remote-debugging-port=0 --screen-info={${screen}}`,
    },
    stdio: ['pipe', output, output],
  })
}

export type Client = Awaited<ReturnType<typeof startClient>>

const readPort = (profile: string) => {
  const file = join(profile, 'DevToolsActivePort')
  return existsSync(file) ? readFileSync(file, 'utf8').split('\n')[0] : ''
}

/** Starts the demo service in another process, with new examples. */
export async function startDemo() {
  process.env.DEMO_DATA = 'memory'
  const demo = await tryDemoService()
  if (!demo) throw new Error('The demo service could not start')
  return {
    origin: demo.origin as string,
    async stop() {
      demo.stop()
      await demo.ended
    },
  }
}

async function copyClient(application: string) {
  await build()
  await copyWithPackages('dist', application)
}

async function copyWithPackages(folder: string, application: string) {
  // On Windows with a Chinese user name, cpSync ends the process without a word.
  await cp(folder, application, { recursive: true })
  // On Windows, ordinary users may link folders only by junctions. Other systems ignore the word.
  symlinkSync(resolve('node_modules'), join(application, 'node_modules'), 'junction')
}

/** Packs the client with an empty file in place of Electron's program, which is enough for the packer. */
async function packClient(root: string, application: string) {
  const electron = join(root, 'electron')
  mkdirSync(electron)
  writeFileSync(join(electron, 'electron'), '')
  await build()
  await pack(electron, root, '--linux=dir', '--x64')
  renameSync(join(root, 'linux-unpacked', 'resources', 'app'), application)
}

/** Stores a login as the client does, and opens the main frame. */
async function logIn(page: Page, service: string, account: string) {
  const reply = await fetch(`${service}/api/auth/login`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ account: `${account}@demo.example`, pwd: 'demo1234' }),
  })
  const { Data } = (await reply.json()) as { Data: { token: string; user: object } }
  await page.waitForFunction(() => 'velmoraHost' in window && document.querySelector('#app > *'))
  await page.evaluate((stored) => Object.assign(localStorage, stored), {
    token: Data.token,
    user_info: JSON.stringify(Data.user),
    skipguide: '1',
  })
  await page.evaluate(() => {
    location.hash = '#/mnav/'
    location.reload()
  })
  await page.getByRole('navigation').first().waitFor()
}

async function prepareSmallPage(application: string) {
  await copyWithPackages(buildFolder, application)
  mkdirSync(join(application, 'static'))
  // With the byte order mark that some editors write.
  writeFileSync(
    join(application, 'static', 'basicinfo.json'),
    '\ufeff' + JSON.stringify({ baseurl: '', title: 'Client' }),
  )
  writeFileSync(join(application, 'index.html'), smallPage)
  writeFileSync(join(application, 'page.js'), pageScript)
  writeFileSync(join(application, 'logo.svg'), '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1 1"/>')
  writeFileSync(join(application, '..', 'secret.txt'), 'outside the application folder')
}

function prepareHome(home: string) {
  // A script that notes web addresses replaces the program that would open them.
  const opener = join(home, 'bin', 'xdg-open')
  mkdirSync(join(home, 'bin'), { recursive: true })
  mkdirSync(join(home, 'Downloads'))
  writeFileSync(opener, `#!/bin/sh\necho "$1" >> "${home}/opened"\n`)
  chmodSync(opener, 0o755)
}
