import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import puppeteer, { type Browser, type CDPSession, type Target } from 'puppeteer-core'
import { findBrowser } from '../../../scripts/find-browser.mjs'

export const pageOrigin = 'http://app.localhost'

/** The page is permitted these; frames of strangers within it are not, as they would be by the protocol's own command. */
const permitted = [
  'notifications',
  'automatic_downloads',
  'loopback_network',
  'local_network',
  'local_network_access',
].map((kind) => [kind, { [`${pageOrigin}:80,*`]: { setting: 1 } }])

/** A client's window has no bubbles of the browser's own. */
const preferences = {
  credentials_enable_service: false,
  translate: { enabled: false },
  download_bubble: { partial_view_enabled: false },
  profile: { content_settings: { exceptions: Object.fromEntries(permitted) } },
}

/** There are none before the first run, nor where the computer went out while they were being written. */
function storedPreferences(file: string): Record<string, object> {
  try {
    return JSON.parse(readFileSync(file, 'utf8')) as Record<string, object>
  } catch {
    return {}
  }
}

function prepareProfile(profile: string) {
  const file = join(profile, 'Default', 'Preferences')
  const stored = storedPreferences(file)
  // Chromium would keep the last run's zoom, which may have been on another screen.
  const partition = { ...stored.partition, per_host_zoom_levels: {} }
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, JSON.stringify({ ...stored, ...preferences, partition }))
}

let browser: Browser
let profileFolder: string

/** A call to a window that has just closed fails; no such failure may end the host. */
export const quietly = (call: Promise<unknown>) => {
  call.catch(() => {})
}

export async function launch(profile: string, title: string) {
  const executablePath = findBrowser()
  if (!executablePath) throw new Error('No Chromium-family browser found; VELMORA_BROWSER can name one')
  profileFolder = profile
  prepareProfile(profile)
  browser = await puppeteer.launch({
    executablePath,
    headless: process.env.VELMORA_HEADLESS === '1',
    userDataDir: profile,
    pipe: true,
    timeout: 60_000,
    defaultViewport: null,
    enableExtensions: true,
    ignoreDefaultArgs: ['--enable-automation'],
    handleSIGINT: false,
    handleSIGTERM: false,
    handleSIGHUP: false,
    args: [
      // An app window without address bar comes only from an address that shows a page at once.
      `--app=data:text/html,<title>${encodeURIComponent(title)}</title>`,
      '--enable-unsafe-extension-debugging',
      ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
      ...(process.env.VELMORA_BROWSER_ARGS?.split(' ') ?? []),
    ],
  })
  return browser
}

export const getBrowser = () => browser

export async function attach(target: Target) {
  const session = await target.createCDPSession()
  return { session, id: (await session.send('Target.getTargetInfo')).targetInfo.targetId }
}

let browserSession: Promise<CDPSession> | undefined
export const getBrowserSession = () => (browserSession ??= browser.target().createCDPSession())

const usedWorkers = new WeakSet<Target>()

/** Zoom and proxy are open to extensions only, so a tiny one lends its hands when it is first needed. */
export async function inExtension<Argument>(action: (argument: Argument) => Promise<unknown>, argument: Argument) {
  const folder = join(profileFolder, 'Window helper')
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, 'worker.js'), '')
  writeFileSync(
    join(folder, 'manifest.json'),
    JSON.stringify({
      manifest_version: 3,
      name: 'Window helper',
      version: '1',
      permissions: ['tabs', 'proxy'],
      background: { service_worker: 'worker.js' },
    }),
  )
  const session = await getBrowserSession()
  const { id } = await session.send('Extensions.loadUnpacked', { path: folder })
  // Each loading starts a new worker; the former one can still be listed.
  const address = `chrome-extension://${id}/worker.js`
  const target = await browser.waitForTarget((found) => found.url() === address && !usedWorkers.has(found))
  usedWorkers.add(target)
  const worker = await target.worker()
  await worker?.evaluate(action as (argument: unknown) => Promise<unknown>, argument)
}
