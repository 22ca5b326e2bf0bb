import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import puppeteer, { type Browser, type CDPSession, type Target } from 'puppeteer-core'
import { findBrowser } from '../../../scripts/find-browser.mjs'

export const pageOrigin = 'http://app.localhost'

/** Permissions of the client's page. The protocol's own command would also give them to frames with foreign content. */
const permitted = [
  'notifications',
  'automatic_downloads',
  'loopback_network',
  'local_network',
  'local_network_access',
].map((kind) => [kind, { [`${pageOrigin}:80,*`]: { setting: 1 } }])

/** Turns off the browser's own messages about passwords, translation and downloads. */
const preferences = {
  credentials_enable_service: false,
  translate: { enabled: false },
  download_bubble: { partial_view_enabled: false },
  profile: { content_settings: { exceptions: Object.fromEntries(permitted) } },
}

/** Before the first start there is no file, and after a power cut the file may be damaged. */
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
  // Forget the zoom of the last start, which may have been on another screen.
  const partition = { ...stored.partition, per_host_zoom_levels: {} }
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, JSON.stringify({ ...stored, ...preferences, partition }))
}

let browser: Browser
let profileFolder: string

/** Ignores the failure of a call: a call to a window that has just closed fails, and must not end the host. */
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
      // Chromium leaves out the address bar only if `--app` names a page that it can show at once.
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

/** Runs a function in a small extension, because only extensions can change zoom and proxy. */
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
  // Each loading starts a new worker. The list of targets may still have the former one.
  const address = `chrome-extension://${id}/worker.js`
  const target = await browser.waitForTarget((found) => found.url() === address && !usedWorkers.has(found))
  usedWorkers.add(target)
  const worker = await target.worker()
  await worker?.evaluate(action as (argument: unknown) => Promise<unknown>, argument)
}
